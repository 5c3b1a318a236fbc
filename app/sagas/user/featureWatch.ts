import { withBusyFlag } from 'app/actions/busy'
import * as messaging from 'app/actions/messaging'
import { addToastNotificationOfType } from 'app/actions/notifications'
import { SET_CARRIER } from 'app/actions/profile'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { delay, getServices, put, putResolve, take } from 'app/core/tasks'
import { NotificationTypes } from 'app/models/notifications'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.sagas.user.featureWatch')

interface FeatureChange {
  added: readonly string[]
  removed: readonly string[]
}

/**
 * What to do when a feature is switched on or off. Screens follow the other features automatically.
 */
const followers: Record<string, () => AsyncAction> = {
  twilio_driver_support_channel: messaging.login,
}

/**
 * Waits until the carrier switches features on or off, notifies the driver, and applies the change.
 * Handles only the first change.
 */
export function* watchCarrierFeatures() {
  const change = yield* waitForChange()
  const isUpgrade = change.added.length > 0
  const { AccountUpgraded, AccountChanged } = NotificationTypes
  yield* put(addToastNotificationOfType(isUpgrade ? AccountUpgraded : AccountChanged))
  yield* delay(500)
  const reason = isUpgrade ? 'UPGRADING APP' : 'RESETTING APP'
  yield* putResolve(withBusyFlag(reason, applyChange(change)))
}

function* waitForChange() {
  const { getState } = yield* getServices()
  while (true) {
    const previous = getState().carrier
    const { carrier } = yield* take(SET_CARRIER)
    if (!previous || !carrier) continue
    const [before, now] = [previous.featureFlags, carrier.featureFlags]
    const added = now.filter(flag => !before.includes(flag))
    const removed = before.filter(flag => !now.includes(flag))
    logger.debug(
      `Current carrier features ${JSON.stringify(before)} new features ${JSON.stringify(now)} added ${JSON.stringify(added)} removed ${JSON.stringify(removed)}`,
    )
    if (added.length + removed.length > 0) return { added, removed }
  }
}

const applyChange =
  ({ added, removed }: FeatureChange): AsyncAction =>
  async ({ dispatch }) => {
    for (const flag of [...removed, ...added]) {
      logger.debug(`${added.includes(flag) ? 'Starting' : 'Stopping'} ${flag} feature.`)
      if (followers[flag]) await dispatch(attempt(followers[flag]()))
    }
  }

/** Logs errors instead of throwing them, so that a failing feature doesn't affect the logs. */
const attempt =
  (change: AsyncAction): AsyncAction =>
  async ({ dispatch }) => {
    try {
      await dispatch(change)
    } catch (error) {
      logger.error(`a feature did not follow its change, error=${describeError(error)}`)
    }
  }
