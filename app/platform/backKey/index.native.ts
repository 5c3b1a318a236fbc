import { BackHandler } from 'react-native'
import type { BackKey } from './types'

function listen(onBack: () => void) {
  const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
    onBack()
    return true
  })
  return () => subscription.remove()
}

export const backKey = {
  listen,
  hold: () => listen(() => {}),
  setSteps() {},
} satisfies BackKey
