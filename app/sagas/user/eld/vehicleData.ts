import { NEW_STREAMED_RECORD } from 'app/actions/device/types'
import {
  UPDATE_VEHICLE_SPEED,
  UPDATE_VEHICLE_STARTUP_DATA,
  updateVehicleData,
  updateVehicleStartupData,
} from 'app/actions/vehicle'
import { isOfType } from 'app/core/store'
import { getServices, put, take } from 'app/core/tasks'
import { getLogNow } from 'app/models/log/logClock'
import type { RawData } from 'app/models/ModelRegistry'
import { getLiveReadings } from 'app/models/vehicle/readings'

/** Keeps the current truck's readings up to date with the module's live records. */
export function* trackVehicleData() {
  const { getState } = yield* getServices()
  let record: RawData | null = null
  while (true) {
    const action = yield* take([NEW_STREAMED_RECORD, UPDATE_VEHICLE_STARTUP_DATA])
    if (!getState().vehicle) continue
    if (isOfType(action, NEW_STREAMED_RECORD)) record = action.record
    if (!record) continue
    yield* completeTripStart(record)

    const vehicle = getState().vehicle!
    const readings = getLiveReadings(record, vehicle, getLogNow(getState()))
    if (vehicle.clone(readings) !== vehicle) {
      const { engineHours, vehicleMiles, tripEngineHours, tripVehicleMiles } = readings
      yield* put(updateVehicleData(engineHours, vehicleMiles, tripEngineHours, tripVehicleMiles))
    }
    const { speed } = record
    if (speed !== vehicle.speed) yield* put({ type: UPDATE_VEHICLE_SPEED, speed })
  }
}

/** Counts the miles of a trip from the first real odometer reading after the engine start. */
function* completeTripStart({ odometer }: RawData) {
  const { getState } = yield* getServices()
  const { startTime, startOdometer, startHours } = getState().vehicle!
  if (startTime && !startOdometer && odometer)
    yield* put(updateVehicleStartupData(startTime, odometer, startHours))
}
