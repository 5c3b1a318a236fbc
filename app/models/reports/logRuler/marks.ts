import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import {
  type BlockElement,
  type Canvas,
  createLine,
  type LineElement,
  type MarkColor,
  type Time,
  toMilliseconds,
} from './elements'

/** An issue to review, which is marked on the ruler. */
export interface LogIssue {
  status: string
  startTime?: Time | null
  endTime?: Time | null
  sourceEventSeqNo?: number | null
  eldEvent?: { time: Time } | null
}

const SHORTEST_BLOCK = 15 * 60_000

/** Creates a dashed line from top to bottom, or none if there is no time. */
export function createSelector(
  key: string,
  time: Time | null | undefined,
  color: MarkColor,
  { toX, getMarkColor }: Canvas,
): LineElement[] {
  if (!time) return []
  const x = toX(toMilliseconds(time))
  const line = createLine({ key, x1: x, y1: 0, x2: x, y2: 1 }, getMarkColor(color), [10, 3])
  return [{ ...line, fill: 'none' }]
}

/**
 * Creates a colored block for the time of each issue. It is wide enough to be seen, and ends at the
 * log's bounds.
 */
export function createIssueBlocks(
  issues: readonly LogIssue[],
  selectedIndex: number | null | undefined,
  { logStart, logEnd, toX, getMarkColor }: Canvas,
): BlockElement[] {
  return issues.flatMap((issue, index) => {
    if (!issue.startTime || !issue.endTime) return []
    const [start, end] = [toMilliseconds(issue.startTime), toMilliseconds(issue.endTime)]
    const margin = Math.max(0, SHORTEST_BLOCK - (end - start)) / 2
    const x1 = toX(Math.max(start - margin, logStart))
    const x2 = toX(Math.min(end + margin, logEnd))
    const { color, opacity } = getIssueLook(issue, index === selectedIndex)
    return { key: `issue${index}`, x1, y1: 0, x2, y2: 1, color: getMarkColor(color), opacity }
  })
}

/**
 * Marks the entry that each edit changes. If the log has no such entry, the time in the edit is
 * marked.
 */
export function createEditSelectors(
  entries: readonly { sequenceNo?: number | null; time: number }[],
  issues: readonly LogIssue[],
  selectedIndex: number | null | undefined,
  canvas: Canvas,
): LineElement[] {
  return issues.flatMap((issue, index) => {
    const entry = entries.find(({ sequenceNo }) => sequenceNo === issue.sourceEventSeqNo)
    const { color } = getIssueLook(issue, index === selectedIndex)
    return createSelector(`issue${index}`, (entry ?? issue.eldEvent)?.time, color, canvas)
  })
}

function getIssueLook(
  { status }: LogIssue,
  isSelected: boolean,
): { color: MarkColor; opacity: number } {
  if (isSelected) return { color: 'goldColor', opacity: 0.75 }
  if (status === LogIssueStatus.Accepted) return { color: 'greenColor', opacity: 0.5 }
  if (status === LogIssueStatus.Rejected) return { color: 'redColor', opacity: 0.5 }
  return { color: 'pureWhiteColor', opacity: 0.5 }
}
