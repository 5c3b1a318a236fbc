/*
 * Opens requests about driving that was recorded without a driver, whether this phone or the
 * backend found it. Both ways lead to the same function, which adds the proposed events to the
 * logs as unidentified, or finds those that an earlier opening added. Only then is the request
 * stored, because it has to name the events by their numbers in the logs.
 */
import { type DailyLogUpdater, updateDailyLogs } from 'app/actions/dailyLog'
import { getIndicatorsAt } from 'app/actions/eld/eventValues'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { getEventsPeriod } from 'app/models/log/changeRequestPeriod'
import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import { ChangeRequests, type ELDEvent } from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import type { AsyncAction } from 'app/types'
import { addVehicle } from './assignedEvents'
import { openOnce } from './openRequest'
import { isWithinLogs } from './withinLogs'

export type UnidentifiedDriving =
  | ChangeRequests.AssignLocalEldEvents
  | ChangeRequests.AssignUnidentifiedEldEvents

const logger = getLogger('app.actions.dailyLog')

/**
 * Adds driving that was recorded while no driver was logged in. The driver can then assume or
 * reject it.
 */
export const addLocalUnidentifiedEvents = (requests: readonly UnidentifiedDriving[]): AsyncAction =>
  updateDailyLogs(updater => {
    for (const request of requests) {
      const { date, payload } = request
      // A request outside the logs is skipped with a warning, and the others are still opened.
      if (isWithinLogs(updater, date, payload.eldEvents ?? [])) {
        openUnidentifiedDriving(updater, request)
      } else logger.warn(`unidentified driving on ${date} is outside the logs`)
    }
  })

/** Opens a request about unidentified driving that the backend has found. */
export const maybeCreateUnidentifiedChangeRequest = (
  date: string,
  remoteId: string,
  sourceSequenceNo: number | null,
  vehicle: ChangeRequests.AssignEldEventsVehicle,
  eldEvents: readonly ELDEvent[],
  createdAt?: Temporal.Instant,
): AsyncAction =>
  openOnce(
    { date, remoteId, sourceSequenceNo, createdAt, requestedBy: null, requestComment: null },
    updater => {
      const { AssignUnidentifiedEldEvents } = ChangeRequests
      const payload = new AssignUnidentifiedEldEvents.Payload({ vehicle, eldEvents })
      openUnidentifiedDriving(updater, new AssignUnidentifiedEldEvents({ date, remoteId, payload }))
    },
    eldEvents,
  )

export function openUnidentifiedDriving(updater: DailyLogUpdater, request: UnidentifiedDriving) {
  const { remoteId, payload } = request
  const proposed = payload.eldEvents ?? []
  // Must be set before events are added. addLocalUnidentifiedEvents opens several requests with
  // one updater, so each has to replace the id of the one before.
  updater.changeRequestId = remoteId
  const period = getEventsPeriod(proposed, updater.dailyLogs, updater.state.carrier!)
  // Only undefined leads to new events. An empty list means that the request was opened before but
  // no event matches, and then nothing is added again.
  const eldEvents =
    findEarlierEvents(updater, remoteId, proposed) ?? addEvents(updater, payload.vehicle, proposed)
  saveProposal(updater, request.clone(period), eldEvents)
}

/** Stores a request about events that are already in the logs. */
export function saveProposal(
  updater: DailyLogUpdater,
  request: UnidentifiedDriving,
  eldEvents: readonly ELDEvent[],
) {
  // The first affected date takes precedence over the request's own date. The payload gets the
  // events as they are in the logs, and each must have a number by now.
  const opened = request.clone({
    userId: updater.userId,
    createdAt: Temporal.Now.instant(),
    date: request.affectedDates?.[0] ?? request.date,
    sourceSequenceNo: updater.maxSequenceNo,
    status: ChangeRequestStatus.LOCALLY_OPENED,
    payload: request.payload.clone({
      eldEvents,
      eldEventSeqNos: eldEvents.map(event => event.sequenceNo!),
    }),
  })
  updater.updateChangeRequest(opened)
}

/** Returns the events that an earlier opening of the same request has added. */
function findEarlierEvents(
  { dailyLogs }: DailyLogUpdater,
  remoteId: string | null,
  proposed: readonly ELDEvent[],
) {
  // A request without a remote id matches no log, so its events count as new.
  const logs = dailyLogs.filter(log => remoteId && log.changeRequestRemoteIds.includes(remoteId))
  if (logs.length === 0) return undefined
  // The vehicle isn't compared, because addEvents gives the added copies a vehicle entry of the
  // log.
  const names = ['eventType', 'eventCode', 'eventDateTime'] as const
  return logs
    .flatMap(log => log.eldEvents)
    .filter(
      event =>
        event.isUnidentified &&
        proposed.some(other => names.every(name => recordEquals(event[name], other[name]))),
    )
}

/** Driving from a Driving event to the next On Duty event, all with one vehicle. */
interface Block {
  date: string
  time: Temporal.Instant
  vehicleInstanceId: string
}

/**
 * Expects the events in order of time, because the block that a Driving event opens is carried
 * along to the events after it.
 */
function addEvents(
  updater: DailyLogUpdater,
  vehicle: ChangeRequests.AssignEldEventsVehicle | null,
  events: readonly ELDEvent[],
) {
  let block: Block | undefined
  return events.map(event => {
    const { eventDateTime: time } = event
    const date = updater.getDateForTime(time)
    const { startTime } = updater.getOrCreateDailyLogForDate(date)
    if (isDutyStatus(event, EventCode.DutyStatusChange.Driving)) {
      // The vehicle is added once for the block, on the day it starts. With Driving at 23:50, an
      // intermediate event at 00:50 and On Duty at 01:10, all three get the entry of the first
      // day.
      block = { date, time, vehicleInstanceId: addVehicle(updater, date, vehicle, event) }
    }
    // A block may reach into the day after its start, but no further. If it starts on Monday, an
    // event on Tuesday passes, since Monday's end isn't before Tuesday's start, but one on
    // Wednesday fails.
    assert(
      !block || !isBefore(updater.getDailyLogForDate(block.date).endTime, startTime),
      `Driving time in unidentied events block spans more than two days, from ${block?.date} at ${block?.time} to ${date} at ${time}.`,
    )
    // Outside a block, each event gets its vehicle on its own day.
    const vehicleInstanceId = block?.vehicleInstanceId ?? addVehicle(updater, date, vehicle, event)
    // The On Duty event still belongs to the block, so the block ends only after its vehicle has
    // been read.
    if (isDutyStatus(event, EventCode.DutyStatusChange.OnDuty)) block = undefined
    // Fetched after addVehicle, which may have changed the log of this day.
    const log = updater.getDailyLogForDate(date)
    const added = event.clone({
      vehicleInstanceId,
      // Whatever the source says, the driving isn't the driver's until the driver has accepted it.
      isUnidentified: true,
      // Only some types of events have these fields. The others ignore them.
      ...getIndicatorsAt(log, time),
    })
    return updater.addEldEvent(date, added).payload
  })
}

function isDutyStatus({ eventType, eventCode }: ELDEvent, code: number) {
  return eventType === EventType.DutyStatusChange && eventCode === code
}
