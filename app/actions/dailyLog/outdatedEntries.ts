import { chooseEntry, type Entry } from 'app/models/log/chooseEntry'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import {
  beginsDriving,
  getOriginalSourceEvent,
  hasRecordedDrivingAt,
  isStatusChange,
  mapDutyStatus,
} from 'app/models/log/dailyLogUtils'
import { EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import { isGuessedEnd } from 'app/models/log/storedRecords'
import {
  type DailyLog,
  type DailyLogEvent,
  DailyLogEvents,
  type ELDEvent,
} from 'app/models/ModelRegistry'
import type { EldNumbers } from './EldNumbers'

const { AddEldEvent, EditEldEventStatus } = DailyLogEvents

interface LoggedEntry extends Entry {
  date: string
  sequenceNo: number
}

/**
 * Finds the entries to remove after the driver has used two phones: `ours` among the events that
 * this phone hasn't uploaded, `theirs` in the backend's logs.
 */
export function findOutdatedEntries(
  events: readonly DailyLogEvent[],
  ownLogs: DailyLogs,
  otherLogs: DailyLogs,
  numbers: EldNumbers,
) {
  // The backend already has these entries, or this phone corrects or deletes them itself.
  const knownNos = events
    .filter(event => event instanceof AddEldEvent || event instanceof EditEldEventStatus)
    .map(({ payload }) => numbers.translate(payload.sequenceNo!))
  const theirs = listEntries(
    otherLogs,
    ({ sequenceNo: no }) => !knownNos.includes(no!) && !numbers.isShared(no!),
    (event, log) => findCorrection(event, [otherLogs], log.updatedAt),
  )

  const added = new Map(
    events
      .filter(event => event instanceof AddEldEvent)
      .filter(({ payload }) => payload.isActiveForDriver && !numbers.translate(payload.sequenceNo!))
      .map(({ createdAt, payload }) => [payload.sequenceNo, createdAt]),
  )
  const ours = listEntries(
    ownLogs,
    // This phone knows the real end of a drive, even if the start was uploaded before.
    (event, next) =>
      added.has(event.sequenceNo) ||
      (beginsDriving(event) && numbers.translate(event.sequenceNo!) > 0 && added.has(next)),
    // This phone may have lost the corrected entry to damage.
    event => findCorrection(event, [ownLogs, otherLogs], added.get(event.sequenceNo)),
  )

  const outdated = theirs.filter(other => ours.some(own => chooseEntry(own, other) === 'ours'))
  const left = theirs.filter(other => !outdated.includes(other))
  return {
    theirs: outdated,
    ours: ours
      .filter(own => left.some(other => chooseEntry(own, other) === 'theirs'))
      .map(({ sequenceNo }) => sequenceNo),
  }
}

/**
 * Describes the duty statuses that pass the test. The test also gets the number of the next status.
 */
function listEntries(
  logs: DailyLogs,
  isMeant: (event: ELDEvent, nextNo: number | null) => boolean,
  getCorrection: (event: ELDEvent, log: DailyLog) => Entry['correction'],
): LoggedEntry[] {
  const statuses = logs.flatMap(log =>
    log.activeEldEvents.filter(isStatusChange).map(event => ({ event, log })),
  )
  return statuses.flatMap(({ event, log }, index) => {
    const next = statuses[index + 1]?.event
    if (!isMeant(event, next?.sequenceNo ?? null)) return []
    const { eventDateTime: time } = event
    // A duty status follows its use type after 0.1 s.
    const settled = time.add({ milliseconds: 100 })
    const isRecorded = beginsDriving(event) && hasRecordedDrivingAt(logs, time)
    const entry = {
      date: log.date,
      sequenceNo: event.sequenceNo!,
      time,
      status: mapDutyStatus(log.getDutyStatusAt(settled), log.getUseTypeAt(settled)),
      drivenUntil: (isRecorded && next?.eventDateTime) || null,
      isFromMemory: isPicked(event) || isGuessedEnd(logs, event) === true,
      correction: getCorrection(event, log),
    }
    return [entry]
  })
}

function findCorrection(
  event: ELDEvent,
  logs: readonly DailyLogs[],
  madeAt?: Temporal.Instant | null,
) {
  if (!event.sourceSequenceNo || !madeAt) return null
  const events = logs.flat().flatMap(log => log.eldEvents)
  return { of: getOriginalSourceEvent(event, events).eventDateTime, madeAt }
}

/** Returns true if the driver picked the time. A use type starts 0.1 s before its duty status. */
function isPicked({ eventDateTime, eventRecordOrigin, eventType }: ELDEvent) {
  const leadMs = eventType === EventType.UseTypeChange ? 100 : 0
  const isWholeMinute = (eventDateTime.epochMilliseconds + leadMs) % 60_000 === 0
  return eventRecordOrigin === EventRecordOrigin.DriverEdit && isWholeMinute
}
