import { withBusyFlag } from 'app/actions/busy'
import { createDeferred } from 'app/core/async/Deferred'
import { limitTime } from 'app/core/async/limitTime'
import type { AsyncAction } from 'app/types'

const maxWaitMs = 10_000

/**
 * Shows a spinner until the phone knows its location, and fails after 10 seconds. Returns false if
 * the driver cancels. If the driver puts the phone away, returns true at once, because the phone may
 * then pause the app for hours.
 */
export const waitForLocation =
  (): AsyncAction<boolean> =>
  async ({ dispatch, getState, store }) => {
    const canContinue = createDeferred<boolean>()
    const check = () => {
      const { app, eld } = getState()
      // An iPhone is only "inactive" behind a notification.
      if (eld.locationDescription !== null || app.state === 'background') canContinue.resolve(true)
    }
    const stopWatching = store.subscribe(check)
    check()
    const cancel = () => canContinue.resolve(false)
    const timeout = new Error(
      "Your phone doesn't know its location yet. Please enter your location.",
    )
    const wait = () => limitTime(canContinue.promise, maxWaitMs, timeout)
    try {
      return await dispatch(withBusyFlag('FINDING YOUR LOCATION', wait, cancel))
    } finally {
      stopWatching()
    }
  }
