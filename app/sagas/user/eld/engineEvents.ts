import { addEldEvent } from 'app/actions/dailyLog'
import { getServices } from 'app/core/tasks'
import { isBefore } from 'app/core/time/instant'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { getLogNow } from 'app/models/log/logClock'
import { DailyLog, type ELDEvent, ELDEvents, type RawData } from 'app/models/ModelRegistry'
import { toTenths, toWholeMiles } from 'app/models/vehicle/readings'
import type { State } from 'app/types'
import { putUntilStored } from '../putUntilStored'
import { getLogForTime } from './getLogForTime'
import { getPlainPosition } from './positions'
import { readMoment } from './readMoment'

const { APU } = EventCode.UseTypeChange
const codes = EventCode.EngineStartStop
const shutDownCodes: readonly number[] = [codes.PowerDown, codes.PowerDownReducedLocationPrecision]

const isShutDown = ({ eventType, eventCode }: ELDEvent) =>
  eventType === EventType.EngineStartStop && shutDownCodes.includes(eventCode)

export function* recordEngineEvent(record: RawData, isStart: boolean) {
  const { getState } = yield* getServices()
  if (isRecorded(getState(), record, isStart)) return
  const { time, eld } = yield* readMoment(record)
  const { vehicle, dailyLogs } = getState()
  const isPrivate = dailyLogs.today?.currentUseType === APU
  const [usual, reduced] = isStart
    ? [codes.PowerUp, codes.PowerUpReducedLocationPrecision]
    : [codes.PowerDown, codes.PowerDownReducedLocationPrecision]
  const event = new ELDEvents.EngineStartStop({
    eventCode: isPrivate ? reduced : usual,
    eventDateTime: time,
    eventRecordOrigin: EventRecordOrigin.Automatic,
    vehicleInstanceId: vehicle?.instanceId,
    totalVehicleMiles: toWholeMiles(record.odometer),
    totalEngineHours: toTenths(record.engineHours),
    ...getPlainPosition(eld),
  })
  const log = yield* getLogForTime(time)
  yield* putUntilStored(addEldEvent(event, log.date))
}

/** After a loss of the link the module may have told of it before the engine is seen to run. */
function isRecorded(state: State, record: RawData, isStart: boolean) {
  const last = findLastEvent(
    state,
    record,
    ({ eventType, isActiveForDriver, vehicleInstanceId }) =>
      eventType === EventType.EngineStartStop &&
      isActiveForDriver &&
      vehicleInstanceId === state.vehicle?.instanceId,
  )
  return last !== null && !isShutDown(last) === isStart
}

/** Whether a vehicle that starts has been shut down since the driver chose personal conveyance. */
export function wasShutDownInConveyance(state: State, start: RawData) {
  const { dailyLogs, vehicle } = state
  if (dailyLogs.today?.currentUseType !== APU) return false
  const isOfVehicle = ({ vehicleInstanceId }: ELDEvent, log: DailyLog) => {
    const entry = log.getVehicleByInstanceId(vehicleInstanceId)
    return entry !== undefined && entry.vehicleRemoteId === vehicle?.remoteId
  }
  const last = findLastEvent(state, start, (event, log) => {
    const { eventType, eventCode, isActiveForDriver } = event
    if (!isActiveForDriver) return false
    if (eventType === EventType.UseTypeChange) return eventCode === APU
    return isShutDown(event) && isOfVehicle(event, log)
  })
  return last?.eventType !== EventType.UseTypeChange
}

/** The last event so far. Records can tell a little more than the log's now. */
function findLastEvent(
  state: State,
  { time }: RawData,
  test: (event: ELDEvent, log: DailyLog) => boolean,
) {
  const now = getLogNow(state)
  const until = time && isBefore(now, time) ? time : now
  return DailyLog.findLastEvent(state.dailyLogs.all, until, test, true)
}
