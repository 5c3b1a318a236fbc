export type ReportLevel = 'debug' | 'info' | 'warning' | 'error'

export interface Breadcrumb {
  message: string
  category: string
  level?: ReportLevel
  /** Seconds since the epoch; now, when left out. */
  timestamp?: number
  data?: Record<string, unknown>
}

export interface CrashEvent {
  event_id?: string
  message?: string
  logger?: string
  level?: ReportLevel
  timestamp?: number
}

export interface CrashReporterOptions {
  dsn: string
  release: string
  /** Tells builds of one release apart. */
  dist: string
  tags: Record<string, string>
  /** Whether the reporter writes what it does to the console. */
  verbose: boolean
  /** Every breadcrumb and event passes through before it is kept or sent. */
  redact: <T>(value: T) => T
  onSending(event: CrashEvent): void
  onSent(event: CrashEvent): void
}

/** Until it is initialised, it drops what it is given. */
export interface CrashReporter {
  initialize(options: CrashReporterOptions): Promise<void>
  captureException(error: unknown): void
  captureEvent(event: CrashEvent): void
  addBreadcrumb(breadcrumb: Breadcrumb): void
  /** Goes with every report from now on; null takes it away. */
  setTag(name: string, value: string | null): void
  /** By the back-end's id; null for nobody. */
  setUser(id: string | null): void
  /** Ends the application as a fault in its native code would, or fails where there is none. */
  crashNatively(): Promise<void>
}
