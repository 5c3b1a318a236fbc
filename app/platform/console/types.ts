/** The system's own console, which stays as it is when the application captures `console`. */
export interface SystemConsole {
  /** Lines of the levels "WARN" and "ERROR" stand out. */
  write(level: string, line: string): void
  /** Standard error, or the nearest there is. */
  writeError(line: string): void
  /** Keeps messages that begin so out of the overlay which development builds show. */
  muteNotices(prefixes: string[]): void
}
