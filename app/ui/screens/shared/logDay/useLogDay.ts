import {
  initializeDutyStatusEvents,
  setLogDate,
  setLogHeaderEdits,
  setLogIssues,
} from 'app/actions/reviewLog'
import { getLogger } from 'app/core/logging'
import { LogIssueTypes } from 'app/models/log/dailyLogConstants'
import {
  type ConvertedChangeRequest,
  type ConvertedHeaderEdit,
  calculatePendingIssues,
  convertChangeRequest,
  convertLogDay,
  type DutyStatusEvent,
  eventIsMissingLocation,
  isEldDriving,
} from 'app/models/log/dailyLogUtils'
import type { ChangeRequest } from 'app/models/ModelRegistry'
import type { IssueType } from 'app/reducers/wizard/reviewLog'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { isDutyStatusChange } from 'app/ui/log/LogTable'
import { useEffect, useMemo } from 'react'
import type { PendingIssue } from './PendingIssues'

/** Callbacks that lead from a day's log to other screens. */
export interface LogDayExits {
  onSign: (logDate: string) => unknown
  onAdd: () => unknown
  onEdit: (sequenceNo: number) => unknown
  onEditEldDriving: (sequenceNo: number) => unknown
  onReview: (logIssueType: IssueType) => unknown
}

const todayLogger = getLogger('app.ui.screens.dashboard.DailyLog')
const pastLogger = getLogger('app.ui.screens.logHistory.ReviewLog')

/**
 * Returns a day as the screens show it, with its pending issues and functions that open the screens
 * for changing it. Those screens work on the `reviewLog` state, so the functions fill it first.
 */
export function useLogDay(logDate: string, exits: LogDayExits, forToday = false) {
  const dispatch = useAppDispatch()
  const dailyLogs = useAppSelector(state => state.dailyLogs)
  const requests = useAppSelector(state => state.changeRequests.byDate[logDate])
  const isELogging = useAppSelector(state => state.user?.isELogging ?? false)
  const log = useMemo(() => convertLogDay(logDate, dailyLogs), [logDate, dailyLogs])
  const issues = useMemo(
    () => calculatePendingIssues(log, log.absent ? [] : requests, forToday),
    [log, requests, forToday],
  )

  // After midnight, today's log is a new one. While another screen covers this one, the effect
  // waits, because that screen works on the day with which it was opened.
  useEffect(() => {
    dispatch(setLogDate(logDate))
  }, [dispatch, logDate])

  const entries = log.dutyStatusEvents.filter(isDutyStatusChange)
  const withoutLocation = entries.filter(
    entry => !entry.isUnidentified && eventIsMissingLocation(entry),
  )

  const loadEvents = () => dispatch(initializeDutyStatusEvents(log.dutyStatusEvents))

  const logger = forToday ? todayLogger : pastLogger

  const edit = (entry: DutyStatusEvent, doing: string) => {
    const day = forToday ? "today's" : 'past'
    logger.debug(`${doing} ${day} log entry ${JSON.stringify(entry)}`)
    loadEvents()
    // The current status can still be changed, no matter who recorded it.
    const isCurrent =
      forToday && entry === entries.findLast(({ isUnidentified }) => !isUnidentified)
    const open =
      !isCurrent && isEldDriving(entry, isELogging) ? exits.onEditEldDriving : exits.onEdit
    return open(entry.sequenceNo!)
  }

  const insertEntry = () => {
    loadEvents()
    return exits.onAdd()
  }

  const review = (issue: IssueType, list: readonly ChangeRequest[]) => {
    const convert = (request: ChangeRequest) => convertChangeRequest(request, dailyLogs)
    if (issue === LogIssueTypes.FleetManagerEdits) {
      const headerEdits: ConvertedChangeRequest[] = issues.fleetManagerHeaderEdits.map(convert)
      dispatch(setLogHeaderEdits(headerEdits as ConvertedHeaderEdit[]))
    }
    dispatch(setLogIssues(issue, list.map(convert)))
    return exits.onReview(issue)
  }

  const openIssue = (issue: PendingIssue) => {
    logger.trace(`Pressed pending issue ${issue}`)
    switch (issue) {
      case LogIssueTypes.NoSignature:
        return exits.onSign(logDate)
      case LogIssueTypes.EventsMissingLocation:
        return withoutLocation[0] && edit(withoutLocation[0], 'Fixing the location of')
      case LogIssueTypes.UnidentifiedRecords:
        return review(issue, issues.assignUDEvents)
      case LogIssueTypes.AssignEldEvents:
        return review(issue, issues.assignEldEvents)
      case LogIssueTypes.FleetManagerEdits:
        return review(issue, issues.fleetManagerEdits)
    }
  }

  return {
    log,
    entries,
    pendingIssues: issues.pendingIssues.filter(
      issue => !(forToday && issue === LogIssueTypes.NoSignature),
    ),
    missingLocations: withoutLocation.length,
    openEntry: (entry: DutyStatusEvent) => edit(entry, 'Clicked on'),
    insertEntry,
    openIssue,
  }
}
