import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { pick } from 'app/core/pick'
import { signedFieldNames } from 'app/models/log/DailyLog'
import { vehicleFieldNames } from 'app/models/log/DailyLogParts'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { isLogin, isStatusChange } from 'app/models/log/dailyLogUtils'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { DailyLog, type DailyLogEvent, DailyLogEvents, ELDEvents } from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import type { DailyLogUpdater } from './DailyLogUpdater'
import { EldNumbers } from './EldNumbers'
import { endSpecialUse } from './endSpecialUse'
import { findOutdatedEntries } from './outdatedEntries'
import { withoutOutdatedFields } from './outdatedFields'
import { askWhoDrove } from './recordedElsewhere'
import { findStatusesAfterDrives } from './statusesAfterDrives'

const {
  AddEldEvent,
  AddVehicle,
  AddViolation,
  DisconnectVehicle,
  EditEldEventStatus,
  InitLog,
  MigrateDailyLog,
  UpdateViolation,
} = DailyLogEvents

const logger = getLogger('app.actions.dailyLog')

/**
 * Replays this phone's events, with new numbers, on logs that another phone has changed.
 * `storedLogs` are this phone's logs before the events, `formerLogs` after them. Returns a function
 * that translates the number of an ELD event.
 */
export function moveEvents(
  updater: DailyLogUpdater,
  events: readonly DailyLogEvent[],
  storedLogs: DailyLogs,
  formerLogs: DailyLogs,
) {
  const otherLogs = updater.dailyLogs
  const numbers = new EldNumbers(events, formerLogs, otherLogs)
  const asked = askWhoDrove(events, formerLogs, otherLogs, numbers)
  const outdated = findOutdatedEntries(asked, formerLogs, otherLogs, numbers)
  const isCurrent = (event: DailyLogEvent) =>
    event instanceof AddEldEvent
      ? !numbers.translate(event.payload.sequenceNo!) &&
        !outdated.ours.includes(event.payload.sequenceNo!)
      : !isDerived(event)
  const current = withoutOutdatedFields(asked.filter(isCurrent), storedLogs, otherLogs)
  const chosen = findStatusesAfterDrives(current, formerLogs, otherLogs, outdated.theirs)
  const moveVehicle = createVehicleMover(updater, formerLogs)

  const move = (event: DailyLogEvent) => {
    if (event instanceof AddEldEvent) {
      const { sequenceNo, sourceSequenceNo, vehicleInstanceId } = event.payload
      const payload = event.payload.clone({
        ...chosen.get(sequenceNo!),
        sequenceNo: DailyLog.getMaxEldSequenceNo(updater.dailyLogs) + 1,
        sourceSequenceNo: sourceSequenceNo && numbers.translate(sourceSequenceNo),
        vehicleInstanceId: moveVehicle(event.date, vehicleInstanceId),
      })
      return event.clone({ payload })
    }
    if (event instanceof EditEldEventStatus) {
      const sequenceNo = numbers.translate(event.payload.sequenceNo)
      return event.clone({ payload: event.payload.clone({ sequenceNo }) })
    }
    if (event instanceof DisconnectVehicle) {
      const instanceId = moveVehicle(event.date, event.payload.instanceId)
      return event.clone({ payload: event.payload.clone({ instanceId }) })
    }
    return event
  }

  // A signature that a later change has undone stays undone, even if that change is left out.
  const isUndone = ({ date, id }: DailyLogEvent) =>
    !formerLogs.find(log => log.date === date)?.isSigned &&
    current.findLast(other => other instanceof AddEldEvent && other.date === date)?.id === id
  for (const { date, sequenceNo } of outdated.theirs) updater.deleteEldEvent(date, sequenceNo)
  for (const event of current) {
    const log = updater.findDailyLogForDate(event.date)
    if (event instanceof InitLog && log) continue
    // A different vehicle with the same ID gets its entry with the first event that refers to it.
    if (event instanceof AddVehicle && log?.getVehicleByInstanceId(event.payload.instanceId))
      continue
    if (isCertification(event)) {
      if (isUndone(event) || !isAsSigned(event.date, updater.dailyLogs, formerLogs)) continue
    }
    const { maxSequenceNo } = updater
    try {
      beginDay(updater, event, otherLogs)
      const moved = updater.addDailyLogEvent(move(event).clone({ id: null }))
      if (event instanceof AddEldEvent && moved instanceof AddEldEvent) {
        numbers.set(event.payload.sequenceNo!, moved.payload.sequenceNo!)
      }
    } catch (error) {
      // The event doesn't fit the other logs. For example, it may end a lock that they don't have.
      logger.warn(`leaving out event=${event.sequenceNo}, error=${describeError(error)}`)
      updater.maxSequenceNo = Math.max(maxSequenceNo, DailyLog.getMaxSequenceNo(updater.dailyLogs))
    }
  }
  updater.maxEldSequenceNo = DailyLog.getMaxEldSequenceNo(updater.dailyLogs)
  for (const event of current) {
    if (event instanceof AddEldEvent && isLogin(event.payload)) {
      continueDrive(updater, event.payload.eventDateTime, formerLogs, moveVehicle)
    }
  }
  const chosenNos = [...chosen.keys()].map(no => numbers.translate(no))
  endSpecialUse(updater, formerLogs, otherLogs, chosenNos)
  return (no: number) => numbers.translate(no)
}

