import type { View } from 'react-native'

/** What a dialog on top of the app needs from the platform. */
export interface Modality {
  /** True if animations can run outside the JavaScript thread. */
  animatesNatively: boolean
  /**
   * Keeps touches, keyboard and screen readers out of a view. Afterwards, the view gets its
   * previous focus back.
   */
  setInert(view: View, isInert: boolean): void
  /**
   * Moves the focus into a dialog, and reports when Escape is pressed. Call the result to stop
   * this.
   */
  enter(dialog: View, onEscape: () => void): () => void
}
