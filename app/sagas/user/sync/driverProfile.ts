import { syncUserProfile } from 'app/actions/dailyLog'
import {
  attachCarrierToUser,
  changeUser,
  copyAvatarFromPath,
  deleteAvatar,
  detachCarrier,
  forgetFormerRefusals,
  getAbsoluteAvatarPath,
  keepLostFields,
  reportRefusal,
} from 'app/actions/profile'
import { needsSync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { deepEqual } from 'app/core/deepEqual'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { pick } from 'app/core/pick'
import { call, getServices, put, putResolve, rethrowInterrupt } from 'app/core/tasks'
import { affectsAllRequests, BackendError, isLastingRefusal } from 'app/models/BackendError'
import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import { Carrier, User } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { files } from 'app/platform/files'
import { getAccessToken } from 'app/reducers/user'
import type { DriverNode } from 'app/services/backend/operations/driver'
import type { AsyncAction, State } from 'app/types'
import { attempt } from './attempt'

const {
  DOWNLOAD_DAILY_LOGS,
  DOWNLOAD_DRIVER_PROFILE,
  DOWNLOAD_TRIP_WORKFLOWS,
  UPLOAD_DRIVER_PROFILE,
} = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/**
 * Downloads changes that others have made to the profile. The driver's own changes on this phone
 * wait for their upload.
 */
export function* downloadDriverProfile(overwrite: boolean) {
  const { backend, getState } = yield* getServices()
  logger.debug('syncing driver profile')
  const { carrier: oldCarrier, user: oldUser } = getState()
  const { carrier, driver } = yield* call(() =>
    backend.getDriverInfo(getAccessToken(getState()), {
      driverId: oldUser!.remoteId!,
      driverVersion: oldUser!.version,
      carrierId: oldCarrier?.remoteId,
      carrierVersion: oldCarrier?.version,
    }),
  )
  if (driver) yield* putResolve(mergeDriver(driver, overwrite))
  // A driver who is already logged in keeps the old carrier's log. The next login asks for a new
  // carrier.
  if (overwrite && driver && !driver.carrier) yield* putResolve(detachCarrier())
  else if (carrier) {
    const known = oldCarrier?.remoteId === carrier.id ? oldCarrier : null
    yield* putResolve(attachCarrierToUser(Carrier.fromBackend(carrier, known)))
    // Trips can't be downloaded before the carrier uses them, so request them again.
    const hasTrips = getState().carrier?.isTripWorkflowEnabled
    if (hasTrips && !oldCarrier?.isTripWorkflowEnabled)
      yield* put(needsSync([DOWNLOAD_TRIP_WORKFLOWS]))
  }
  const user = getState().user!
  if (user.avatarId && !user.avatarPath) {
    logger.debug('downloading new avatar')
    yield* tryDriverAvatar()
  }
  yield* put(needsSync([UPLOAD_DRIVER_PROFILE]))
  yield* putResolve(syncUserProfile())
}

const mergeDriver =
  (driver: DriverNode, overwrite: boolean): AsyncAction =>
  async ({ backend, db, dispatch, getState }) => {
    const { app, user } = getState()
    logger.debug(`received user update from version=${user!.version}, to version=${driver.version}`)
    const holder = driver.locked_to_app_install?.install_id
    if (!holder && hasUnfinishedLogout(getState())) {
      logger.info('taking back the driver, whom an unfinished log-out has released')
      await backend.lockDriverToAppInstall(getAccessToken(getState()))
      // Another phone may have had the driver in the meantime. Its logs must not be mixed with
      // those here.
      dispatch(needsSync([DOWNLOAD_DAILY_LOGS]))
    } else if (!holder || holder !== app.appInstall?.installId) {
      throw new BackendError(BackendError.DriverLockError)
    }
    const merge = (current: User) => {
      const avatarPath = driver.avatar_id === current.avatarId ? current.avatarPath : null
      return current.mergeWithBackend(driver, { overwrite, avatarPath })
    }
    const lost = findOverwritten(user!, merge(user!))
    await db.dispatch(keepLostFields(user!.id!, lost))
    await dispatch(saveMerge(merge))
    const { avatarPath } = getState().user!
    if (user!.avatarPath && user!.avatarPath !== avatarPath) await deleteAvatar(user!.avatarPath)
  }

/** Returns the fields that the driver has changed, but that the backend has overwritten. */
const findOverwritten = (user: User, merged: User) =>
  user.dirtyFields.filter(name => {
    const field = name as keyof User
    // A new picture has no ID yet, so it would look like no picture.
    const isPicture = field === 'avatarId' && user.avatarPath !== null
    const isSame = !isPicture && deepEqual(merged[field], user[field])
    return !merged.dirtyFields.includes(name) && !isSame
  })

export function hasUnfinishedLogout({ dailyLogs }: State) {
  const events = dailyLogs.all.flatMap(log => log.eldEvents)
  const last = events.findLast(event => event.eventType === EventType.DriverLoginLogout)
  return last?.eventCode === EventCode.DriverLoginLogout.Logout
}

/**
 * Ignores errors, because the driver's logs must sync even if the connection is too slow for a
 * picture.
 */
function* tryDriverAvatar() {
  try {
    yield* downloadDriverAvatar()
  } catch (error) {
    rethrowInterrupt(error)
    logger.warn(`failed to download the avatar, error=${describeError(error)}`)
  }
}

function* downloadDriverAvatar() {
  const { backend, getState } = yield* getServices()
  const { avatarId } = getState().user!
  assert(avatarId, 'user does not have an avatar to download')
  const { path } = yield* call(() => backend.getDriverAvatar(getAccessToken(getState()), avatarId))
  if (getState().user?.avatarId === avatarId) {
    yield* putResolve(copyAvatarFromPath(path, { isNew: false }))
  }
  files.delete(path).catch(error => {
    logger.debug(`failed to delete backend avatar at path=${path}, error=${describeError(error)}`)
  })
}

/** Uploads the driver's changes to the profile. Later changes go with the next upload. */
export function* uploadDriverProfile() {
  const { getState } = yield* getServices()
  yield* forgetLostAvatar()
  yield* putResolve(forgetFormerRefusals())
  const { dirtyFields, isDirty } = getState().user!
  if (!isDirty) {
    logger.debug('user is not dirty, skipping upload')
    return
  }
  logger.debug(`uploading dirty user fields=${dirtyFields}`)
  try {
    yield* uploadFields(dirtyFields)
  } catch (error) {
    rethrowInterrupt(error)
    if (affectsAllRequests(error)) throw error
    // Upload the fields one by one, so that a refused value doesn't hold up the others.
    for (const name of dirtyFields) {
      yield* attempt(UPLOAD_DRIVER_PROFILE, `upload user.${name}`, () => uploadField(name))
    }
  }
}

function* uploadField(name: string) {
  const { getState } = yield* getServices()
  const value = getState().user![name as keyof User]
  try {
    yield* uploadFields([name])
  } catch (error) {
    if (isLastingRefusal(error)) yield* putResolve(reportRefusal(name, value))
    throw error
  }
}

function* uploadFields(names: readonly string[]) {
  const { backend, getState } = yield* getServices()
  const user = getState().user!
  const { avatarPath, remoteId } = user
  const fields = user.toBackend(names)
  if (names.includes('avatarId')) {
    fields.avatar = avatarPath && getAbsoluteAvatarPath(avatarPath)
  }
  try {
    const { avatarId, version } = yield* call(() =>
      backend.updateDriverInfo(getAccessToken(getState()), user.version ?? 0, fields),
    )
    const sent = { ...fields, id: remoteId, version, avatar_id: avatarId }
    const options = { fields: [...names, 'version'], avatarPath }
    yield* putResolve(saveMerge(current => current.mergeWithBackend(sent, options)))
  } catch (error) {
    if (!BackendError.matchesCode(error, BackendError.StaleOperation)) throw error
    logger.info('caught stale profile sync')
    yield* put(needsSync([DOWNLOAD_DRIVER_PROFILE]))
  }
}

/**
 * Drops a new picture whose file is gone, because it can't be uploaded. The backend keeps its
 * current one.
 */
function* forgetLostAvatar() {
  const { getState } = yield* getServices()
  const { avatarPath, dirtyFields } = getState().user!
  if (!avatarPath || !dirtyFields.includes('avatarId')) return
  if (yield* call(() => files.exists(getAbsoluteAvatarPath(avatarPath)))) return
  logger.warn(`the avatar=${avatarPath} is lost`)
  yield* putResolve(
    changeUser(user => ({
      avatarPath: null,
      dirtyFields: user.dirtyFields.filter(name => name !== 'avatarId'),
    })),
  )
}

/**
 * Saves only the fields that the merge has changed, because the others may have newer values by
 * now.
 */
const saveMerge = (merge: (user: User) => User) =>
  changeUser(user => {
    const merged = merge(user)
    const names = Object.keys(User.fields) as (keyof User)[]
    const changed = names.filter(name => merged[name] !== user[name])
    return pick(merged, changed)
  })
