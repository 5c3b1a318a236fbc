import { addEldEvent } from 'app/actions/dailyLog'
import { getServices } from 'app/core/tasks'
import { isBefore } from 'app/core/time/instant'
import { isShutdown } from 'app/models/log/conveyance'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { getLogNow } from 'app/models/log/logClock'
import { DailyLog, ELDEvents, type RawData } from 'app/models/ModelRegistry'
import { toTenths, toWholeMiles } from 'app/models/vehicle/readings'
import type { State } from 'app/types'
import { retryUntilStored } from '../retryUntilStored'
import { getLogForTime } from './getLogForTime'
import { getPlainPosition } from './positions'
import { readRecordContext } from './readRecordContext'

const { APU } = EventCode.UseTypeChange
const codes = EventCode.EngineStartStop

export function* recordEngineEvent(record: RawData, isStart: boolean) {
  const { getState } = yield* getServices()
  if (isRecorded(getState(), record, isStart)) return
  const { time, eld } = yield* readRecordContext(record)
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
  yield* retryUntilStored(addEldEvent(event, log.date))
}

/**
 * Returns true if the log already has the event. After a lost connection, the module's stored
 * records can add it before a live record shows it.
 */
function isRecorded(state: State, record: RawData, isStart: boolean) {
  const last = DailyLog.findLastEvent(
    state.dailyLogs.all,
    getLatestTime(state, record),
    ({ eventType, isActiveForDriver, vehicleInstanceId }) =>
      eventType === EventType.EngineStartStop &&
      isActiveForDriver &&
      vehicleInstanceId === state.vehicle?.instanceId,
    true,
  )
  return last !== null && !isShutdown(last) === isStart
}

/** Returns the current log time, or the time of a record that is slightly ahead of it. */
export function getLatestTime(state: State, { time }: RawData) {
  const now = getLogNow(state)
  return time && isBefore(now, time) ? time : now
}
