/** Whether the driver sees the application: "active", "background" or what else the phone says. */
export interface Foreground {
  getState(): string
  /** The result ends it. */
  listen(onChange: (state: string) => void): () => void
}
