export interface Speech {
  /** How many characters the engine accepts at once. */
  readonly maxLength: number
  /** If the phone can't speak, this fails or never resolves. */
  getVoices(): Promise<readonly object[]>
  /**
   * Speaks a text, and stops the previous one. Resolves after the last word, if the engine reports
   * it.
   */
  say(text: string): Promise<void>
  stop(): void
}
