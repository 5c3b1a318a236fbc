import { BackHandler } from 'react-native'
import type { BackKey } from './types'

let steps = 0

/** Listens for the back key. If `takePress` returns false, the phone leaves the app. */
function listen(takePress: () => boolean) {
  const subscription = BackHandler.addEventListener('hardwareBackPress', takePress)
  return () => subscription.remove()
}

export const backKey = {
  listen: onBack =>
    listen(() => {
      if (steps > 0) onBack()
      return steps > 0
    }),
  hold: () => listen(() => true),
  setSteps(count) {
    steps = count
  },
} satisfies BackKey
