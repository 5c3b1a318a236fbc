/** Turns off the phone's screen when it hasn't been touched for a while. */
export interface IdleTimer {
  setDisabled(disabled: boolean): Promise<void>
}
