import { type DailyLogUpdater, updateDailyLogs } from 'app/actions/dailyLog'
import { getLogger } from 'app/core/logging'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { calculateChangeRequestTimePeriodFields } from 'app/models/log/changeRequestPeriod'
import {
  type ChangeRequest,
  ChangeRequests,
  DailyLogEvents,
  type ELDEvent,
} from 'app/models/ModelRegistry'
import { findChangeRequestByRemoteId } from 'app/services/localStorage/changeRequests'
import type { AsyncAction } from 'app/types'
import { isWithinLogs } from './withinLogs'

/** The values that every request from the backend has. */
export interface Offer {
  date: string
  remoteId: string
  sourceSequenceNo: number | null
  requestedBy: Parameters<typeof ChangeRequestUser.fromBackend>[0] | null
  requestComment: string | null
  createdAt?: Temporal.Instant
}

export interface RequestDetails extends Omit<Offer, 'requestedBy' | 'createdAt'> {
  requestedBy: ChangeRequests.ChangeRequestUser
  createdAt: Temporal.Instant
  /**
   * True if the log already has what an earlier opening wrote, for example after a download to a
   * new phone.
   */
  wasOpened: boolean
}

const { ChangeRequestUser } = ChangeRequests

const logger = getLogger('app.actions.dailyLog')

/**
 * Opens a request in the driver's logs. A request that is already known keeps the driver's answer.
 */
export const openOnce = (
  offer: Offer,
  open: (updater: DailyLogUpdater, details: RequestDetails) => Promise<void> | void,
  events: readonly ELDEvent[] = [],
): AsyncAction =>
  updateDailyLogs(async updater => {
    const { date, remoteId, requestedBy, createdAt = Temporal.Now.instant() } = offer
    const known = await updater.tx.dispatch(findChangeRequestByRemoteId(updater.userId!, remoteId))
    if (known) {
      logger.debug(`change request remoteId=${remoteId} is known, status=${known.status}`)
      return
    }
    if (!isWithinLogs(updater, date, events)) {
      logger.warn(`change request remoteId=${remoteId} for ${date} is outside the logs`)
      return
    }
    const log = updater.findDailyLogForDate(date)
    const wasOpened = log?.changeRequestRemoteIds.includes(remoteId) ?? false
    updater.changeRequestId = remoteId
    const requester = ChangeRequestUser.fromBackend(requestedBy ?? {})
    await open(updater, { ...offer, requestedBy: requester, createdAt, wasOpened })
  })

/** Stores a request for the driver to answer. */
export function saveOpened(updater: DailyLogUpdater, request: ChangeRequest) {
  const { dailyLogs, state } = updater
  const log = updater.getDailyLogForDate(request.date!)
  updater.updateChangeRequest(
    request.clone({
      status: ChangeRequestStatus.LOCALLY_OPENED,
      ...calculateChangeRequestTimePeriodFields(request, log, dailyLogs, state.carrier!),
    }),
  )
}

/**
 * Returns the requester's entry among the log's users, and adds it if necessary. Each request has
 * its own entry.
 */
export function getOrAddRequester(
  updater: DailyLogUpdater,
  { date, remoteId, requestedBy }: RequestDetails,
): string {
  const known = updater
    .getDailyLogForDate(date)
    .users.find(
      user =>
        user.changeRequestRemoteId === remoteId &&
        user.remoteId === requestedBy.id &&
        user.role === requestedBy.role,
    )
  if (known) return known.instanceId!
  const instanceId = updater.getNextUserInstanceId(date)
  addRequester(updater, date, instanceId, requestedBy)
  return instanceId
}

export function addRequester(
  updater: DailyLogUpdater,
  date: string,
  instanceId: string,
  { id: remoteId, role, firstName, lastName, email }: ChangeRequests.ChangeRequestUser,
) {
  const { AddUser } = DailyLogEvents
  const user = { instanceId, role, remoteId, firstName, lastName, email }
  updater.addDailyLogEvent(new AddUser({ date, payload: new AddUser.Payload(user) }))
}
