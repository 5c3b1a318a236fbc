/*
 * Turns a push message about changes on the backend into a request to sync the affected resources.
 * The types in the message are looked up in a table, and one `lazySync` action carries all that
 * was found, so nothing is downloaded here.
 */
import { lazySync } from 'app/actions/sync'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { put } from 'app/core/tasks'
import type { FcmMessage } from 'app/models/FcmMessage'
import { SyncResources } from 'app/models/syncResources'

const logger = getLogger('app.sagas.user.sync.auto')

/** What to download when the backend reports a change, by type. */
const resourcesByType = new Map([
  ['Carrier', [SyncResources.DOWNLOAD_DRIVER_PROFILE]],
  ['Driver', [SyncResources.DOWNLOAD_DRIVER_PROFILE]],
  ['DailyLog', [SyncResources.DOWNLOAD_DAILY_LOGS]],
  ['DailyLogChangeRequest', [SyncResources.DOWNLOAD_CHANGE_REQUESTS]],
  ['DVIR', [SyncResources.DOWNLOAD_USER_DVIRS, SyncResources.DOWNLOAD_VEHICLE_DVIRS]],
  ['TripWorkflow', [SyncResources.DOWNLOAD_TRIP_WORKFLOWS]],
  ['Vehicle', [SyncResources.DOWNLOAD_VEHICLES]],
  ['DocumentScheme', [SyncResources.DOWNLOAD_DOCUMENT_SCHEMES]],
  ['Document', [SyncResources.DOWNLOAD_DOCUMENTS]],
])

interface ChangeNotice {
  type?: unknown
  resources: { type: string }[]
}

/** Marks the resources that have changed according to a push message. */
export function* markFromNotice({ message }: { message: FcmMessage }) {
  // Also covers a message whose `data` isn't as the type claims, for example without `resources`.
  // The error is logged and the saga ends normally.
  try {
    const notice = message.data as unknown as ChangeNotice
    if (notice.type !== 'RESOURCES_CHANGED') return
    const types = notice.resources.map(({ type }) => type)
    // 'DVIR' stands for two downloads and an unknown type for none, so 'DVIR' and 'X' together
    // give two resources. Repeated types give repeated resources.
    const resources = types.flatMap(type => {
      const known = resourcesByType.get(type)
      if (!known) logger.debug(`unrecognized resourceType=${type} in remote message=${message.id}`)
      return known ?? []
    })
    if (resources.length === 0) return
    logger.debug(`triggering sync from remote message=${message.id}, resources=${types}`)
    yield* put(lazySync(resources))
  } catch (error) {
    logger.error(
      `caught error while handling remote message=${message.id}, error=${describeError(error)}, stack=${toError(error).stack}`,
    )
  }
}
