import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import { AppState } from 'react-native'
import type { IdleTimer } from './types'

let isDisabled = false

// Android keeps it with the window, and may have made a new one since.
AppState.addEventListener('change', state => {
  if (!isDisabled || state !== 'active') return
  deactivateKeepAwake()
    .then(() => (isDisabled ? activateKeepAwakeAsync() : undefined))
    .catch(() => {})
})

export const idleTimer = {
  setDisabled(disabled) {
    isDisabled = disabled
    return disabled ? activateKeepAwakeAsync() : deactivateKeepAwake()
  },
} satisfies IdleTimer
