import { withBusyFlag } from 'app/actions/busy'
import { type DailyLogUpdater, updateDailyLogs } from 'app/actions/dailyLog'
import { addToastNotificationOfType } from 'app/actions/notifications'
import { forceSync, needsSync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { formatInstant } from 'app/core/time/instant'
import { BackendError } from 'app/models/BackendError'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import type { DailyLogLock } from 'app/models/log/DailyLogParts'
import { LockReasons } from 'app/models/log/dailyLogConstants'
import { type DrivingTimeOffer, getDrivingTimeOffer } from 'app/models/log/drivingTimeLock'
import { EditEldEventError, EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import { CoDriverDrivingTimeRequest, DailyLogEvents } from 'app/models/ModelRegistry'
import { NotificationTypes } from 'app/models/notifications'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import type { Backend } from 'app/services/backend/types'
import type { AsyncAction } from 'app/types'
import { SET_CURRENT_DRIVING_TIME_REQUEST_PRELOCK } from './reviewLog/types'

interface DrivingTime {
  /** The date of the log, and the sequence number of the driving event. */
  eldEventDate: string
  eldEventSeqNo: number
  /** The part of the driving that is offered. */
  startTime: Temporal.Instant
  endTime: Temporal.Instant
  coDriver: { remoteId: string | null }
  requestComment: string | null
}

type CoDriverRequest = Awaited<ReturnType<Backend['assignDrivingTimeToCoDriver']>>

const SENDING = 'SENDING DRIVING TIME REQUEST'

const { AddLock, ReleaseLock, UpdateLockProperties } = DailyLogEvents

const logger = getLogger('app.actions.coDriverDrivingTimeRequest')

/**
 * Offers driving from the driver's log to the co-driver. The driving can't be edited until the
 * offer is settled.
 */
export const createAssignDrivingTimeRequest = (driving: DrivingTime): AsyncAction =>
  withBusyFlag(SENDING, async ({ backend, dispatch, getState }) => {
    const { eldEventDate: date } = driving
    // Prevents the sync from releasing the lock while the backend doesn't have the request yet.
    const prelock = (lockInstanceId: string | null) =>
      dispatch({ type: SET_CURRENT_DRIVING_TIME_REQUEST_PRELOCK, lockInstanceId })
    let mayHaveArrived = false
    const send = async (request: CoDriverDrivingTimeRequest) => {
      // The backend must have the lock before it gets the request.
      await dispatch(forceSync([SyncResources.UPLOAD_DAILY_LOGS]))
      const accessToken = getAccessToken(getState())
      const input = request.toBackend()
      logger.debug(`Sending driving time request, payload: ${JSON.stringify(input)}`)
      mayHaveArrived = true
      return backend.assignDrivingTimeToCoDriver(accessToken, input)
    }
    try {
      const request = await dispatch(
        updateDailyLogs(updater => lockDriving(updater, driving, prelock)),
      )
      const lockInstanceId = request.lockInstanceId!
      const answer = await send(request).catch(async error => {
        // If the lock were released while the co-driver can still accept, the driving would count
        // for both.
        if (!mayHaveArrived || isRefusal(error)) await dispatch(releaseLock(date, lockInstanceId))
        throw error
      })
      logger.debug(`Received assignEldEventsCR from backend: ${JSON.stringify(answer)}`)
      await dispatch(noteRequest(date, lockInstanceId, answer))
      logger.debug('Done assigning driving time to co-driver')
    } finally {
      prelock(null)
    }
  })

/**
 * Asks the backend for the status of an offer. Withdraws the offer if the backend doesn't have it.
 */
export const updateCoDriverDrivingTimeRequest =
  (date: string, lockInstanceId: string): AsyncAction =>
  async ({ backend, dispatch, getState }) => {
    const { busy, dailyLogs, wizard } = getState()
    const log = dailyLogs.byDate[date]
    assert(
      log,
      `daily log on the date of the lock instance for the driving time request ${date} does not exist.`,
    )
    const lock = log.findLockByInstanceId(lockInstanceId)
    assert(lock, `Daily log on ${date} does not have a lock with instance id ${lockInstanceId}.`)
    const offer = checkOffer(lock)
    const prelockedId = wizard.reviewLog?.prelockedDrivingTimeRequestlockInstanceId
    // Leaving the screen removes the prelock, but the busy flag still shows that the request is
    // being sent.
    if (prelockedId === lockInstanceId || busy.reasons.includes(SENDING)) {
      logger.debug(
        `The lock ${lockInstanceId} on ${date} is currently in the prelock stage. Will not query for updates on the driving time request.`,
      )
      return
    }
    const { coDriverRemoteId } = offer
    const requests = await backend.getCoDriverChangeRequests(
      getAccessToken(getState()),
      coDriverRemoteId,
      lockInstanceId,
    )
    logger.debug(
      `Got ${requests.length} assign ELD events requests for lock ${lockInstanceId} and co-driver ${coDriverRemoteId}: ${JSON.stringify(requests)}`,
    )
    const [request] = requests
    if (request) {
      const { status, responseComment = null } = request
      const known = offer.changeRequest
      const isNews = known?.status !== status || known.responseComment !== responseComment
      if (isNews) await dispatch(noteRequest(offer.date, lockInstanceId, request))
      return
    }
    // If the lock has changed in the meantime, this response is out of date.
    if (!(await dispatch(releaseLock(offer.date, lockInstanceId, lock)))) return
    dispatch(needsSync([SyncResources.UPLOAD_DAILY_LOGS]))
    dispatch(
      addToastNotificationOfType(NotificationTypes.CoDriverDrivingTimeStatus, {
        coDriver: log.coDriver,
        date: offer.date,
        status: ChangeRequestStatus.INVALID,
      }),
    )
  }

/** Locks the driving, and returns the request to send. */
function lockDriving(
  updater: DailyLogUpdater,
  driving: DrivingTime,
  beforeLock: (instanceId: string) => void,
) {
  const { eldEventDate: date, eldEventSeqNo, startTime, endTime, requestComment } = driving
  const log = updater.findDailyLogForDate(date)
  assert(log, `daily log on the date of the driving time request ${date} does not exist`)
  const event = log.getEldEventBySequenceNo(eldEventSeqNo)
  assert(
    event?.isActiveForDriver,
    `Cannot find active eld event with sequence no ${eldEventSeqNo} on ${date}`,
  )
  if (log.isLockedAtTime(event.eventDateTime)) {
    // The driving has already been offered, for example by a second tap.
    throw new EditEldEventError(EditEldEventErrorTypes.EventTimeLocked)
  }
  const instanceId = updater.getNextLockInstanceId(date)
  const coDriverRemoteId = driving.coDriver.remoteId!
  const properties: DrivingTimeOffer = {
    date,
    coDriverRemoteId,
    drivingStartTime: formatInstant(startTime),
    drivingEndTime: formatInstant(endTime),
    drivingEventSequenceNo: eldEventSeqNo,
    comment: requestComment,
  }
  const payload = new AddLock.Payload({
    instanceId,
    startTime: event.eventDateTime,
    endTime,
    reason: LockReasons.CO_DRIVER_DRIVING_TIME,
    headerFields: ['co_driver'],
    properties: { ...properties },
  })
  beforeLock(instanceId)
  updater.addDailyLogEvent(new AddLock({ date, payload }))
  return new CoDriverDrivingTimeRequest({
    coDriverRemoteId,
    sourceSequenceNo: log.sourceSequenceNo,
    lockInstanceId: instanceId,
    drivingEventSequenceNo: eldEventSeqNo,
    startTime,
    endTime,
    requestComment,
  })
}

function checkOffer(lock: DailyLogLock) {
  const { instanceId, reason } = lock
  assert(
    reason === LockReasons.CO_DRIVER_DRIVING_TIME,
    `Lock ${instanceId} is of the reason ${reason}, not co-driver driving time.`,
  )
  const offer = getDrivingTimeOffer(lock)
  const { coDriverRemoteId, date } = offer
  assert(
    coDriverRemoteId,
    `Lock ${instanceId} does not contain co-driver remote id in its properties.`,
  )
  assert(date, `Lock ${instanceId} does not contain driving time request date in its properties.`)
  return { ...offer, coDriverRemoteId, date }
}

function noteRequest(date: string, instanceId: string, request: CoDriverRequest) {
  const changeRequest: DrivingTimeOffer['changeRequest'] = {
    remoteId: request.id,
    date: request.date,
    createdAt: request.createdAt,
    status: request.status,
    responseComment: request.responseComment ?? null,
    vehicle: request.payload.vehicle ?? null,
    eldEvents: request.payload.eldEvents ?? null,
  }
  const payload = new UpdateLockProperties.Payload({ instanceId, properties: { changeRequest } })
  return changeLock(date, instanceId, new UpdateLockProperties({ date, payload }))
}

/** Releases a lock, unless it has changed since `expected`. */
function releaseLock(date: string, instanceId: string, expected?: DailyLogLock) {
  const payload = new ReleaseLock.Payload({ instanceId })
  return changeLock(date, instanceId, new ReleaseLock({ date, payload }), expected)
}

/** Returns true if the lock was still active and has been changed. */
const changeLock = (
  date: string,
  instanceId: string,
  event: DailyLogEvents.ReleaseLock | DailyLogEvents.UpdateLockProperties,
  expected?: DailyLogLock,
): AsyncAction<boolean> =>
  updateDailyLogs(updater => {
    const lock = updater.findDailyLogForDate(date)?.findLockByInstanceId(instanceId)
    if (!lock?.isActive || (expected && !lock.equals(expected))) return false
    updater.addDailyLogEvent(event)
    return true
  })

/**
 * Returns true if the backend certainly doesn't have the request. After a lost response or an
 * internal error, it may have it.
 */
function isRefusal(error: unknown) {
  const { ConnectionFailed, InternalError } = BackendError
  return (
    error instanceof BackendError && error.code !== ConnectionFailed && error.code !== InternalError
  )
}
