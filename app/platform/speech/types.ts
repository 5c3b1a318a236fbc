export interface Speech {
  /** How many characters the engine takes at once. */
  readonly maxLength: number
  /** Fails where the phone can't speak, or never ends. */
  getVoices(): Promise<readonly object[]>
  /** In place of what is still being said. Ends with the last word, as far as the engine tells. */
  say(text: string): Promise<void>
  stop(): void
}
