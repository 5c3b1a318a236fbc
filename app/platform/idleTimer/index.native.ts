import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'
import type { IdleTimer } from './types'

export const idleTimer = {
  setDisabled: disabled => (disabled ? activateKeepAwakeAsync() : deactivateKeepAwake()),
} satisfies IdleTimer
