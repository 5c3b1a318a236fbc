/*
 * Keeps the screen on with a wake lock. `lock` holds the latest request and also marks that the
 * screen should stay on, so a page that reappears knows to ask again.
 */
import type { IdleTimer } from './types'

let lock: Promise<WakeLockSentinel> | undefined

const keepAwake = () => {
  lock = navigator.wakeLock?.request('screen')
  return lock
}

// The browser releases the lock whenever the page is hidden.
document.addEventListener('visibilitychange', () => {
  if (lock && document.visibilityState === 'visible') keepAwake().catch(() => {})
})

export const idleTimer = {
  async setDisabled(disabled) {
    if (disabled) return void (await keepAwake())
    const held = lock
    // Cleared before the wait, so that a page reappearing meanwhile doesn't request a new lock.
    lock = undefined
    await held?.then(
      sentinel => sentinel.release(),
      () => {},
    )
  },
} satisfies IdleTimer
