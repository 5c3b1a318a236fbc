export interface Speech {
  /** In place of what is still being said. */
  say(text: string): void
  stop(): void
}
