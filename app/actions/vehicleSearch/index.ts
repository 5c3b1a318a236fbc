import { compareTexts } from 'app/core/compareTexts'
import { fuzzyMatch } from 'app/core/fuzzyMatch'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { Vehicle } from 'app/models/ModelRegistry'
import { getAccessToken } from 'app/reducers/user'
import type { ActionContext, AsyncAction } from 'app/types'
import { getAllVehiclesForCarrier } from '../vehicle'
import { SET_FOUND_VEHICLES, SET_SELECTED_VEHICLE, SET_VEHICLE_SEARCH_BUSY_FLAG } from './types'

export * from './types'

const logger = getLogger('app.actions.vehicleSearch')

export const MaxLocalVehiclesForDisplay = 20

/** Selects a vehicle. Null clears the selection. */
export const setSelectedVehicle = (vehicle: Vehicle | null) => ({
  type: SET_SELECTED_VEHICLE,
  vehicle,
})

/**
 * Searches for vehicles by power unit number or VIN. Without a term, lists the vehicles on the
 * phone. If the backend can't be reached, stores the matching vehicles from the phone, then throws.
 */
export const searchForVehicles =
  (term?: string | null): AsyncAction =>
  async context => {
    const { dispatch, getState } = context
    logger.debug(`searching for vehicles using the term "${term ?? ''}"`)
    dispatch(setBusy(true))
    try {
      const answer = term ? await askBackend(term, context) : null
      const local = await dispatch(getAllVehiclesForCarrier())
      const vehicleList = answer
        ? sortVehicles(merge(findMatches(local, term!), answer.vehicles))
        : pickForDisplay(local, getState().vehicle)
      dispatch({ type: SET_FOUND_VEHICLES, vehicleList })
      if (answer?.connectionError) throw answer.connectionError
    } finally {
      dispatch(setBusy(false))
    }
  }

/**
 * Sorts the vehicles in place, by power unit number, then by VIN. Vehicles without a value come
 * last.
 */
export function sortVehicles<T extends Vehicle[] | null | undefined>(vehicles: T): T {
  vehicles?.sort(
    (a, b) =>
      compareEmptyLast(a.cmvPowerUnitNumber, b.cmvPowerUnitNumber) ||
      compareEmptyLast(a.vin, b.vin),
  )
  return vehicles
}

/** Compares two texts. Missing and empty ones come last. */
const compareEmptyLast = (a: string | null, b: string | null) =>
  Number(!a) - Number(!b) || compareTexts(a, b)

async function askBackend(term: string, { backend, getState }: ActionContext) {
  const carrier = getState().carrier!
  try {
    const rows = await backend.vehicleSearch(getAccessToken(getState()), term, carrier)
    return { vehicles: rows.map(row => Vehicle.fromBackend(row, carrier)) }
  } catch (error) {
    if (!BackendError.matchesCode(error, BackendError.ConnectionFailed)) throw error
    logger.debug('Received connection failure error while searching for vehicles.')
    return { vehicles: [], connectionError: error }
  }
}

const findMatches = (vehicles: readonly Vehicle[], term: string) =>
  vehicles.filter(({ cmvPowerUnitNumber, vin }) =>
    [cmvPowerUnitNumber, vin].some(text => text !== null && fuzzyMatch(term, text)),
  )

/** Returns the first vehicles for the list, which always includes the driver's current one. */
function pickForDisplay(vehicles: Vehicle[], current: Vehicle | null) {
  const first = sortVehicles(vehicles).slice(0, MaxLocalVehiclesForDisplay)
  if (!current || first.some(({ id }) => id === current.id)) return first
  return [...first.slice(0, MaxLocalVehiclesForDisplay - 1), current]
}

/** Merges both lists, keeping the newer version of each vehicle. */
function merge(local: readonly Vehicle[], remote: readonly Vehicle[]) {
  const updated = local.map(known => {
    const found = remote.find(({ remoteId }) => remoteId === known.remoteId)
    return found && known.version! < found.version! ? found.clone({ id: known.id }) : known
  })
  const isNew = (found: Vehicle) => !local.some(({ remoteId }) => remoteId === found.remoteId)
  return [...updated, ...remote.filter(isNew)]
}

function setBusy(busy: boolean) {
  logger.debug(`updating vehicle search busy flag to ${busy}`)
  return { type: SET_VEHICLE_SEARCH_BUSY_FLAG, busy }
}
