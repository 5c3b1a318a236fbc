/*
 * Works out what is still open on a daily log by combining the log's own state with its change
 * requests. Requests are first narrowed to open ones, then grouped by type, and each group that
 * isn't empty raises an issue. The log may be the model or its converted form, so the location
 * check has a branch for each.
 */
import { ChangeRequestStatus, ChangeRequestTypes } from 'app/models/log/changeRequestConstants'
import { DutyStatusEventTypes, LogIssueTypes } from 'app/models/log/dailyLogConstants'
import { EventType } from 'app/models/log/eldEventCodes'
import { type ChangeRequest, DailyLog, type ELDEvent } from 'app/models/ModelRegistry'
import type { ConvertedDailyLog } from './convertDailyLog'
import type { DutyStatusEvent } from './dutyStatusEvents'

/**
 * The letters that replace a position: entered manually, unknown, or missing due to a malfunction.
 */
const noPosition: unknown[] = ['M', 'X', 'E']

export function eventIsMissingLocation(event: DutyStatusEvent | ELDEvent) {
  const location = 'location' in event ? event.location : event.locationDescription
  // Both parts must hold: latitude 'X' with an empty or null location is missing, but a null or
  // numeric latitude never is.
  return noPosition.includes(event.latitude) && !location
}

/** Returns what the driver still has to do about a log, and the change requests involved. */
export function calculatePendingIssues(
  log: DailyLog | ConvertedDailyLog,
  requests: readonly ChangeRequest[] = [],
  skipFleetEdits = false,
) {
  const pending = requests.filter(
    ({ status }) =>
      status === ChangeRequestStatus.PENDING || status === ChangeRequestStatus.LOCALLY_OPENED,
  )
  // A request without a type matches no group, so it raises no issue.
  const ofTypes = (...types: string[]) => pending.filter(({ type }) => types.includes(type!))
  const {
    ASSIGN_LOCAL_ELD_EVENTS,
    ASSIGN_UNIDENTIFIED_ELD_EVENTS,
    ASSIGN_ELD_EVENTS,
    EDIT_ELD_EVENT,
    EDIT_HEADER_FIELDS,
  } = ChangeRequestTypes
  const assignUDEvents = ofTypes(ASSIGN_LOCAL_ELD_EVENTS, ASSIGN_UNIDENTIFIED_ELD_EVENTS)
  const assignEldEvents = ofTypes(ASSIGN_ELD_EVENTS)
  // Skipping empties the returned lists too, not just the issue.
  const fleetManagerEdits = skipFleetEdits ? [] : ofTypes(EDIT_ELD_EVENT)
  const fleetManagerHeaderEdits = skipFleetEdits ? [] : ofTypes(EDIT_HEADER_FIELDS)

  // The order of these pairs is the order of `pendingIssues`.
  const issues = [
    [LogIssueTypes.NoSignature, !log.isSigned],
    [LogIssueTypes.EventsMissingLocation, isMissingLocations(log)],
    [LogIssueTypes.UnidentifiedRecords, assignUDEvents.length > 0],
    [LogIssueTypes.AssignEldEvents, assignEldEvents.length > 0],
    [
      LogIssueTypes.FleetManagerEdits,
      fleetManagerEdits.length + fleetManagerHeaderEdits.length > 0,
    ],
  ] as const
  return {
    pendingIssues: issues.filter(([, isPending]) => isPending).map(([issue]) => issue),
    assignUDEvents,
    assignEldEvents,
    fleetManagerEdits,
    fleetManagerHeaderEdits,
  }
}

/** Returns true if today's log needs the driver's attention. It doesn't have to be signed yet. */
export function hasOpenIssue(log: DailyLog, requests?: readonly ChangeRequest[]) {
  // With fleet edits skipped, an unsigned log whose only pending request is an EDIT_ELD_EVENT
  // yields just NoSignature, so the result is false.
  const { pendingIssues } = calculatePendingIssues(log, requests, true)
  return pendingIssues.some(issue => issue !== LogIssueTypes.NoSignature)
}

function isMissingLocations(log: DailyLog | ConvertedDailyLog) {
  // This check needs the class at runtime, so `DailyLog` can't become a type-only import.
  if (log instanceof DailyLog) {
    return log.activeEldEvents.some(
      event => event.eventType === EventType.DutyStatusChange && eventIsMissingLocation(event),
    )
  }
  // Unidentified events and use type changes don't count here, even without a location.
  return log.dutyStatusEvents.some(
    event =>
      event.eventType === DutyStatusEventTypes.DutyStatusChange &&
      !event.isUnidentified &&
      eventIsMissingLocation(event),
  )
}
