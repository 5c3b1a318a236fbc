/*
 * Turns the data behind the graph into one line of text. The day and its row totals come first,
 * then each marked issue, then the picked time, separated by semicolons. Times are converted to
 * the log's time zone.
 */
import { toInstant } from 'app/core/time/instant'
import { formatPattern } from 'app/core/time/pattern'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import { type LogIssue, type Time, toMilliseconds } from 'app/models/reports/logRuler'

interface Picture {
  date: string
  timezone: string
  /** The total time of each row. Blank if there is none. */
  totals: readonly string[]
  /**
   * `selectedIssue` has to be the same object as an entry of this list, because it is found by
   * identity. An equal copy isn't announced as selected.
   */
  issues: readonly LogIssue[]
  selectedIssue?: LogIssue
  /** The time that the driver has picked for an event. */
  selectorTime?: Time | null
}

/**
 * Matched to `totals` by index, so the order has to be that of the graph's rows.
 */
const rowNames = ['off duty', 'sleeper berth', 'driving', 'on duty', 'total']

/** Returns a description of the graph for screen readers. */
export function describeRuler(picture: Picture) {
  const { date, timezone, totals, issues, selectedIssue, selectorTime } = picture
  const day = formatPattern(Temporal.PlainDate.from(date).toPlainDateTime(), 'dddd, MMMM D, YYYY')
  // Blank totals are dropped here and not beforehand, so that the index still fits `rowNames`.
  const rows = totals.flatMap((total, index) => (total.trim() ? `${rowNames[index]} ${total}` : []))
  const marks = issues.map(issue => {
    const status = issue.status === LogIssueStatus.Unprocessed ? '' : ` ${issue.status}`
    const isSelected = issue === selectedIssue ? ', selected' : ''
    return `marked ${describeTimes(issue, timezone)}${status}${isSelected}`
  })
  const picked = selectorTime ? [`picked ${formatTime(selectorTime, timezone)}`] : []
  return [`Graph of ${day}: ${rows.join(', ')}`, ...marks, ...picked].join('; ')
}

/**
 * Without an end, only one time is returned.
 */
function describeTimes({ startTime, endTime, eldEvent }: LogIssue, timezone: string) {
  return [startTime ?? eldEvent?.time, endTime]
    .filter(time => time != null)
    .map(time => formatTime(time, timezone))
    .join(' to ')
}

const formatTime = (time: Time, timezone: string) =>
  formatPattern(toInstant(toMilliseconds(time)).toZonedDateTimeISO(timezone), 'h:mm a')
