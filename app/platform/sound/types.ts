/** Plays a short sound, even if the phone is set to silent. */
export interface Sound {
  /** Loads the sound that is played from now on. Returns its length in seconds. */
  load(uri: string): Promise<number>
  /** Plays the sound from its start. Resolves when it has started. */
  play(): Promise<void>
}
