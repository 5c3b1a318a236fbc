import { updateLogHeaderField, updateLogIssue } from 'app/actions/reviewLog'
import { LogIssueStatus, LogIssueTypes } from 'app/models/log/dailyLogConstants'
import { convertLogDay } from 'app/models/log/dailyLogUtils'
import { losesDriving, previewAccepted } from 'app/models/log/reviewPreview'
import type { IssueType, LogIssue } from 'app/reducers/wizard/reviewLog'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useMemo, useState } from 'react'

/** Steps through the driver's pending issues of one kind, and previews the days they change. */
export function useReview(type: IssueType) {
  const dispatch = useAppDispatch()
  const dailyLogs = useAppSelector(state => state.dailyLogs)
  const logDate = useAppSelector(state => state.wizard.reviewLog!.logDate)
  const issues = useAppSelector(state => state.wizard.reviewLog![type])
  const headerEdits = useAppSelector(state => state.wizard.reviewLog!.fleetManagerLogHeaderEdits)
  const [position, setPosition] = useState(0)

  const fields = (type === LogIssueTypes.FleetManagerEdits && headerEdits?.fields) || []
  const field = fields[position]
  const issue = issues[position - fields.length]
  const request = field ? headerEdits!.issues[String(field.requestId)] : issue
  const { status } = field ?? issue

  const affected = issues.flatMap(({ affectedDates }) => affectedDates)
  const dates = [logDate, ...affected.filter(date => date in dailyLogs.byDate)].sort()
  const firstDate = dates[0]
  // A change that starts on one day can affect later days, too.
  const days = useMemo(() => {
    const later = dailyLogs.all.map(({ date }) => date).filter(date => date >= firstDate)
    return [...new Set([logDate, ...later])].sort().map(date => convertLogDay(date, dailyLogs))
  }, [firstDate, logDate, dailyLogs])
  const preview = useMemo(() => previewAccepted(days, issues), [days, issues])
  const isLosingDriving = useMemo(
    () => issue !== undefined && losesDriving(days, issues, issue),
    [days, issues, issue],
  )

  /** Accepts or rejects the issue. Making the same decision again undoes it. */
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
    /** The reviewed day without the requested changes. */
    day: days.find(({ date }) => date === logDate)!,
    preview: preview.filter(({ date }) => dates.includes(date)),
    issues,
    /** The header field under review. If undefined, the review is about `issue`. */
    field,
    issue,
    request,
    status,
    /** True if accepting the issue would remove driving that the ELD recorded. */
    isLosingDriving,
    decide,
    showPrevious: position > 0 ? () => setPosition(position - 1) : undefined,
    showNext: isLast ? undefined : () => setPosition(position + 1),
  }
}
