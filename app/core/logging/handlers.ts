import { formatRecord, type Level, type LogHandler, type LogRecord } from './records'

/** Passes on each record as a line of text. */
export class LineHandler implements LogHandler {
  constructor(
    private readonly write: (level: Level, line: string) => void,
    readonly level?: Level,
  ) {}

  handle(record: LogRecord) {
    this.write(record.level, formatRecord(record))
  }
}

/** Passes on each record as the event "log". */
export class EventHandler implements LogHandler {
  private readonly listeners = new Set<(record: LogRecord) => void>()
  private emitting = false

  constructor(readonly level?: Level) {}

  on(_event: 'log', listener: (record: LogRecord) => void) {
    this.listeners.add(listener)
    return this
  }

  handle(record: LogRecord) {
    // Otherwise, a listener that logs would call itself endlessly.
    if (this.emitting) return
    this.emitting = true
    try {
      for (const listener of this.listeners) listener(record)
    } finally {
      this.emitting = false
    }
  }
}
