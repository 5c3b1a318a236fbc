import type { ConvertedDailyLog } from 'app/models/log/dailyLogUtils'
import { LogDate } from 'app/models/log/LogDate'
import type { IssueType, LogIssue } from 'app/reducers/wizard/reviewLog'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { LogRuler, type LogRulerProps } from 'app/ui/log/LogRuler'
import { scaleFactor } from 'app/ui/theme'
import { memo, useEffect, useRef } from 'react'
import { ScrollView } from 'react-native'
import { shallowEqual } from 'react-redux'

interface RulerStripProps {
  days: readonly ConvertedDailyLog[]
  /** The day under review. */
  logDate: string
  forToday: boolean
  issues: readonly LogIssue[]
  issueType: IssueType
  selected: LogIssue
}

/** Shows the days next to each other, scrolled to the selected issue. */
export function RulerStrip({
  days,
  logDate,
  forToday,
  issues,
  issueType,
  selected,
}: RulerStripProps) {
  const strip = useRef<ScrollView>(null)
  const isDrawn = useRef(false)
  const mainView = useMainViewDimensions()
  const width = days.length > 1 ? getDayWidth(mainView.width, days.length) : mainView.width

  const affected = days.filter(({ date }) => selected.affectedDates.includes(date))
  const first = Math.max(0, days.indexOf(affected[0]))
  const offset = width * (affected.length > 1 ? first + 0.5 : first)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the driver may have scrolled away from the next issue
  useEffect(() => {
    strip.current?.scrollTo({ x: offset, animated: isDrawn.current })
    isDrawn.current = true
  }, [offset, selected.id])

  const rulers = days.map(day => {
    const { date } = day
    const marked = issues.filter(({ affectedDates }) => affectedDates.includes(date))
    return (
      <DayRuler
        key={date}
        log={day}
        logIssueType={issueType}
        logIssues={marked}
        issueIndex={marked.indexOf(selected)}
        forToday={forToday && date === logDate}
        headerText={nameDay(date, logDate)}
        scrollable={false}
        width={width}
      />
    )
  })
  if (days.length === 1) return rulers
  return (
    // `tabIndex` lets the driver scroll with the arrow keys.
    <ScrollView ref={strip} horizontal tabIndex={0} style={{ flexGrow: 0 }}>
      {rulers}
    </ScrollView>
  )
}

/** Skips re-rendering the days that a decision doesn't change. */
const DayRuler = memo(
  LogRuler,
  ({ logIssues: before, ...props }: LogRulerProps, { logIssues: after, ...newProps }) =>
    shallowEqual(before, after) && shallowEqual(props, newProps),
)

/** Returns a day's width. An edge of the next day stays visible, unless all days fit. */
function getDayWidth(viewWidth: number, count: number) {
  const width = Math.min(0.95 * viewWidth, 425 * scaleFactor)
  const share = viewWidth / count
  return share > 0.95 * width ? Math.min(width, share) : width
}

function nameDay(date: string, logDate: string) {
  if (date === logDate) return undefined
  if (date === LogDate.offset(logDate, 1)) return '\nNext Day'
  return date === LogDate.offset(logDate, -1) ? '\nPrevious Day' : `\n${date}`
}
