/*
 * Passes on React Native's states unchanged, including others such as "inactive" on iOS.
 */
import { AppState } from 'react-native'
import type { Foreground } from './types'

export const foreground = {
  getState: () => AppState.currentState,
  listen(onChange) {
    const subscription = AppState.addEventListener('change', onChange)
    return () => subscription.remove()
  },
} satisfies Foreground
