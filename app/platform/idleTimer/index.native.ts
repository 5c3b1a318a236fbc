import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import { AppState } from 'react-native'
import type { IdleTimer } from './types'

let isDisabled = false

// On Android, this setting belongs to the window, which may have been replaced in the meantime.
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
