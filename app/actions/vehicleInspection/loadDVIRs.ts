import { withBusyFlag } from 'app/actions/busy'
import { forceSync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { limitTime } from 'app/core/async/limitTime'
import type { StorageOperation } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { DVIR, type User, type Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import {
  DVIRListType,
  MaxUserDVIRs,
  MaxVehicleDVIRs,
} from 'app/models/vehicleInspection/dvirConstants'
import { isSameTruck, mergeDVIRs, sortDVIRs } from 'app/models/vehicleInspection/dvirLists'
import { getAccessToken } from 'app/reducers/user'
import {
  getLastDriverDVIRs,
  getLastVehicleDVIRs,
  updateCopyOfDVIR,
} from 'app/services/localStorage/dvirs'
import { getVehicleByVin } from 'app/services/localStorage/vehicles'
import type { ActionContext, AsyncAction } from 'app/types'
import { SET_USER_DVIRS, SET_VEHICLE_DVIRS } from './types'

const logger = getLogger('app.actions.vehicleInspection')

/** How long a driver has to wait for the reports of others, at most. */
const maxWaitMs = 10_000

interface LoadOptions {
  /** If true, also asks the backend, as long as the driver has an account there. */
  refresh?: boolean
  showBusy?: boolean
}

/** Lists the driver's own reports. */
export const loadUserDVIRs = ({ refresh = false, showBusy = true }: LoadOptions = {}) =>
  underFlag(showBusy, async ({ db, dispatch, getState }) => {
    try {
      if (refresh && !getState().user?.isELogging)
        await dispatch(forceSync([SyncResources.DOWNLOAD_USER_DVIRS]))
    } finally {
      // The reports may have arrived even if the sync has failed.
      const { user } = getState()
      assert(user, 'user missing')
      const DVIRs = await db.dispatch(getLastDriverDVIRs(user.id!, MaxUserDVIRs))
      dispatch({ type: SET_USER_DVIRS, user, DVIRs })
    }
  })

/**
 * Lists the newest reports of a truck. Reports on this phone are shown right away. With `refresh`,
 * those of other drivers are added. Throws if they can't be loaded.
 */
export const loadVehicleDVIRs = (
  vehicle: Vehicle | null,
  { refresh = false, showBusy = true }: LoadOptions = {},
) =>
  underFlag(showBusy, async context => {
    const { db, dispatch, getState } = context
    const { user } = getState()
    assert(user, 'user missing')
    const show = (dvirs: readonly DVIR[]) => {
      const DVIRs = sortDVIRs(dvirs).slice(-MaxVehicleDVIRs)
      dispatch({ type: SET_VEHICLE_DVIRS, vehicle, DVIRs })
    }
    show(vehicle ? await db.dispatch(getStoredDVIRs(user, vehicle)) : [])
    if (!refresh || !vehicle?.remoteId || user.isELogging) return

    const found = await fetchVehicleDVIRs(vehicle, context)
    const { DVIRVehicle, vehicleDVIRs = [] } = getState().wizard.vehicleInspection ?? {}
    // The driver may have switched to another truck in the meantime.
    if (!DVIRVehicle || !isSameTruck(DVIRVehicle, vehicle)) return
    show(mergeDVIRs(vehicleDVIRs, found, () => true))
  })

/** Reloads the list that the driver viewed last. */
export const refreshActiveDVIRList =
  (vehicle?: Vehicle | null, options?: LoadOptions): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { vehicleInspection } = getState().wizard
    if (!vehicleInspection) return
    const { activeDVIRListType, DVIRVehicle } = vehicleInspection
    await dispatch(
      activeDVIRListType === DVIRListType.ByDriver
        ? loadUserDVIRs(options)
        : loadVehicleDVIRs(vehicle ?? DVIRVehicle, options),
    )
  }

const underFlag = (showBusy: boolean, action: AsyncAction) =>
  showBusy ? withBusyFlag('LOADING DVIRS', action) : action

/**
 * Returns the reports on this phone. A truck from a search in the backend doesn't have its local
 * ID, so it's found by its VIN.
 */
const getStoredDVIRs =
  ({ id: userId, carrierId }: User, { id, vin }: Vehicle): StorageOperation<DVIR[]> =>
  async tx => {
    const vehicleId = id ?? (await tx.dispatch(getVehicleByVin(carrierId!, vin)))?.id
    return vehicleId ? tx.dispatch(getLastVehicleDVIRs(userId!, vehicleId, MaxVehicleDVIRs)) : []
  }

/**
 * Downloads the reports of a truck. If the phone has a copy of a report, updates and returns that.
 */
async function fetchVehicleDVIRs(
  { id: vehicleId, remoteId }: Vehicle,
  { backend, db, getState }: ActionContext,
) {
  const { id: userId, carrierId } = getState().user!
  const found: DVIR[] = []
  const accessToken = getAccessToken(getState())
  const answer = backend.getDVIRsByVehicle(accessToken, remoteId!, MaxVehicleDVIRs)
  for (const data of await waitFor(answer)) {
    try {
      const dvir = DVIR.fromBackend(data).clone({ userId, carrierId, vehicleId })
      found.push(await db.dispatch(updateCopyOfDVIR(dvir)))
    } catch (error) {
      logger.error(`cannot list dvir=${data.id}, error=${describeError(error)}`)
    }
  }
  return found
}

async function waitFor<T>(answer: Promise<T[]>) {
  try {
    return await limitTime(answer, maxWaitMs)
  } catch (error) {
    // If the backend doesn't know the truck, only this phone has reports of it.
    if (BackendError.matchesCode(error, BackendError.NodeNotFound)) return []
    const failure =
      error instanceof BackendError ? error : new BackendError(BackendError.ConnectionFailed)
    if (BackendError.matchesCode(failure, BackendError.ConnectionFailed)) {
      logger.debug('Received connection failure error while downloading dvirs from server.')
    }
    throw failure
  }
}
