/*
 * Finds what is missing from a daily log and returns it as form and manner findings, without the
 * revision of the rules, which the caller adds. Issues with the header or signature span the day,
 * while those with an event start and end at its time. The list passed through `remember` depends
 * on the log alone, so the exception for today's log is applied afterwards.
 */
import { remember } from 'app/core/remember'
import { eventIsMissingLocation } from 'app/models/log/dailyLogUtils'
import type { DailyLog } from '../DailyLog'
import { EventCode, EventRecordStatus, EventType } from '../eldEventCodes'
import { ViolationSubtypes, ViolationTypes } from '../violationConstants'
import type { Finding } from './hosIssues'

type FormIssue = Omit<Finding, 'hosRulesRevision'>

const { Driving } = EventCode.DutyStatusChange

/** Returns what is missing from a log. Today's log doesn't have to be signed yet. */
export function findFormIssues(log: DailyLog, isToday: boolean) {
  const issues = findAllIssues(log)
  const { UnsignedLog } = ViolationSubtypes
  return isToday ? issues.filter(({ subtype }) => subtype !== UnsignedLog) : issues
}

const findAllIssues = remember((log: DailyLog): readonly FormIssue[] => {
  const { UnsignedLog, MissingTrailer, MissingShipping } = ViolationSubtypes
  const { MissingLocation, UnidentifiedDriving } = ViolationSubtypes
  const wholeDay = {
    start: log.startTime.epochMilliseconds,
    end: log.endTime.epochMilliseconds - 1000,
    eldEventSeqNo: null,
  }
  const type = ViolationTypes.FormManner
  const issues: FormIssue[] = []
  if (!log.isSigned) issues.push({ ...wholeDay, type, subtype: UnsignedLog })
  // Only empty text is an issue. Null is what `joinTrailers` returns for a truck without trailers.
  if (log.trailerInfo === '') issues.push({ ...wholeDay, type, subtype: MissingTrailer })
  if (!log.shippingInfo) issues.push({ ...wholeDay, type, subtype: MissingShipping })

  for (const event of log.eldEvents) {
    const { eventType, eventRecordStatus, eventCode, isUnidentified, sequenceNo } = event
    if (eventType !== EventType.DutyStatusChange) continue
    if (eventRecordStatus !== EventRecordStatus.Active) continue
    // An unidentified event counts only if it starts driving, and its location isn't checked.
    // Other events count if their location is missing.
    const isIssue = isUnidentified ? eventCode === Driving : eventIsMissingLocation(event)
    if (!isIssue) continue
    const time = event.eventDateTime.epochMilliseconds
    const subtype = isUnidentified ? UnidentifiedDriving : MissingLocation
    issues.push({ type, subtype, start: time, end: time, eldEventSeqNo: sequenceNo })
  }
  return issues
})
