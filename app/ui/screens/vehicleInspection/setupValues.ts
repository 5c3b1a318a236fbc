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

/** A new inspection is of the connected truck, if that has a number and the driver picks no other. */
export const getInspectedVehicle = (state: State) =>
  getWorking(state).vehicle ?? (state.vehicle?.cmvPowerUnitNumber ? state.vehicle : null)

/** Tells trucks apart, whether the back-end knows them or not. */
export const getTruckKey = (state: State) => identify(getInspectedVehicle(state))

/** The reading of the inspected truck, if the phone is connected with it. */
export const getOdometer = (state: State) =>
  identify(state.vehicle) === getTruckKey(state) ? formatOdometer(state.vehicle?.vehicleMiles) : ''

/** Where the truck is, by its ELD. */
export const getPlace = (state: State) => ({
  locationDescription: state.eld.locationDescription ?? '',
  latitude: null,
  longitude: null,
  ...getPosition(state),
})

/** Where the inspection is made, as far as that is known when its screen opens. */
export function getFirstPlace(state: State) {
  const { locationDescription, latitude = null, longitude = null } = getWorking(state)
  return locationDescription === undefined
    ? getPlace(state)
    : { locationDescription, latitude, longitude }
}

export const getTimezone = (state: State) =>
  (getWorking(state).carrier ?? state.carrier)?.timezone ?? 'UTC'

/** With what the first screen begins: a new report with what the ELD knows, another with its own. */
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
