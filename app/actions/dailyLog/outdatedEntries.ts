import { chooseEntry, type Entry } from 'app/models/log/chooseEntry'
import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import {
  beginsDriving,
  hasRecordedDrivingAt,
  isStatusChange,
  mapDutyStatus,
} from 'app/models/log/dailyLogUtils'
import { EventRecordOrigin } from 'app/models/log/eldEventCodes'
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
  log: DailyLog
  event: ELDEvent
}

/**
 * Finds the entries that give way to those of the other phone: `ours` among the events that this
 * phone hasn't uploaded, `theirs` in the backend's logs.
 */
export function findOutdatedEntries(
  events: readonly DailyLogEvent[],
  ownLogs: DailyLogs,
  otherLogs: DailyLogs,
  numbers: EldNumbers,
) {
  const added = new Map(
    events
      .filter(event => event instanceof AddEldEvent)
      .filter(({ payload }) => payload.isActiveForDriver && !numbers.translate(payload.sequenceNo!))
      .map(event => [event.payload.sequenceNo!, event]),
  )
  const isOurs = ({ sequenceNo }: ELDEvent) => added.has(sequenceNo!)
  // The phone that ended a drive knows the real end, even if the start was uploaded before.
  const own = listEntries(ownLogs, (event, next) => isOurs(event) || (next && isOurs(next))).map(
    entry => {
      const { event } = entry
      const of = event.sourceSequenceNo && numbers.findCorrected(event)
      const madeAt = added.get(event.sequenceNo!)?.createdAt
      return { ...entry, correction: of && madeAt ? { of, madeAt } : null }
    },
  )

  const known = new Set(
    events.flatMap(event => {
      if (event instanceof AddEldEvent) return [numbers.translate(event.payload.sequenceNo!)]
      // This phone deletes or corrects them itself.
      return event instanceof EditEldEventStatus
        ? [numbers.translate(event.payload.sequenceNo)]
        : []
    }),
  )
  const others = listEntries(
    otherLogs,
    ({ sequenceNo: no }) => !known.has(no!) && !numbers.isShared(no!),
  ).map(entry => {
    const { event, log } = entry
    const of = event.sourceSequenceNo && numbers.findOriginal(event.sequenceNo!)
    return { ...entry, correction: of ? { of, madeAt: log.updatedAt ?? log.endTime } : null }
  })

  const theirs = others.filter(other => own.some(entry => chooseEntry(entry, other) === 'ours'))
  const left = others.filter(other => !theirs.includes(other))
  const ours = own
    .filter(({ event }) => isOurs(event))
    .filter(entry => left.some(other => chooseEntry(entry, other) === 'theirs'))
  return { ours: ours.map(({ event }) => event.sequenceNo!), theirs }
}

/** Describes the duty statuses that pass the test, which also gets the next one. */
function listEntries(
  logs: DailyLogs,
  isMeant: (event: ELDEvent, next?: ELDEvent) => boolean | undefined,
): LoggedEntry[] {
  const statuses = logs.flatMap(log =>
    log.activeEldEvents.filter(isStatusChange).map(event => ({ event, log })),
  )
  return statuses.flatMap(({ event, log }, index) => {
    const next = statuses[index + 1]?.event
    if (!isMeant(event, next)) return []
    const { eventDateTime: time } = event
    // A duty status follows its use type after 0.1 s.
    const settled = time.add({ milliseconds: 100 })
    const isRecorded = beginsDriving(event) && hasRecordedDrivingAt(logs, time)
    const entry = {
      log,
      event,
      time,
      status: mapDutyStatus(log.getDutyStatusAt(settled), log.getUseTypeAt(settled)),
      drivenUntil: (isRecorded && next?.eventDateTime) || null,
      isFromMemory: isPicked(event) || isGuessedEnd(logs, event) === true,
      correction: null,
    }
    return [entry]
  })
}

const isPicked = ({ eventDateTime, eventRecordOrigin }: ELDEvent) =>
  eventRecordOrigin === EventRecordOrigin.DriverEdit &&
  eventDateTime.epochMilliseconds % 60_000 === 0
