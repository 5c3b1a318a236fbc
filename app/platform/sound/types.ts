/** Plays one short sound, also on a phone that is switched to silent. */
export interface Sound {
  /** The sound to play from now on. Gives its length in seconds. */
  load(uri: string): Promise<number>
  /** From its start. Ends when it has begun. */
  play(): Promise<void>
}
