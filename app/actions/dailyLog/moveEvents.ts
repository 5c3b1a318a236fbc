import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { pick } from 'app/core/pick'
import { signedFieldNames } from 'app/models/log/DailyLog'
import { vehicleFieldNames } from 'app/models/log/DailyLogParts'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import {
  beginsDriving,
  hasRecordedDrivingAt,
  isLogin,
  isStatusChange,
} from 'app/models/log/dailyLogUtils'
import { getAddedNumbers } from 'app/models/log/driverChanges'
import { EventCode, EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { isGuessedEnd } from 'app/models/log/storedRecords'
import {
  DailyLog,
  type DailyLogEvent,
  DailyLogEvents,
  type ELDEvent,
  ELDEvents,
} from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import type { DailyLogUpdater } from './DailyLogUpdater'
import { findOtherCorrections, withoutOutdated } from './outdatedEvents'

const { AddEldEvent, AddVehicle, DisconnectVehicle, EditEldEventStatus, InitLog } = DailyLogEvents

const logger = getLogger('app.actions.dailyLog')

/**
 * Records events again, with new numbers, on logs with which another phone has gone on, as far as it has
 * not made them pointless. `storedLogs` are those for which they were made, `formerLogs` what they made of
 * them. Gives what tells an ELD event's new number.
 */
export function moveEvents(
  updater: DailyLogUpdater,
  events: readonly DailyLogEvent[],
  storedLogs: DailyLogs,
  formerLogs: DailyLogs,
) {
  const newNos = new Map<number, number>()
  const otherLogs = updater.dailyLogs
  const isThere = (no: number) => isSameEvent(findEvent(formerLogs, no), findEvent(otherLogs, no))
  const addedNos = getAddedNumbers(events)
  // An event can only name what this phone knew, although damage may have taken that since.
  const isLostHere = (no: number) =>
    !addedNos.includes(no) && !findEvent(formerLogs, no) && findEvent(otherLogs, no) !== undefined
  const isKnown = (no: number) => isThere(no) || isLostHere(no)
  // Nothing has the number 0.
  const moveNo = (no: number) => newNos.get(no) ?? (isKnown(no) ? no : 0)
  const correctsSame = (event: ELDEvent, other: ELDEvent) => {
    const first = findOriginal(formerLogs, event)
    if (!isKnown(first)) return false
    // Damage may have taken what it corrects in turn.
    return findOriginal(otherLogs, other) === findOriginal(otherLogs, findEvent(otherLogs, first)!)
  }
  const moveVehicle = createVehicleMover(updater, formerLogs)

  const move = (event: DailyLogEvent) => {
    if (event instanceof AddEldEvent) {
      const { sourceSequenceNo, vehicleInstanceId } = event.payload
      const payload = event.payload.clone({
        sequenceNo: DailyLog.getMaxEldSequenceNo(updater.dailyLogs) + 1,
        sourceSequenceNo: sourceSequenceNo && moveNo(sourceSequenceNo),
        vehicleInstanceId: moveVehicle(event.date, vehicleInstanceId),
      })
      return event.clone({ payload })
    }
    if (event instanceof EditEldEventStatus) {
      const sequenceNo = moveNo(event.payload.sequenceNo)
      return event.clone({ payload: event.payload.clone({ sequenceNo }) })
    }
    if (event instanceof DisconnectVehicle) {
      const instanceId = moveVehicle(event.date, event.payload.instanceId)
      return event.clone({ payload: event.payload.clone({ instanceId }) })
    }
    return event
  }

  const histories = { before: storedLogs, after: formerLogs, others: otherLogs }
  const current = withoutOutdated(events, histories, isThere, correctsSame)
  // What is there under another number is left out, but may have been corrected here since.
  const otherEvents = otherLogs.flatMap(log => log.activeEldEvents)
  for (const event of events) {
    if (!(event instanceof AddEldEvent) || current.includes(event)) continue
    const same = otherEvents.find(other => isSameEvent(event.payload, other))
    if (same) newNos.set(event.payload.sequenceNo!, same.sequenceNo!)
  }
  // What has undone a signature here may be left out, as the other phone has made it, too.
  const isUndone = ({ date, id }: DailyLogEvent) =>
    !formerLogs.find(log => log.date === date)?.isSigned &&
    current.findLast(other => other instanceof AddEldEvent && other.date === date)?.id === id
  withdrawGuesses(updater, formerLogs, isThere)
  for (const event of current) {
    const log = updater.findDailyLogForDate(event.date)
    if (event instanceof InitLog && log) continue
    // Another vehicle by the same id gets its entry with the first event that names it.
    if (event instanceof AddVehicle && log?.getVehicleByInstanceId(event.payload.instanceId))
      continue
    // The back-end has got it, although the answer got lost.
    if (event instanceof AddEldEvent && isThere(event.payload.sequenceNo!)) continue
    if (isCertification(event)) {
      if (isUndone(event) || !isAsSigned(event.date, updater.dailyLogs, formerLogs)) continue
    }
    const { maxSequenceNo } = updater
    try {
      beginDay(updater, event, otherLogs)
      for (const { sequenceNo } of findOtherCorrections(event, otherLogs, isThere, correctsSame)) {
        const isIn = ({ activeEldEvents }: DailyLog) =>
          activeEldEvents.some(other => other.sequenceNo === sequenceNo)
        const corrected = updater.dailyLogs.find(isIn)
        if (corrected) updater.deleteEldEvent(corrected.date, sequenceNo!)
      }
      const moved = updater.addDailyLogEvent(move(event).clone({ id: null }))
      if (event instanceof AddEldEvent && moved instanceof AddEldEvent) {
        newNos.set(event.payload.sequenceNo!, moved.payload.sequenceNo!)
      }
    } catch (error) {
      // Such as the end of a lock that the other logs don't have.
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
  return moveNo
}

const isCertification = (event: DailyLogEvent) =>
  event instanceof AddEldEvent && event.payload.eventType === EventType.DriverCertification

/** The driver has signed what the log said here, and nothing else. */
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

/** The begin of the day may have been among the events that the other phone has overtaken. */
function beginDay(updater: DailyLogUpdater, event: DailyLogEvent, otherLogs: DailyLogs) {
  const { date } = event
  if (updater.findDailyLogForDate(date)) return
  // The back-end gives no more than the latest logs, readable or not, and may have this one.
  const { awaitedDays } = updater.state.dailyLogs
  const given = new Set([...awaitedDays, ...otherLogs.map(log => log.date)])
  const isOlder = given.size >= MaxDaysToSync && [...given].every(other => date < other)
  assert(!isOlder, `the day=${date} is not among the latest`)
  assert(!(event instanceof EditEldEventStatus), `there is nothing to edit on day=${date}`)
  if (!(event instanceof InitLog)) updater.createDailyLog(date)
}

const findEvent = (logs: DailyLogs, sequenceNo: number) =>
  logs.findLast(log => log.getEldEventBySequenceNo(sequenceNo))?.getEldEventBySequenceNo(sequenceNo)

/** The number of what an event corrects, be it by several steps. */
function findOriginal(logs: DailyLogs, { sequenceNo, sourceSequenceNo: no }: ELDEvent): number {
  // In damaged logs they could go round.
  if (!no || no >= sequenceNo!) return sequenceNo!
  const source = findEvent(logs, no)
  return source ? findOriginal(logs, source) : no
}

/** The other logs may have another event by its number. Their times have no more than milliseconds. */
const isSameEvent = (a?: ELDEvent, b?: ELDEvent) =>
  a !== undefined &&
  a.eventDateTime.epochMilliseconds === b?.eventDateTime.epochMilliseconds &&
  (['eventType', 'eventCode', 'annotation'] as const).every(name => a[name] === b[name])

/** A drive that was going on at a log-in has no event since, and the other logs may have ended it. */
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

/** Where a drive had ended that this phone has followed, the other one could only guess. */
function withdrawGuesses(
  updater: DailyLogUpdater,
  formerLogs: DailyLogs,
  isThere: (eldSequenceNo: number) => boolean,
) {
  const logs = updater.dailyLogs
  const isActiveDrive = (event: ELDEvent) => event.isActiveForDriver && beginsDriving(event)
  for (const { activeEldEvents, date } of logs) {
    for (const guess of activeEldEvents.filter(event => isGuessedEnd(logs, event))) {
      const { eventDateTime: time, sequenceNo } = guess
      const drive = DailyLog.findLastEvent(logs, time, isActiveDrive)
      const end = DailyLog.findActiveEventAfterTime(formerLogs, time, EventType.DutyStatusChange)
      const wasFollowed = drive && isThere(drive.sequenceNo!) && end.event
      if (wasFollowed && hasRecordedDrivingAt(formerLogs, time)) {
        updater.deleteEldEvent(date, sequenceNo!)
      }
    }
  }
}

/** The other logs may lack a vehicle, or have another by its id. Then it gets an entry of its own. */
function createVehicleMover(updater: DailyLogUpdater, formerLogs: DailyLogs) {
  const movedIds = new Map<string | null, string>()
  return (date: string, id: string | null) => {
    const [vehicle, other] = [formerLogs, updater.dailyLogs].map(logs =>
      logs.findLast(log => log.getVehicleByInstanceId(id))?.getVehicleByInstanceId(id),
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
