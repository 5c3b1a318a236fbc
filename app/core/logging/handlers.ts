import { type Level, type LogRecord, severity } from './records'

export interface LogHandler {
  handle(record: LogRecord): void
}

type Write = (level: Level, line: string) => void

export const formatRecord = ({ timestamp, level, loggerName, message }: LogRecord) =>
  `${new Date(timestamp.epochMilliseconds).toISOString()} ${level} ${loggerName} ${message}`

export class ConsoleHandler implements LogHandler {
  constructor(private readonly write: Write) {}

  handle(record: LogRecord) {
    this.write(record.level, formatRecord(record))
  }
}

export class StderrHandler implements LogHandler {
  constructor(
    private readonly write: (line: string) => void,
    private readonly level: Level,
  ) {}

  handle(record: LogRecord) {
    if (severity[record.level] >= severity[this.level]) this.write(formatRecord(record))
  }
}

export class EventHandler implements LogHandler {
  private readonly listeners = new Set<(record: LogRecord) => void>()
  private emitting = false

  on(_event: 'log', listener: (record: LogRecord) => void) {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  handle(record: LogRecord) {
    // A listener that logs would otherwise call itself for ever.
    if (this.emitting) return
    this.emitting = true
    try {
      for (const listener of this.listeners) listener(record)
    } finally {
      this.emitting = false
    }
  }
}
