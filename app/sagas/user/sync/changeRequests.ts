/*
 * Brings the change requests stored on the phone in line with the backend's list of pending ones.
 * downloadChangeRequests first follows up open driving time offers, then compares both lists:
 * stored requests that the backend doesn't list go to settleMissing, and listed ones go to takeUp,
 * which opens a new request or repeats an answer that the backend seems to have missed. Each
 * request is handled in an attempt of its own. Answers aren't sent from here: they are written as
 * events into the daily logs through updateDailyLogs and leave the phone with the upload of those
 * logs.
 */
import * as requests from 'app/actions/changeRequests'
import { deleteChangeRequest } from 'app/actions/changeRequests/storedRequests'
import { updateCoDriverDrivingTimeRequest } from 'app/actions/coDriverDrivingTimeRequest'
import { updateDailyLogs } from 'app/actions/dailyLog'
import { retrySync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { call, getServices, put, putResolve } from 'app/core/tasks'
import { parseInstant } from 'app/core/time/instant'
import { isAwaited } from 'app/models/log/awaitedDays'
import { ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import {
  ChangeRequestTypes,
  MaxDaysToSyncChangeRequests,
} from 'app/models/log/changeRequestConstants'
import { EventTypes, LockReasons } from 'app/models/log/dailyLogConstants'
import { getDrivingTimeOffer } from 'app/models/log/drivingTimeLock'
import { LogDate } from 'app/models/log/LogDate'
import { type ChangeRequest, ChangeRequests, DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { Model } from 'app/models/RecordBase'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import type { PendingChangeRequest } from 'app/services/backend/operations/changeRequest'
import {
  findChangeRequestByRemoteId,
  getPendingChangeRequests,
} from 'app/services/localStorage/changeRequests'
import { getUnsentDailyLogEvents } from 'app/services/localStorage/dailyLogs'
import type { AsyncAction } from 'app/types'
import { attempt } from './attempt'

const { DOWNLOAD_CHANGE_REQUESTS } = SyncResources

const logger = getLogger('app.sagas.user.sync.resources')

/** Updates the requests that wait for the driver's answer to match the backend's. */
export function* downloadChangeRequests() {
  const { backend, db, getState } = yield* getServices()
  const { carrier, user } = getState()
  // The carrier is needed as well as the user, because it determines which date is today.
  if (!carrier || !user) return
  const today = LogDate.today(carrier)
  const minDate = LogDate.offset(today, -MaxDaysToSyncChangeRequests)
  yield* followDrivingTimeOffers(minDate, today)

  const remote = yield* call(() =>
    backend.getPendingChangeRequests(getAccessToken(getState()), minDate),
  )
  logger.debug(`Pending change requests from server: ${remote.length} -- ${JSON.stringify(remote)}`)

  const pending = yield* call(() => db.dispatch(getPendingChangeRequests(user.id!)))
  // The backend was asked only for requests from minDate on. An older one is missing from its list
  // for that reason alone, so it must not be treated as settled.
  const local = pending.filter(({ date }) => date! >= minDate)
  logger.debug(
    `Pending non-local change requests saved in local DB: ${local.length} -- ${JSON.stringify(local)}`,
  )
  // With a and b stored here and b and c listed by the backend, a is settled, while b and c are
  // taken up below.
  const missing = local.filter(({ remoteId }) => !remote.some(({ id }) => id === remoteId))
  logger.debug(
    `There are ${missing.length} pending requests in local DB missing from the server pending request list.`,
  )
  for (const request of missing) {
    // The backend may not know the request, for example if the developer tools created it.
    yield* attempt(DOWNLOAD_CHANGE_REQUESTS, `settle change request=${request.remoteId}`, () =>
      settleMissing(request, minDate),
    )
  }

  // toSorted returns a copy, so `remote` keeps the backend's order.
  const newestFirst = remote.toSorted((a, b) => getCreationMs(b) - getCreationMs(a))
  for (const request of newestFirst) {
    yield* attempt(DOWNLOAD_CHANGE_REQUESTS, `take up change request=${request.id}`, () =>
      takeUp(request),
    )
  }
  // These ids come from the backend's whole list, not just from the requests that could be taken
  // up. A question with an unreadable payload is therefore passed on as well.
  const aboutDriving = remote.filter(
    ({ type }) => type === ChangeRequestTypes.ASSIGN_UNIDENTIFIED_ELD_EVENTS,
  )
  yield* putResolve(requests.proposeFoundElsewhere(aboutDriving.map(({ id }) => id)))
}

/** Checks what became of driving time that was offered to a co-driver if the response was lost. */
function* followDrivingTimeOffers(minDate: string, today: string) {
  const { getState } = yield* getServices()
  const logs = getState().dailyLogs.all.filter(({ date }) => date >= minDate && date <= today)
  // An offer of driving past midnight is in the logs of both days.
  const asked = new Set<string | null>()
  for (const log of logs) {
    for (const lock of log.locks) {
      const { instanceId, isActive, reason } = lock
      const { changeRequest, date } = getDrivingTimeOffer(lock)
      // An offer is open as long as its lock is active and no change request has come out of it.
      const isOpen = isActive && reason === LockReasons.CO_DRIVER_DRIVING_TIME && !changeRequest
      if (!isOpen || asked.has(instanceId)) continue
      // Noted before the query, so that a failed query isn't repeated for the second day of the
      // same offer.
      asked.add(instanceId)
      logger.debug(
        `Querying backend to update the driving time request lock ${instanceId} on ${log.date}.`,
      )
      // The offer's own date takes precedence, because the lock may have been found in the log of
      // the other day.
      yield* attempt(
        DOWNLOAD_CHANGE_REQUESTS,
        `update the driving time request lock ${instanceId}`,
        () => putResolve(updateCoDriverDrivingTimeRequest(date ?? log.date, instanceId!)),
      )
    }
  }
}

/**
 * Settles a request that the driver can still answer here, but that the backend no longer lists.
 */
function* settleMissing(request: ChangeRequest, minDate: string) {
  const { backend, getState } = yield* getServices()
  const info = yield* call(() =>
    backend.getChangeRequestInfo(getAccessToken(getState()), request.remoteId!),
  )
  logger.debug(`Change request info from server: ${JSON.stringify(info)}`)
  // A closing event exists on the backend, so the request was answered elsewhere and there is
  // nothing left to report.
  if (info.closedSequenceNo !== null) {
    logger.debug('Change request is closed on server, delete it locally.')
    yield* putResolve(deleteChangeRequest(request))
  } else if (info.date >= minDate) {
    // The request lies in the period that was asked for and isn't closed, yet it wasn't listed, so
    // it must be inactive. The date is the backend's, which can differ from the stored one: with a
    // minDate of 2026-03-01 and a date of 2026-02-27, its absence proves nothing and the request
    // stays as it is.
    logger.debug(
      'Change request is inactive on server, set it to invalid locally and create a close CR event.',
    )
    yield* putResolve(rejectInactive(request.remoteId!))
  } else {
    logger.debug(
      'Change request is pending on server but not in the pending request list from server. No action will be taken for now.',
    )
  }
}

const rejectInactive = (remoteId: string): AsyncAction =>
  updateDailyLogs(async updater => {
    // Reads the request again inside the update, because the copy from the start of the run may be
    // outdated.
    const find = findChangeRequestByRemoteId(updater.userId!, remoteId)
    const request = await updater.tx.dispatch(find)
    // The driver may have answered in the meantime.
    if (!request || request.isClosed) return
    requests.rejectAutomatically(updater, request, ChangeRequestInvalidReasons.INACTIVE)
  })

/** Opens a request from the backend, or repeats the driver's answer to it. */
function* takeUp(offer: PendingChangeRequest) {
  const { db, getState } = yield* getServices()
  const find = findChangeRequestByRemoteId(getState().user!.id!, offer.id)
  const request = yield* call(() => db.dispatch(find))
  if (!request && isAwaited(getState().dailyLogs.awaitedDays, offer.date)) {
    // Wait for the log. Until then, the event that the request refers to may be missing here, or
    // another event may have its number.
    yield* put(retrySync([DOWNLOAD_CHANGE_REQUESTS], 'failed'))
    // Nothing has been stored, so the next run finds the request unknown again and gives it
    // another chance.
    return
  }
  // There is nothing to do for a request that is still open here or whose type has no opener. The
  // openers read the payload before they return an action, so an unusable payload throws here,
  // before anything is stored.
  const action = request
    ? request.isClosed && repeatAnswer(request)
    : openers[offer.type]?.(offer, parseInstant(toUtc(offer.createdAt)))
  if (action) yield* putResolve(action)
}

/**
 * Handles a request that is closed here but still pending on the backend.
 */
const repeatAnswer = (request: ChangeRequest): AsyncAction =>
  updateDailyLogs(async updater => {
    const { remoteId, responseComment, status } = request
    const events = await updater.tx.dispatch(getUnsentDailyLogEvents(updater.userId!))
    // The backend can't know an answer that hasn't been uploaded yet.
    const isWaiting = events.some(
      ({ changeRequestId, type }) =>
        changeRequestId === remoteId && type === EventTypes.CLOSE_CHANGE_REQUEST,
    )
    // Without this, each run before the next successful upload would add another closing event to
    // the log.
    if (isWaiting) return
    logger.debug(
      `Pending change request ${remoteId} is already closed locally. Create the close change request event.`,
    )
    // Repeats the stored status and comment unchanged, so the backend gets the answer that the
    // driver gave.
    requests.closeChangeRequest(updater, request, status, responseComment)
  })

type Open = (offer: PendingChangeRequest, createdAt: Temporal.Instant) => AsyncAction

/**
 * The functions that open a request, by its type. The backend also has types that aren't meant for
 * the driver.
 */
const openers: Record<string, Open | undefined> = {
  [ChangeRequestTypes.EDIT_HEADER_FIELD]: (offer, createdAt) => {
    const payload = offer.payload as Parameters<
      typeof DailyLog.headerFieldFromBackendChangeRequest
    >[0]
    const field = DailyLog.headerFieldFromBackendChangeRequest(payload)
    return requests.maybeCreateEditHeaderFieldsChangeRequest(...describe(offer), [field], createdAt)
  },
  [ChangeRequestTypes.EDIT_ELD_EVENT]: (offer, createdAt) => {
    const edit = readEdit(offer)
    return requests.maybeCreateEditEldEventChangeRequest(...describe(offer), edit, createdAt)
  },
  [ChangeRequestTypes.ASSIGN_ELD_EVENTS]: (offer, createdAt) =>
    requests.maybeCreateAssignEldEventsChangeRequest(
      ...describe(offer),
      ...readDriving(offer),
      createdAt,
    ),
  [ChangeRequestTypes.CHANGE_REQUEST_CLOSED]: (offer, createdAt) => {
    const payload = offer.payload as Parameters<
      typeof requests.maybeCreateRequestClosedChangeRequest
    >[5]
    return requests.maybeCreateRequestClosedChangeRequest(...describe(offer), payload, createdAt)
  },
  // Unlike the others, this one passes on neither the requesting user nor the comment, so it can't
  // use `describe`.
  [ChangeRequestTypes.ASSIGN_UNIDENTIFIED_ELD_EVENTS]: (offer, createdAt) => {
    const { date, id, sourceSequenceNo } = offer
    const driving = readDriving(offer)
    return requests.maybeCreateUnidentifiedChangeRequest(
      date,
      id,
      sourceSequenceNo,
      ...driving,
      createdAt,
    )
  },
}

/**
 * The order must match the first five parameters of the functions that receive it. `as const`
 * makes it a tuple, which lets the compiler check the spread.
 */
const describe = ({ date, id, sourceSequenceNo, requestedByUser, comment }: PendingChangeRequest) =>
  [date, id, sourceSequenceNo, requestedByUser, comment] as const

function readEdit({ payload }: PendingChangeRequest) {
  const edit = (payload as Record<string, object>).eld_event
  // Fields that are null stay unchanged.
  const values = Object.entries(edit).filter(([, value]) => value !== null)
  // Deserializing serves only as a check here. One unusable field, such as an object in place of
  // the annotation's text, rejects the whole edit.
  const { damaged } = Model.deserializePart(Object.fromEntries(values), ELDEvent)
  assert(damaged.length === 0, `the edit of an event makes no sense, unusable fields=${damaged}`)
  // Returns the edit as the backend sent it, including the null fields that the check left out.
  return edit
}

function readDriving({ payload }: PendingChangeRequest) {
  // If eld_events is null or missing, the map below throws and the request isn't opened.
  const { eld_events, vehicle } = payload as { eld_events: object[]; vehicle: object }
  return [
    ChangeRequests.AssignEldEventsVehicle.fromBackend(vehicle),
    eld_events.map(event => Model.deserialize(event, ELDEvent)),
  ] as const
}

/** Adds the time zone, because some of these times come without one. */
const toUtc = (time: string) => (/(z|[+-]\d\d:?\d\d)$/i.test(time) ? time : `${time}Z`)

/**
 * An unreadable time counts as 0 and thus as the oldest. NaN would make the comparison, and with
 * it the order, unreliable.
 */
const getCreationMs = ({ createdAt }: PendingChangeRequest) => Date.parse(toUtc(createdAt)) || 0
