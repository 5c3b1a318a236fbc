/*
 * Marks the log at the index, and the later logs that the change request has touched, with the
 * event that closes the request.
 */
import { assert } from 'app/core/assert'
import type { CloseChangeRequest } from '../DailyLogEvents'
import { changeLog, type DailyLogs } from './changes'

export function closeChangeRequest(
  logs: DailyLogs,
  event: CloseChangeRequest,
  index: number,
): DailyLogs {
  const { changeRequestId } = event
  assert(changeRequestId, 'cannot close unknown change request')
  return logs.map((log, i) => {
    // Earlier logs stay as they are, even if they list the request.
    const isAffected = i > index && log.changeRequestRemoteIds.includes(changeRequestId)
    return i === index || isAffected ? changeLog(log, event) : log
  })
}
