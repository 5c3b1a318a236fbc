import { getLogger } from 'app/core/logging'
import { toInstant } from 'app/core/time/instant'
import { formatPattern } from 'app/core/time/pattern'
import {
  type DutyStatus,
  LogIssueTypes,
  LogRenderEventTypes,
} from 'app/models/log/dailyLogConstants'
import { calculateDailyLogPeriod, convertStartTimeForDisplay } from 'app/models/log/dailyLogUtils'
import { DrivingStatus } from 'app/models/log/violationConstants'
import { drawDriverGraph, nameSpecialUses, tallyStatusDurations } from './driverGraph'
import { type Canvas, leftLabels, type RulerColors, type Time, toMilliseconds } from './elements'
import { createEditSelectors, createIssueBlocks, createSelector, type LogIssue } from './marks'
import { drawUnidentifiedGraph, type UnidentifiedBlock } from './unidentifiedGraph'

export interface LogEntry {
  /** Missing if the driver has just entered the event. */
  sequenceNo?: number | null
  time: Time
  dutyStatus: DutyStatus
  isUnidentified?: boolean | null
  /** Who recorded the entry, and with which duty status, before any edits. */
  originalEventSource?: string | null
  originalEventDutyStatus?: string | null
}

export interface LogRulerOptions {
  /** "YYYY-MM-DD" */
  date: string
  timezone: string
  /** When the carrier's days start, "HH:mm:ss". */
  startTimeOfDay: string
  /** The log's own start and end. They are only used if both are given. */
  logStartTime?: Time | null
  logEndTime?: Time | null
  /** True to start the ruler at `logStartTime` instead of one calendar day before `logEndTime`. */
  useSuppliedStart?: boolean
  logEntries: readonly LogEntry[]
  udBlocks?: readonly UnidentifiedBlock[]
  /** One of `LogRenderEventTypes`. */
  renderEventType: string
  /** The status at the start of the log, and how it was recorded before any edits. */
  initialDutyStatus: DutyStatus
  originalEventSource?: string | null
  originalEventDutyStatus?: string | null
  /** The time until which the last status continues. Only set for today's log. */
  now?: Time | null
  showTotalHours?: boolean
  /** The theme's colors. Printouts have none. */
  colors?: RulerColors
  /** A single color for all lines of the graph. */
  colorOverride?: string | null
  drivingStatus?: string | null
  initialSelector?: Time | null
  selector?: Time | null
  logIssues?: readonly LogIssue[] | null
  logIssueType?: string | null
  selectedIssueIndex?: number | null
}

const HOUR = 3_600_000
const PRINT_COLOR = '#000000'
const BLOCK_TYPES: unknown[] = [
  LogIssueTypes.UnidentifiedRecords,
  LogIssueTypes.AssignEldEvents,
  LogIssueTypes.CoDriverDrivingTime,
]

const logger = getLogger('app.models.reports.logRuler')

/** Generates the 24-hour graph of a daily log, to be drawn on top of an empty grid. */
export function generateLogRuler(options: LogRulerOptions) {
  const { logStart, logEnd, headerText, ...ruler } = calculateRuler(options)
  const { rulerStartTimeObj, rulerHours } = ruler
  const { colors, colorOverride, logIssueType, selectedIssueIndex } = options
  const rulerStart = rulerStartTimeObj.epochMilliseconds
  const canvas: Canvas = {
    logStart,
    logEnd,
    toX: time => (time - rulerStart) / (rulerHours * HOUR),
    getStatusColor: color => colorOverride ?? colors?.dutyStatusColors[color] ?? PRINT_COLOR,
    getMarkColor: color => colors?.[color] ?? PRINT_COLOR,
  }
  const entries = options.logEntries
    .map(entry => ({ ...entry, time: toMilliseconds(entry.time) }))
    .sort((a, b) => a.time - b.time || compareNumbers(a.sequenceNo, b.sequenceNo))
  const issues = options.logIssues ?? []
  const hasBlocks = BLOCK_TYPES.includes(logIssueType)
  const hasEdits = logIssueType === LogIssueTypes.FleetManagerEdits

  return {
    ...ruler,
    headerText,
    topLabels: getTopLabels(rulerStartTimeObj, ruler.rulerEndTimeObj, rulerHours + 1),
    leftLabels,
    ...(options.renderEventType === LogRenderEventTypes.Unidentified
      ? drawUnidentified(options, entries, canvas)
      : drawDriver(options, entries, canvas)),
    selectorLines: [
      ...createSelector('initialSelector', options.initialSelector, 'grayTextColor', canvas),
      ...createSelector('selector', options.selector, 'whiteColor', canvas),
    ],
    logIssueBlocks: hasBlocks ? createIssueBlocks(issues, selectedIssueIndex, canvas) : [],
    fleetManagerEditSelectors: hasEdits
      ? createEditSelectors(entries, issues, selectedIssueIndex, canvas)
      : [],
  }
}

type Entry = Omit<LogEntry, 'time'> & { time: number }

const compareNumbers = (a?: number | null, b?: number | null) => (a && b ? a - b : 0)