/**
 * Returns true if the event was calculated from the rest of the log. It will be calculated again
 * from the new log.
 */
const isDerived = (event: DailyLogEvent) =>
  [AddViolation, MigrateDailyLog, UpdateViolation].some(type => event instanceof type)

const isCertification = (event: DailyLogEvent) =>
  event instanceof AddEldEvent && event.payload.eventType === EventType.DriverCertification

/** Returns true if the log still says what the driver has signed on this phone. */
function isAsSigned(date: string, logs: DailyLogs, formerLogs: DailyLogs) {
  const [log, signed] = [logs, formerLogs].map(all => all.find(log => log.date === date))
  return log !== undefined && signed !== undefined && isSameDay(log, signed)
}

const isSameDay = (a: DailyLog, b: DailyLog) =>
  signedFieldNames.every(name => recordEquals(a[name], b[name])) &&
  listStatuses(a) === listStatuses(b)

const listStatuses = ({ activeEldEvents }: DailyLog) =>
  activeEldEvents
    .filter(isStatusChange)
    .map(event => `${event.eventDateTime.epochMilliseconds} ${event.eventType} ${event.eventCode}`)
    .join()

/**
 * Starts the log of the event's day if necessary. The event that started it may have been left out,
 * because the other phone has changed the logs since.
 */
function beginDay(updater: DailyLogUpdater, event: DailyLogEvent, otherLogs: DailyLogs) {
  const { date } = event
  if (updater.findDailyLogForDate(date)) return
  // The backend only returns its latest logs, readable or not. It may also have a log of an older
  // day.
  const { awaitedDays } = updater.state.dailyLogs
  const given = new Set([...awaitedDays, ...otherLogs.map(log => log.date)])
  const isOlder = given.size >= MaxDaysToSync && [...given].every(other => date < other)
  assert(!isOlder, `the day=${date} is not among the latest`)
  assert(!(event instanceof EditEldEventStatus), `there is nothing to edit on day=${date}`)
  if (!(event instanceof InitLog)) updater.createDailyLog(date)
}

/**
 * Continues a drive that was in progress at the login. It has no event since then, and the other
 * logs may have ended it.
 */
function continueDrive(
  updater: DailyLogUpdater,
  time: Temporal.Instant,
  formerLogs: DailyLogs,
  moveVehicle: ReturnType<typeof createVehicleMover>,
) {
  const [former, log] = [formerLogs, updater.dailyLogs].map(
    logs => logs[DailyLog.findIndexForTime(logs, time)],
  )
  const { Driving } = EventCode.DutyStatusChange
  if (!log || former?.getDutyStatusAt(time) !== Driving) return
  const isSpecialUse = log.getUseTypeAt(time) !== EventCode.UseTypeChange.Normal
  if (isSpecialUse || log.getDutyStatusAt(time) === Driving) return
  const drive = new ELDEvents.DutyStatusChange({
    eventCode: Driving,
    eventDateTime: time,
    eventRecordOrigin: EventRecordOrigin.Automatic,
    vehicleInstanceId: moveVehicle(log.date, former.currentVehicleInstanceId),
    latitude: 'X',
    longitude: 'X',
  })
  updater.addEldEvent(log.date, drive)
}

/**
 * Returns a function that translates the IDs of vehicles. A vehicle gets its own entry if the other
 * logs don't have it, or have another vehicle with its ID.
 */
function createVehicleMover(updater: DailyLogUpdater, formerLogs: DailyLogs) {
  const movedIds = new Map<string | null, string>()
  return (date: string, id: string | null) => {
    const [vehicle, other] = [formerLogs, updater.dailyLogs].map(logs =>
      DailyLog.findVehicleByInstanceId(logs, id),
    )
    const isThere = vehicle && vehicleFieldNames.every(name => vehicle[name] === other?.[name])
    if (!vehicle || isThere) return id
    const known = movedIds.get(id)
    if (known) return known
    const instanceId = updater.getNextVehicleInstanceId(date)
    const payload = new AddVehicle.Payload({ ...pick(vehicle, vehicleFieldNames), instanceId })
    updater.addDailyLogEvent(new AddVehicle({ date, payload }))
    movedIds.set(id, instanceId)
    return instanceId
  }
}
