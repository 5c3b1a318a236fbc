/*
 * Turns the decisions made in the log review into answers to the office's change requests. All
 * decisions are gathered first, so a half-decided header request stops everything before any
 * answer is sent. Those whose requests are still open are then processed, and finally the driver
 * gets an error if an accepted change had no valid request left. Calling it again after a failure
 * is fine, because answered requests are skipped.
 */
import { type Decision, processChangeRequests } from 'app/actions/changeRequests'
import { assert } from 'app/core/assert'
import { ChangeRequestError, ChangeRequestInvalidReasons } from 'app/models/log/ChangeRequestError'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { LogIssueStatus, LogIssueTypes } from 'app/models/log/dailyLogConstants'
import type { IssueType, LogIssue, ReviewLogState } from 'app/reducers/wizard/reviewLog'
import type { AsyncAction } from 'app/types'

const { ACCEPTED, PARTIALLY_ACCEPTED, REJECTED, INVALID, LOCALLY_OPENED } = ChangeRequestStatus

/** Carries out the driver's decisions. Undecided issues wait for another review. */
export const answerIssues =
  (logIssueType: IssueType): AsyncAction =>
  async ({ dispatch, getState }) => {
    const reviewLog = getState().wizard.reviewLog!
    const decisions = [
      ...(logIssueType === LogIssueTypes.FleetManagerEdits ? decideHeaderEdits(reviewLog) : []),
      ...reviewLog[logIssueType].flatMap(decideIssue),
    ]
    // Taken before processing, so requests answered in this run still count as open in the check
    // for lost ones.
    const requests = getState().changeRequests.all
    const find = ({ request }: Decision) => requests.find(({ id }) => id === request.id)
    // If an earlier try failed halfway, some requests have already been answered.
    const isOpen = (decision: Decision) => find(decision)?.status === LOCALLY_OPENED
    await dispatch(processChangeRequests(decisions.filter(isOpen)))
    // Requests may have been withdrawn or replaced while the driver was reviewing them.
    const isLost = (decision: Decision) =>
      decision.status !== REJECTED && (find(decision)?.status ?? INVALID) === INVALID
    // A rejection is never lost, since a request that is gone needs no refusal.
    const lost = decisions.find(isLost)
    if (!lost) return
    // Stays undefined if the request has disappeared altogether.
    const message = find(lost)?.responseComment
    throw new ChangeRequestError(ChangeRequestInvalidReasons.INACTIVE, { message })
  }

function decideIssue({ status, changeRequest, responseComment }: LogIssue): Decision[] {
  if (status === LogIssueStatus.Unprocessed) return []
  const answer = status === LogIssueStatus.Accepted ? ACCEPTED : REJECTED
  return [{ request: changeRequest, status: answer, comment: responseComment }]
}

/** Combines the driver's decisions about single fields into one answer for each request. */
function decideHeaderEdits({ fleetManagerLogHeaderEdits: edits }: ReviewLogState): Decision[] {
  // Objects list numeric keys in ascending order.
  return Object.values(edits?.issues ?? {}).flatMap(({ id, changeRequest, responseComment }) => {
    // The fields of all header requests are in one list, so each request picks out its own.
    const fields = edits!.fields.filter(({ requestId }) => requestId === id)
    const count = (status: string) => fields.filter(field => field.status === status).length
    const undecided = count(LogIssueStatus.Unprocessed)
    // Also skips a request without fields, as 0 equals 0.
    if (undecided === fields.length) return []
    assert(
      undecided === 0,
      `Not all header field edits in change request ${id} have been processed. Please accept or reject all header field edits in the request.`,
    )
    const accepted = count(LogIssueStatus.Accepted)
    const partly = accepted > 0 ? PARTIALLY_ACCEPTED : REJECTED
    // With two fields, two accepted give ACCEPTED, one gives PARTIALLY_ACCEPTED and none gives
    // REJECTED.
    const status = accepted === fields.length ? ACCEPTED : partly
    return [{ request: changeRequest, status, fields, comment: responseComment }]
  })
}
