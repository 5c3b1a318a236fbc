import { getPosition } from 'app/actions/tripWorkflow'
import type { Vehicle } from 'app/models/ModelRegistry'
import { withoutMark } from 'app/models/vehicle/VIN'
import { formatOdometer } from 'app/models/vehicleInspection/odometer'
import type { State } from 'app/types'
import { getWorking } from './useWorkingDVIR'

export interface SetupValues {
  date: string
  time: Temporal.Instant
  locationDescription: string
  vehicleOdometer: string
}

/**
 * Returns the truck to inspect. For a new inspection, that's the connected truck, if it has a
 * number and the driver hasn't picked another one.
 */
export const getInspectedVehicle = (state: State) =>
  getWorking(state).vehicle ?? (state.vehicle?.cmvPowerUnitNumber ? state.vehicle : null)

/** Returns a key that identifies the truck, even if the backend doesn't know it. */
export const getTruckKey = (state: State) => identify(getInspectedVehicle(state))

/**
 * Returns the odometer reading of the inspected truck. The text is empty if the truck isn't
 * connected, or if its module hasn't heard from the engine yet and reports 0.
 */
export const getOdometer = (state: State) =>
  identify(state.vehicle) === getTruckKey(state)
    ? formatOdometer(state.vehicle?.vehicleMiles || null)
    : ''

/** Returns where the truck is, according to its ELD. */
export const getPlace = (state: State) => ({
  locationDescription: state.eld.locationDescription ?? '',
  latitude: null,
  longitude: null,
  ...getPosition(state),
})

/** Returns the place of the inspection, as far as it is known when the screen opens. */
export function getFirstPlace(state: State) {
  const { locationDescription, latitude = null, longitude = null } = getWorking(state)
  return locationDescription === undefined
    ? getPlace(state)
    : { locationDescription, latitude, longitude }
}

export const getTimezone = (state: State) =>
  (getWorking(state).carrier ?? state.carrier)?.timezone ?? 'UTC'

/**
 * Returns the first values of the setup form. New reports start with data from the ELD, others with
 * their own.
 */
export function getInitialValues(state: State): SetupValues {
  const { inspectedAt, vehicleOdometer } = getWorking(state)
  const time = inspectedAt ?? Temporal.Now.instant()
  return {
    date: time.toZonedDateTimeISO(getTimezone(state)).toPlainDate().toString(),
    time,
    locationDescription: getFirstPlace(state).locationDescription,
    vehicleOdometer: inspectedAt ? formatOdometer(vehicleOdometer) : getOdometer(state),
  }
}

const identify = (vehicle: Vehicle | null | undefined) =>
  vehicle && (vehicle.vin ? withoutMark(vehicle.vin) : vehicle.remoteId)
