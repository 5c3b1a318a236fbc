/*
 * Opens, applies and rejects a change to one ELD event. Opening puts the edited event into the log
 * beside its source and saves a request for it. Applying deletes the source and changes the status
 * of the edited event, while rejecting changes just that status. Obstacles are checked on opening
 * and again on applying, because the log may have changed in between.
 */
import type { DailyLogUpdater } from 'app/actions/dailyLog'
import { repeatEvent } from 'app/actions/reviewLog/recording'
import { getLogger } from 'app/core/logging'
import { ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import { ChangeRequestStatus, EditEldEventTypes } from 'app/models/log/changeRequestConstants'
import { findRepeatedEvent, isStatusChange } from 'app/models/log/dailyLogUtils'
import { EventRecordStatus } from 'app/models/log/eldEventCodes'
import { ChangeRequests, type DailyLog, type ELDEvent } from 'app/models/ModelRegistry'
import { type InvalidReason, rejectAutomatically } from './closeRequest'
import { resolveChangeRequestConflict } from './conflictingRequests'
import {
  type EldEventEdit,
  findEditedEvent,
  findObstacle,
  getEditType,
  getOrAddEditedEvent,
  getTarget,
  isSameTarget,
  readTarget,
} from './editedEvent'
import { type RequestDetails, saveOpened } from './openRequest'
import { getStoredRequests } from './storedRequests'

const { EditEldEvent } = ChangeRequests
const { REPLACED, MISSING_UPDATED_ELD_EVENT } = ChangeRequestInvalidReasons
const { Active, InactiveChanged, InactiveChangeRejected } = EventRecordStatus

const logger = getLogger('app.actions.dailyLog')

/** Adds the edited event to the log, inactive until the driver accepts it. */
export async function openEditEldEvent(
  updater: DailyLogUpdater,
  details: RequestDetails,
  edit: EldEventEdit,
) {
  const { date } = details
  const target = readTarget(edit)
  const stored = await getStoredRequests(updater, date)
  const conflicting = stored.filter(
    other =>
      other instanceof EditEldEvent &&
      other.status !== ChangeRequestStatus.INVALID &&
      isSameTarget(getTarget(other), target),
  )
  logger.debug(
    `There are ${conflicting.length} change requests editing the same ELD event on ${date}`,
  )
  updater.getOrCreateDailyLogForDate(date)
  const isWanted = resolveChangeRequestConflict(updater, details, conflicting, other =>
    rejectEditedEvent(updater, other as ChangeRequests.EditEldEvent),
  )
  // The log is read after the conflicts are settled, so that it reflects withdrawn edits. If there
  // is an obstacle, no edited event is added.
  const reason = isWanted ? findObstacle(updater.getDailyLogForDate(date), target) : REPLACED
  const eldEvent = reason ? null : getOrAddEditedEvent(updater, details, edit)
  const request = new EditEldEvent({
    ...details,
    userId: updater.userId,
    affectedDates: [date],
    payload: new EditEldEvent.Payload({
      editType: getEditType(edit),
      sourceEventSeqNo: target.sourceEventSeqNo,
      eldEvent,
    }),
  })
  if (eldEvent) saveOpened(updater, request)
  else rejectAutomatically(updater, request, reason ?? MISSING_UPDATED_ELD_EVENT, ' on opening CR')
}

/** Replaces the source event with the edited one, unless the request is no longer possible. */
export function applyEditEldEvent(
  updater: DailyLogUpdater,
  request: ChangeRequests.EditEldEvent,
): InvalidReason | undefined {
  const { editType, sourceEventSeqNo } = request.payload
  const date = request.date!
  // keepOrder needs this state from before the deletion to find the place of the source among the
  // events.
  const log = updater.getDailyLogForDate(date)
  const edited = findEditedEvent(log, request)
  if (!edited) return MISSING_UPDATED_ELD_EVENT
  const reason = findObstacle(log, getTarget(request))
  if (reason) {
    rejectEditedEvent(updater, request)
    return reason
  }
  // Without a source, nothing is deleted and no order has to be kept; the edited event just gets
  // its status.
  const source = findRepeatedEvent(log, sourceEventSeqNo)
  if (source) updater.deleteEldEvent(date, source.sequenceNo!)
  // For a deletion the edited event stays inactive, so nothing takes the place of the source.
  const status = editType === EditEldEventTypes.DELETE_EVENT ? InactiveChanged : Active
  updater.editEldEventStatus(date, edited.sequenceNo!, status)
  if (source && status === Active) keepOrder(updater, log, source, edited)
}

/**
 * Keeps the order of events with exactly the same time. They are ordered by their numbers, and the
 * last one determines the status. Events after the source are recorded again if its edited copy
 * would come after them.
 */
function keepOrder(updater: DailyLogUpdater, log: DailyLog, source: ELDEvent, edited: ELDEvent) {
  // Example: events 5, 6 and 7 share one time, and 9 is the edited copy of 5. The loop sees 9, 6,
  // 7. As 6 is below 9, `isMoved` becomes true and stays so, and both 6 and 7 are recorded again.
  // If 7 is the source, the loop sees 5, 6, 9 and repeats nothing.
  let isMoved = false
  let last = 0
  for (const event of log.activeEldEvents) {
    if (!isStatusChange(event) || !event.eventDateTime.equals(source.eventDateTime)) continue
    const sequenceNo = (event === source ? edited : event).sequenceNo!
    isMoved ||= sequenceNo < last
    last = sequenceNo
    // Read from the updater because `log` predates the changes made while applying.
    const current = updater.getDailyLogForDate(log.date).getEldEventBySequenceNo(sequenceNo)
    if (isMoved) repeatEvent(updater, log.date, current!)
  }
}

/**
 * Keeps the event in the log and marks it as rejected. Also undoes an open edit that a newer
 * request replaces; the returned reason is ignored there.
 */
export function rejectEditedEvent(
  updater: DailyLogUpdater,
  request: ChangeRequests.EditEldEvent,
): InvalidReason | undefined {
  const date = request.date!
  const edited = findEditedEvent(updater.getDailyLogForDate(date), request)
  if (!edited) return MISSING_UPDATED_ELD_EVENT
  updater.editEldEventStatus(date, edited.sequenceNo!, InactiveChangeRejected)
}
