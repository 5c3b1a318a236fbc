/** The system's own console, which doesn't change when the app captures `console`. */
export interface SystemConsole {
  /** Highlights lines with the level "WARN" or "ERROR". */
  write(level: string, line: string): void
  /** Writes to standard error, or to the closest equivalent. */
  writeError(line: string): void
  /** Hides messages with these prefixes from the overlay in development builds. */
  muteNotices(prefixes: string[]): void
}
