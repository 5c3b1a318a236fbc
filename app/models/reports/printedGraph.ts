/*
 * Draws the duty status graph of a printed day as SVG text. The report's events are converted
 * first, then generateLogRuler calculates lines, labels and totals, and the rest scales these to
 * the printed size and writes them as elements. Coordinates start at the upper left corner of the
 * grid, as the outer group is moved by the left and top margins.
 */
import { LogRenderEventTypes } from 'app/models/log/dailyLogConstants'
import { convertDailyLogReportEvents } from 'app/models/log/dailyLogUtils'
import type { DailyReport } from './DailyReport'
import { drawGrid, generateLogRuler, scaleElements } from './logRuler'

// In points. The graph is 9 by 1.5 inches, between the names of the rows and their total hours.
const width = 648
const height = 108
const left = 36
const right = 72
const top = 14

interface GraphOptions {
  /** The current time if the report is about today, otherwise null. */
  now: Temporal.Instant | null
  /**
   * Selects whether the lines show unidentified driving or the driver's own statuses.
   */
  isUnidentified: boolean
}

/** Returns the 24-hour graph in black on white, as the text of an SVG image. */
export function drawPrintedGraph(report: DailyReport, { now, isUnidentified }: GraphOptions) {
  const day = convertDailyLogReportEvents(report)
  // The hours depend on the carrier's time zone. UTC is only used if the report has none.
  const ruler = generateLogRuler({
    date: report.date,
    timezone: report.header.carrierTimezone ?? 'UTC',
    startTimeOfDay: day.startTime,
    logStartTime: day.logStartTime,
    logEndTime: day.logEndTime,
    logEntries: day.dutyStatusEvents,
    udBlocks: day.unidentifiedBlocks,
    renderEventType: isUnidentified ? LogRenderEventTypes.Unidentified : LogRenderEventTypes.Driver,
    initialDutyStatus: day.initialDutyStatus,
    now,
    showTotalHours: true,
  })
  const { rulerHours, topLabels, leftLabels, rightLabels } = ruler
  const grid = drawGrid({ hours: rulerHours, width, height, line: 0.75 })
  // A row is 27 points high. The 3 points move the baseline down, so the text looks centered: row
  // 0 has its baseline at 16.5 and row 3 at 97.5.
  const rowCenter = (row: number) => (height / 4) * (row + 0.5) + 3
  const lines = scaleElements(ruler.logEntryLines, width, height).map(
    ({ x1, y1, x2, y2, dashPattern }) => {
      // Dashes are doubled for the printed size, so [2, 3] becomes "4,6". For a solid line, this
      // is false, and the line gets square ends instead, which close the corners where two lines
      // meet.
      const dashes = dashPattern.length > 0 && `stroke-dasharray="${dashPattern.map(n => n * 2)}"`
      return `<path d="M${x1} ${y1}L${x2} ${y2}" ${dashes || 'stroke-linecap="square"'}/>`
    },
  )
  // Names in the upper half stand above their line and those in the lower half below it.
  const names = scaleElements(ruler.specialUses, width, height).map(({ x1, y1, text }) =>
    write(x1 + 2, y1 < height / 2 ? y1 - 3 : y1 + 9, text),
  )
  // Later elements cover earlier ones, so the grid comes first, then the status lines and the
  // texts. The image is 756 points wide and 149 high, including 27 points below the grid.
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${left + width + right}" height="${top + height * 1.25}" viewBox="0 0 ${left + width + right} ${top + height * 1.25}">`,
    `<g transform="translate(${left} ${top})" font-family="OpenSans, sans-serif" font-size="8" font-weight="bold">`,
    `<path d="${grid.ticks}" fill="#999999"/><path d="${grid.lines}" fill="#666666"/>`,
    `<g fill="none" stroke="#000000" stroke-width="2">${lines.join('')}</g>`,
    ...topLabels.map((label, hour) => write((hour * width) / rulerHours, -4, label, 'middle')),
    ...leftLabels.map((label, row) => write(-5, rowCenter(row), label, 'end')),
    ...rightLabels.map((label, row) => write(width + 5, rowCenter(row), label.trim())),
    ...names,
    '</g></svg>',
  ].join('')
}

const write = (x: number, y: number, text: string, anchor = 'start') =>
  `<text x="${x}" y="${y}" text-anchor="${anchor}">${text}</text>`
