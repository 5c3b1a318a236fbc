import { AccessibilityInfo } from 'react-native'
import type { Modality } from './types'

export const modality = {
  animatesNatively: true,
  // The view's own accessibility settings and the dialog on top of it already do this.
  setInert() {},
  enter(dialog) {
    AccessibilityInfo.sendAccessibilityEvent(dialog, 'focus')
    return () => {}
  },
} satisfies Modality
