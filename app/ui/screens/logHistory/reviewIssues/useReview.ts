import { updateLogHeaderField, updateLogIssue } from 'app/actions/reviewLog'
import { LogIssueStatus, LogIssueTypes } from 'app/models/log/dailyLogConstants'
import {
  type ConvertedAssignment,
  type ConvertedEventEdit,
  convertLogDay,
} from 'app/models/log/dailyLogUtils'
import {
  assignAcceptedEvents,
  mergeAcceptedEventEdits,
  type Reviewed,
} from 'app/models/log/reviewPreview'
import type { IssueType, LogIssue } from 'app/reducers/wizard/reviewLog'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useMemo, useState } from 'react'

/** The items of one kind that wait for the driver, one after the other, and the days they change. */
export function useReview(type: IssueType) {
  const dispatch = useAppDispatch()
  const dailyLogs = useAppSelector(state => state.dailyLogs)
  const logDate = useAppSelector(state => state.wizard.reviewLog!.logDate)
  const issues = useAppSelector(state => state.wizard.reviewLog![type])
  const headerEdits = useAppSelector(state => state.wizard.reviewLog!.fleetManagerLogHeaderEdits)
  const [position, setPosition] = useState(0)

  const isByCarrier = type === LogIssueTypes.FleetManagerEdits
  const fields = (isByCarrier && headerEdits?.fields) || []
  const field = fields[position]
  const issue = issues[position - fields.length]
  const request = field ? headerEdits!.issues[String(field.requestId)] : issue
  const { status } = field ?? issue

  const affected = issues.flatMap(({ affectedDates }) => affectedDates)
  const dates = [...new Set([logDate, ...affected])]
    .filter(date => date === logDate || date in dailyLogs.byDate)
    .sort()
    .join(' ')
  const days = useMemo(
    () => dates.split(' ').map(date => convertLogDay(date, dailyLogs)),
    [dates, dailyLogs],
  )
  const preview = useMemo(
    () =>
      isByCarrier
        ? days.map(day => mergeAcceptedEventEdits(day, issues as Reviewed<ConvertedEventEdit>[]))
        : assignAcceptedEvents(days, issues as Reviewed<ConvertedAssignment>[]),
    [isByCarrier, days, issues],
  )

  /** The same decision once more takes it back. */
  const decide = (choice: LogIssue['status']) => {
    const isTakenBack = choice === status
    const decision = {
      status: isTakenBack ? LogIssueStatus.Unprocessed : choice,
      responseComment: isTakenBack ? '' : (request.changeRequest.responseComment ?? ''),
    }
    if (field) dispatch(updateLogHeaderField({ ...field, ...decision }))
    else dispatch(updateLogIssue(type, { id: issue.id, ...decision }))
  }

  const isLast = position === fields.length + issues.length - 1
  return {
    logDate,
    log: dailyLogs.byDate[logDate],
    /** The reviewed day as it is. */
    day: days.find(({ date }) => date === logDate)!,
    preview,
    issues,
    /** One of both. */
    field,
    issue,
    request,
    status,
    decide,
    showPrevious: position > 0 ? () => setPosition(position - 1) : undefined,
    showNext: isLast ? undefined : () => setPosition(position + 1),
  }
}
