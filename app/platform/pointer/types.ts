export interface Pointer {
  /**
   * Calls back once no mouse button is pressed, which is usually at once. A control that moves away
   * from the pointer doesn't notice that it was pressed.
   */
  whenReleased(callback: () => void): void
}