function drawDriver(options: LogRulerOptions, entries: readonly Entry[], canvas: Canvas) {
  const { initialDutyStatus, originalEventSource, originalEventDutyStatus } = options
  const { now, renderEventType, showTotalHours = false } = options
  const initial = { dutyStatus: initialDutyStatus, originalEventSource, originalEventDutyStatus }
  const changes = [
    { ...initial, time: canvas.logStart },
    ...entries.filter(
      entry => renderEventType === LogRenderEventTypes.All || !entry.isUnidentified,
    ),
  ]
  // Around midnight, or if the phone's storage is full, the next day's log may be created late.
  // Until then, this log must not continue past its end.
  const latest = now ? Math.min(toMilliseconds(now), canvas.logEnd) : canvas.logEnd
  // If another clock has timed the last status or the start of the day, that time can be later than
  // now.
  const end = Math.max(latest, changes.at(-1)!.time)
  return {
    logEntryLines: drawDriverGraph(
      changes,
      end,
      options.drivingStatus === DrivingStatus.Violation,
      canvas,
    ),
    specialUses: nameSpecialUses(changes, end, canvas),
    rightLabels: tallyStatusDurations(changes, canvas.logStart, end, showTotalHours),
  }
}

function drawUnidentified(options: LogRulerOptions, entries: readonly Entry[], canvas: Canvas) {
  const { udBlocks = [], initialDutyStatus, showTotalHours = false } = options
  const driverEntries = entries.filter(entry => !entry.isUnidentified)
  const shown = new Set(entries.filter(entry => entry.isUnidentified).map(e => e.sequenceNo))
  const blocks = udBlocks.filter(block => block.dutyStatusEvents.some(e => shown.has(e.sequenceNo)))
  const getDriverStatus = (time: number) =>
    driverEntries.findLast(entry => entry.time <= time)?.dutyStatus ?? initialDutyStatus
  return drawUnidentifiedGraph(blocks, getDriverStatus, showTotalHours, canvas)
}

function calculateRuler(options: LogRulerOptions) {
  const { date, timezone, startTimeOfDay, logStartTime, logEndTime, useSuppliedStart } = options
  if (!/^\d\d:\d\d:\d\d$/.test(startTimeOfDay)) {
    throw new Error(`"${startTimeOfDay}" is no time of day.`)
  }
  const period = calculateDailyLogPeriod(date, timezone, startTimeOfDay)
  let start = period.startTimeObj
  let end = period.endTimeObj
  let logStart = start.epochMilliseconds
  if (logStartTime && logEndTime) {
    logStart = toMilliseconds(logStartTime)
    end = toZonedTime(logEndTime, timezone)
    start = useSuppliedStart ? toZonedTime(logStartTime, timezone) : end.subtract({ days: 1 })
    if (logger.isEnabledFor('DEBUG')) {
      logger.debug(
        'Use supplied log start time and end time instead of calculated values, ' +
          `supplied ${logStartTime}/${logEndTime}, ` +
          `calculated ${period.startTimeObj}/${period.endTimeObj}`,
      )
    }
  }

  const rulerStartTimeObj = cutToHour(start)
  const rulerEndTimeObj = cutToHour(end).add({ hours: end.minute ? 1 : 0 })
  return {
    logStart,
    logEnd: end.epochMilliseconds,
    headerText: getHeaderText(startTimeOfDay, period.startTimeObj),
    rulerStartTimeObj,
    rulerEndTimeObj,
    rulerHours: countHours(rulerStartTimeObj, rulerEndTimeObj),
    // A day that doesn't start on the hour extends into one more hour.
    normalRulerHours: countHours(start, start.add({ days: 1 })) + (start.minute ? 1 : 0),
  }
}

function getHeaderText(startTimeOfDay: string, start: Temporal.ZonedDateTime) {
  const startTime = convertStartTimeForDisplay(startTimeOfDay)
  const actualTime = formatPattern(start, 'h:mm:ss A')
  const note = actualTime === startTime ? '' : ` (${actualTime} Effective Due to DST Clock Change)`
  return `24-Hour Period Start Time:\n${startTime}${note}`
}

function getTopLabels(start: Temporal.ZonedDateTime, end: Temporal.ZonedDateTime, count: number) {
  // Time zone calculations are slow. They are only needed for every hour if the clocks change.
  const getHour =
    start.offset === end.offset
      ? (hours: number) => (start.hour + hours) % 24
      : (hours: number) => start.add({ hours }).hour
  return Array.from({ length: count }, (_, hours) => {
    const hour = getHour(hours)
    if (hour === 0) return 'M'
    return hour === 12 ? 'N' : String(hour % 12)
  })
}

function toZonedTime(time: Time, timezone: string) {
  return toInstant(toMilliseconds(time)).toZonedDateTimeISO(timezone)
}

function cutToHour(time: Temporal.ZonedDateTime) {
  return time.round({ smallestUnit: 'hour', roundingMode: 'floor' })
}

function countHours(from: Temporal.ZonedDateTime, to: Temporal.ZonedDateTime) {
  return Math.round((to.epochMilliseconds - from.epochMilliseconds) / HOUR)
}
