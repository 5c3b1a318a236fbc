import type { View } from 'react-native'

/** What a dialog drawn over the application needs of the place it runs in. */
export interface Modality {
  /** Animations can run beside the JavaScript thread. */
  animatesNatively: boolean
  /** Keeps touches, keyboard and screen reader out of a view; afterwards it has the focus it had. */
  setInert(view: View, isInert: boolean): void
  /** Moves the focus into a dialog and reports Escape pressed in it until the result is called. */
  enter(dialog: View, onEscape: () => void): () => void
}
