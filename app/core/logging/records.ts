export type Level = 'TRACE' | 'DEBUG' | 'INFO' | 'WARN' | 'ERROR'

export type CategoryLevel = Level | 'IGNORE'

export interface LogRecord {
  /**
   * Milliseconds since the epoch. Creating a `Temporal.Instant` would take as long as the rest of
   * the log call.
   */
  readonly timestamp: number
  readonly level: Level
  readonly loggerName: string
  readonly message: string
}

export interface LogHandler {
  /** The lowest level that the handler receives. It receives all levels if this is missing. */
  readonly level?: Level
  handle(record: LogRecord): void
}

export const severity: Record<CategoryLevel, number> = {
  TRACE: 0,
  DEBUG: 1,
  INFO: 2,
  WARN: 3,
  ERROR: 4,
  IGNORE: Number.POSITIVE_INFINITY,
}

export const formatRecord = ({ timestamp, level, loggerName, message }: LogRecord) =>
  `${new Date(timestamp).toISOString()} ${level} ${loggerName} ${message}`
