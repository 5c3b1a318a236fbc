import { ELD_VERSION } from '../constants'
import { documents } from '../documents'
import { FILE_TIMEOUT, type HttpClient } from '../HttpClient'
import type { changeRequest, sequenceNumbers } from '../nodes'
import type { Answer } from '../selection'
import type { DailyLogOperations } from '../types'

export const dailyLogOperations = (client: HttpClient): DailyLogOperations => ({
  async getDailyLogs(accessToken, last, sinceSequenceNo) {
    const variables = { last: last ?? undefined, since_sequence_no: sinceSequenceNo ?? undefined }
    const { app_install, viewer } = await client.run(
      accessToken,
      documents.getDailyLogs,
      variables,
      // Whole logs of two weeks are more than a megabyte.
      { answerTimeout: sinceSequenceNo ? undefined : FILE_TIMEOUT },
    )
    const holder = viewer.locked_to_app_install?.install_id
    return {
      logs: viewer.daily_logs.nodes.map(({ payload }) => payload),
      isLockedToAppInstall: holder !== undefined && holder === app_install?.install_id,
    }
  },

  async updateDailyLogs(accessToken, logs, events, hosSnapshot) {
    const input = { events, logs, hos_snapshot: hosSnapshot, eld_version: ELD_VERSION }
    await client.mutate(accessToken, documents.updateDailyLogs, input)
  },

  async getPendingChangeRequests(accessToken, minDate) {
    const variables = { min_date: minDate }
    const { viewer } = await client.run(accessToken, documents.getPendingChangeRequests, variables)
    return viewer.pending_daily_log_change_requests.nodes.map(request => ({
      ...describe(request),
      requestedByUser: request.requested_by_actor,
      comment: request.request_comment,
      payload: request.payload,
    }))
  },

  async getChangeRequestInfo(accessToken, changeRequestId) {
    const variables = { cr_id: changeRequestId }
    const { node } = await client.run(accessToken, documents.getChangeRequest, variables)
    return { ...describe(node), ...describeSequence(node) }
  },

  async getCoDriverChangeRequests(accessToken, coDriverId, lockInstanceId) {
    const variables = { co_driver_id: coDriverId, lock_instance_id: lockInstanceId }
    const { viewer } = await client.run(accessToken, documents.getCoDriverChangeRequests, variables)
    return viewer.co_driver_daily_log_change_requests.nodes.map(request => ({
      ...describeCoDriverRequest(request),
      requestedByUser: request.requested_by_actor,
    }))
  },

  async assignDrivingTimeToCoDriver(accessToken, input) {
    const { co_driver_daily_log_change_request: request } = await client.mutate(
      accessToken,
      documents.assignDrivingTimeToCoDriver,
      input,
    )
    return describeCoDriverRequest(request)
  },
})

type Request = Answer<typeof changeRequest>
type Sequence = Answer<typeof sequenceNumbers>

const describe = (request: Request) => ({
  id: request.id,
  date: request.min_date,
  type: request.type,
  createdAt: request.created_at,
  status: request.status,
  sourceSequenceNo: request.source_sequence_no,
})

const describeSequence = (request: Sequence) => ({
  openedSequenceNo: request.opened_sequence_no,
  closedSequenceNo: request.closed_sequence_no,
})

const describeCoDriverRequest = (
  request: Request &
    Sequence & { payload: Record<string, unknown>; response_comment: string | null },
) => ({
  ...describe(request),
  ...describeSequence(request),
  payload: { vehicle: request.payload.vehicle, eldEvents: request.payload.eld_events },
  responseComment: request.response_comment,
})
