export type ReportLevel = 'debug' | 'info' | 'warning' | 'error'

export interface Breadcrumb {
  message: string
  category: string
  level?: ReportLevel
  /** Seconds since the epoch. The current time if missing. */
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
  /** Distinguishes builds of the same release. */
  dist: string
  tags: Record<string, string>
  /** If true, the reporter writes to the console what it does. */
  verbose: boolean
  /** Applied to every breadcrumb and event before it is kept or sent. */
  redact: <T>(value: T) => T
  onSending(event: CrashEvent): void
  onSent(event: CrashEvent): void
}

/** Reports errors. Before it is initialized, it ignores everything. */
export interface CrashReporter {
  initialize(options: CrashReporterOptions): Promise<void>
  captureException(error: unknown): void
  captureEvent(event: CrashEvent): void
  addBreadcrumb(breadcrumb: Breadcrumb): void
  /** Adds a tag to every report from now on. Null removes the tag. */
  setTag(name: string, value: string | null): void
  /** Sets the driver's ID from the backend. Null if no driver is logged in. */
  setUser(id: string | null): void
  /** Ends the app like a crash in its native code. Fails if there is no native code. */
  crashNatively(): Promise<void>
}
