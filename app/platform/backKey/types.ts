/** The phone's back key, or the browser's back button. */
export interface BackKey {
  /** The newest listener alone gets the press, until the result is called. */
  listen(onBack: () => void): () => void
  /** Presses lead nowhere until the result is called. */
  hold(): () => void
  /**
   * How often the driver can go back; one more press leaves the application. The browser keeps an entry
   * for each time.
   */
  setSteps(steps: number): void
}
