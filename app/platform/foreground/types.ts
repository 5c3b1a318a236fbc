/**
 * Reports whether the app is visible. The state is "active", "background" or another one that the
 * phone has.
 */
export interface Foreground {
  getState(): string
  /** Call the result to stop listening. */
  listen(onChange: (state: string) => void): () => void
}
