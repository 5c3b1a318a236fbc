import { setVehicle } from 'app/actions/vehicle'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { describeVehicle } from 'app/models/log/DailyLogParts'
import { toLogTime } from 'app/models/log/logClock'
import { DailyLogEvents, type Vehicle } from 'app/models/ModelRegistry'
import type { AsyncAction, FunctionAction, State } from 'app/types'
import { updateDailyLogs } from './updateDailyLogs'

const logger = getLogger('app.actions.dailyLog')

const { AddVehicle, DisconnectVehicle } = DailyLogEvents

/**
 * Adds an entry for the connected vehicle to the log of the day when it was connected. The driver
 * may have identified the vehicle only after midnight.
 */
export const addCurrentVehicle = ({
  vehicle,
  device,
}: Pick<State, 'vehicle' | 'device'>): AsyncAction =>
  updateDailyLogs(updater => {
    logger.debug('in addCurrentVehicle')
    assert(vehicle?.id, 'no current vehicle')
    assert(device.connectedTo, 'no connected device')
    assert(updater.today, 'no daily log for today')
    const { connectedTo, moduleClock } = device
    const connectedAt = connectedTo.connectedAt && toLogTime(moduleClock, connectedTo.connectedAt)
    const { date } = connectedAt ? updater.getOrCreateDailyLogForTime(connectedAt) : updater.today
    const instanceId = updater.getNextVehicleInstanceId(date)
    const payload = new AddVehicle.Payload({
      ...describeVehicle(vehicle, connectedTo),
      connectionStartTime: connectedAt,
      instanceId,
    })
    updater.addDailyLogEvent(new AddVehicle({ date, payload }))
    updater.addSuccessAction(setVehicleInstance(vehicle, instanceId))
  })

export const disconnectCurrentVehicle = (
  connectionEndTime: Temporal.Instant,
  vehicle: Vehicle,
): AsyncAction =>
  updateDailyLogs(updater => {
    logger.debug('in disconnectCurrentVehicle')
    const payload = new DisconnectVehicle.Payload({
      instanceId: vehicle.instanceId,
      connectionEndTime,
      currentTotalVehicleMiles: vehicle.vehicleMiles,
      currentTotalEngineHours: vehicle.engineHours,
      currentTripVehicleMiles: vehicle.tripVehicleMiles,
      currentTripEngineHours: vehicle.tripEngineHours,
    })
    const date = updater.getDateForTime(connectionEndTime)
    // If the phone has slept past midnight, the log of the new day doesn't exist yet.
    if (updater.today && date > updater.today.date) updater.createDailyLog(date)
    updater.addDailyLogEvent(new DisconnectVehicle({ date, payload }))
  })

/** Adds the vehicle of the event to the event's log, with the next free instance ID. */
export const addVehicle = (event: DailyLogEvents.AddVehicle) =>
  updateDailyLogs(updater => {
    const instanceId = updater.getNextVehicleInstanceId(event.date)
    return updater.addDailyLogEvent(event.clone({ payload: event.payload.clone({ instanceId }) }))
  })

/**
 * Sets the ID of the vehicle's entry. The vehicle's readings may have changed in the meantime, or
 * another vehicle may be the current one.
 */
const setVehicleInstance =
  ({ id }: Vehicle, instanceId: string): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    const { vehicle } = getState()
    if (vehicle?.id === id) dispatch(setVehicle(vehicle.clone({ instanceId })))
  }
