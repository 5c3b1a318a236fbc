/*
 * Rebuilds damaged rows in one database operation, carriers before drivers. A repaired row keeps
 * its id, so rows that refer to it stay valid. Values come from the readable part of the row,
 * overlaid with the copies in the newest log, and a driver who can't be identified is left as is.
 */
import type { StorageOperation } from 'app/core/database'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { Carrier, type DailyLog, User } from 'app/models/ModelRegistry'
import { findCarrierByRemoteId, saveCarrier } from 'app/services/localStorage/accounts'
import { getLastDailyLogs } from 'app/services/localStorage/dailyLogs'
import { findDamaged, readPart } from 'app/services/localStorage/damagedRows'
import { findModels } from 'app/services/localStorage/queries'
import { getModel, updateModel } from 'app/services/localStorage/records'
import type { AsyncAction } from 'app/types'

/**
 * Restores damaged drivers and carriers from what is left of them and from the newest log, which
 * has a copy of both. Without them, the logs couldn't be shown.
 */
export const repairAccounts =
  (): AsyncAction =>
  ({ db }) =>
    db.dispatch(async tx => {
      // Carriers come first, because `findEmployer` keeps a driver's `carrierId` only if that
      // carrier can be loaded.
      for (const id of await tx.dispatch(findDamaged(Carrier))) await tx.dispatch(repairCarrier(id))
      const withoutCarrier = findModels(User)
        .filter('carrierId NOT IN (SELECT id FROM carrier)')
        .onlyFields('id')
      const lonely = (await tx.dispatch(withoutCarrier)).map(({ id }) => id!)
      // The set keeps a driver who is both damaged and without a carrier from being repaired
      // twice.
      for (const id of new Set([...(await tx.dispatch(findDamaged(User))), ...lonely]))
        await tx.dispatch(repairUser(id))
    })

/**
 * Takes the log of one employee, if there is one. Its copy overrides what is left of the row, and
 * `id` comes last so that the copy can't change it.
 */
function repairCarrier(id: number): StorageOperation<void> {
  return async tx => {
    const employees = findModels(User).filter('carrierId = @id', [id]).onlyFields('id')
    const [user] = await tx.dispatch(employees)
    const log = user && (await tx.dispatch(findNewestLog(user.id!)))
    const rest = (await tx.dispatch(readPart(Carrier, id))) ?? new Carrier()
    await tx.dispatch(updateModel(rest.clone({ ...log?.carrier, id })))
  }
}

function repairUser(id: number): StorageOperation<void> {
  return async tx => {
    const log = await tx.dispatch(findNewestLog(id))
    const rest = (await tx.dispatch(readPart(User, id))) ?? new User()
    const remoteId = rest.remoteId ?? log?.driver.remoteId ?? null
    // A missing `remoteId` may mean that it was never set or that it can't be read. Only a row
    // that really holds NULL counts as a known driver without one.
    const withoutAccount = findModels(User).filter('id = @id AND remoteId IS NULL', [id])
    const isKnown = remoteId || (await tx.dispatch(withoutAccount.onlyFields('id'))).length > 0
    // If it's unclear who the driver was, don't restore them. Another driver could get their
    // events.
    if (!isKnown) return
    const carrierId = await tx.dispatch(findEmployer(rest.carrierId, log))
    // The log's driver is spread over the rest below, so a null mode in the log would erase a mode
    // that is still readable.
    const hosRulesMode = log?.driver.hosRulesMode ?? rest.hosRulesMode
    await tx.dispatch(
      updateModel(rest.clone({ ...log?.driver, id, remoteId, carrierId, hosRulesMode })),
    )
  }
}

/**
 * Prefers the carrier that the driver already refers to, then a stored one with the log's
 * `remoteId`, and saves a new one from the log only if neither exists.
 */
function findEmployer(id: number | null, log?: DailyLog): StorageOperation<number | null> {
  return async tx => {
    if (id && (await tx.dispatch(getModel(Carrier, id)))) return id
    if (!log?.carrier.remoteId) return null
    const known = await tx.dispatch(findCarrierByRemoteId(log.carrier.remoteId))
    return (known ?? (await tx.dispatch(saveCarrier(new Carrier({ ...log.carrier }))))).id
  }
}

/**
 * Relies on the newest log being last. A driver without logs gives undefined.
 */
function findNewestLog(userId: number): StorageOperation<DailyLog | undefined> {
  return async tx => (await tx.dispatch(getLastDailyLogs(userId, MaxDaysToSync))).at(-1)
}
