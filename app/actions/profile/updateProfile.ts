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

/** Saves changes to the driver's record. */
export const changeUser =
  (getChanges: (user: User) => UserValues): AsyncAction<User> =>
  async ({ dispatch, getState }) => {
    const { user } = getState()
    assert(user, 'there is no driver')
    return dispatch(changeStoredUser(user, getChanges))
  }

/**
 * Updates the driver's profile. Changed values are dirty until they are uploaded, but values from
 * the backend aren't.
 */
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

/**
 * Returns the fields that have really changed. Fields that a form leaves as they were must not
 * overwrite newer changes by the office.
 */
const findChanged = (user: User, values: UserValues) =>
  (Object.keys(values) as (keyof UserValues)[])
    .filter(name => !User.skipDirtyFields.includes(name))
    // A new picture has no ID yet, so it looks as if there were none.
    .filter(name => name === 'avatarId' || !deepEqual(values[name], user[name]))

/** Saves the ELD modules that the phone connects to automatically. */
export const updateSavedDevices =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { device, user } = getState()
    if (user) await dispatch(updateProfile({ savedDevices: device.autoConnectDevices }))
  }

/** Sets the date from which the logs are synced, once per login. */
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
