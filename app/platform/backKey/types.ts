/** The phone's back key, or the browser's back button. */
export interface BackKey {
  /** Only the newest listener gets the press. Call the result to stop listening. */
  listen(onBack: () => void): () => void
  /** Ignores presses until the result is called. */
  hold(): () => void
  /**
   * Sets how many times the driver can go back. One more press leaves the app. The browser keeps a
   * history entry for each step.
   */
  setSteps(steps: number): void
}
