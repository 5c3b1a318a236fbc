export interface Pointer {
  /**
   * Calls back once no button of a mouse is held down, mostly at once. A control that moves away
   * below the pointer doesn't notice that it was pressed.
   */
  whenReleased(callback: () => void): void
}
