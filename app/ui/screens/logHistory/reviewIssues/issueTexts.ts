/*
 * Supplies the wording of the review screen for each type of issue, and decides whether an issue
 * can be accepted at all. `getRequesterName` produces the name that `describe` works into its
 * sentence. An empty name is valid all the way through and simply leaves that sentence out.
 */
import { LogIssueTypes } from 'app/models/log/dailyLogConstants'
import { endsSpecialUse } from 'app/models/log/dailyLogUtils'
import type { ChangeRequest } from 'app/models/ModelRegistry'
import type { IssueType, LogIssue } from 'app/reducers/wizard/reviewLog'

interface IssueTexts {
  screenTitle: string
  title: string
  describe: (requester: string) => string
  conflict: string
}

/**
 * Being a full record over `IssueType`, this fails to compile when a type has no texts.
 */
export const issueTexts: Readonly<Record<IssueType, IssueTexts>> = {
  [LogIssueTypes.UnidentifiedRecords]: {
    screenTitle: 'UNIDENTIFIED\nDRIVING EVENTS',
    title: 'Accept or Reject This Record',
    describe: () =>
      'An ELD you have used has this unassigned driving record on it. If this driving event occured on your shift, please accept it.',
    conflict:
      'Attention: accepting this record will overwrite some events added after this change request was made.',
  },
  [LogIssueTypes.FleetManagerEdits]: {
    screenTitle: 'REVIEW CARRIER\nLOG EDIT',
    title: 'Accept or Reject This Event',
    // `say` brings its own leading space and full stop. The name "Ann Lee" adds " It was edited by
    // Ann Lee." and an empty name adds nothing, so the spacing is right in both cases.
    describe: requester =>
      `Your carrier has edited a past log.${say('It was edited by', requester)} Please accept or reject this log change.`,
    conflict: 'Attention: the daily log has been updated after this change request was made.',
  },
  [LogIssueTypes.AssignEldEvents]: {
    screenTitle: 'CO-DRIVER ASSIGNED\nDRIVING EVENTS',
    title: 'Accept or Reject These Events',
    describe: requester =>
      `Your co-driver has assigned driving time and associated events to you.${say('It was sent by', requester)} Please accept or reject this assignment.`,
    conflict:
      'Attention: accepting this driving time will overwrite some events added after this change request was made.',
  },
}

/** Returns the reason why the driver can only reject an issue, or null if there is none. */
export function findObstacle(issue: LogIssue, isLosingDriving: boolean) {
  // Comes first, so this more specific reason wins when both apply. The `in` check also limits
  // `endsSpecialUse` to issues that bring new driving events.
  if ('newDrivingEvents' in issue && endsSpecialUse(issue)) {
    return 'This driving cannot be accepted: a yard move or personal conveyance in your log ends during it. You can only reject it.'
  }
  const subject = 'editEventType' in issue ? 'edit' : 'driving'
  return isLosingDriving
    ? `This ${subject} cannot be accepted: it would change driving that your ELD recorded. You can only reject it.`
    : null
}

export function getRequesterName({ requestedBy }: ChangeRequest) {
  // Dropping empty parts before joining avoids a stray space when only one name is known, and
  // gives an empty text when neither is.
  return [requestedBy?.firstName, requestedBy?.lastName].filter(Boolean).join(' ')
}

/** Returns an empty text if the name is unknown. */
const say = (text: string, name: string) => (name ? ` ${text} ${name}.` : '')
