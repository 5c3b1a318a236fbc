/** Darkens the screen of a phone that nobody touches. */
export interface IdleTimer {
  setDisabled(disabled: boolean): Promise<void>
}
