import { createRecordChanger } from 'app/actions/changeRecord'
import { syncUserProfile } from 'app/actions/dailyLog'
import { lazySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { deepEqual } from 'app/core/deepEqual'
import { getLogger } from 'app/core/logging'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { LogDate } from 'app/models/log/LogDate'
import { User } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { saveUser } from 'app/services/localStorage/accounts'
import type { AsyncAction } from 'app/types'
import { setUser } from './storeActions'

const logger = getLogger('app.actions.profile')

export type UserValues = Parameters<User['clone']>[0]

const changeStoredUser = createRecordChanger<User>({
  save: saveUser,
  findCopy: ({ user }, { id }) => (user?.id === id ? user : null),
  setCopy: setUser,
})

/** Saves changes of the driver's record. */
export const changeUser =
  (getChanges: (user: User) => UserValues): AsyncAction<User> =>
  async ({ dispatch, getState }) => {
    const { user } = getState()
    assert(user, 'there is no driver')
    return dispatch(changeStoredUser(user, getChanges))
  }

/** What is changed is dirty until it is uploaded; values that came from the back-end are not. */
export const updateProfile =
  (values: UserValues, { isDirty = true } = {}): AsyncAction =>
  async ({ dispatch }) => {
    const names = Object.keys(values)
    const user = await dispatch(
      changeUser(user => ({
        ...values,
        dirtyFields: isDirty
          ? [...new Set([...user.dirtyFields, ...findChanged(user, values)])]
          : user.dirtyFields.filter(name => !names.includes(name)),
      })),
    )
    logger.debug(`updated profile values=${names}`)
    if (user.isDirty) dispatch(lazySync([SyncResources.UPLOAD_DRIVER_PROFILE]))
    await dispatch(syncUserProfile())
  }

/** What a form leaves as it was must not replace what the office has changed meanwhile. */
const findChanged = (user: User, values: UserValues) =>
  (Object.keys(values) as (keyof UserValues)[])
    .filter(name => !User.skipDirtyFields.includes(name))
    // A new picture has no id yet, as if there were none.
    .filter(name => name === 'avatarId' || !deepEqual(values[name], user[name]))

/** Remembers the ELD modules to which the phone connects by itself. */
export const updateSavedDevices =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { device, user } = getState()
    if (user) await dispatch(updateProfile({ savedDevices: device.autoConnectDevices }))
  }

/** Settles from which date on the logs are kept in step with the back-end, once for each log-in. */
export const updateMinDailyLogSyncDate =
  (date: string | null = null): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { dailyLogs, user } = getState()
    if (user?.minDailyLogSyncDate) return
    if (!dailyLogs.today) {
      logger.debug('cannot set min sync date without any daily logs')
      return
    }
    const latest = LogDate.offset(dailyLogs.today.date, 1 - MaxDaysToSync)
    const minDailyLogSyncDate = date && date < latest ? date : latest
    await dispatch(updateProfile({ minDailyLogSyncDate }))
  }
