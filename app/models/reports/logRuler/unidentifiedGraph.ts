/*
 * Turns blocks of unidentified driving into step lines and adds up their driving and on-duty
 * minutes. Each block is walked event by event with a current time and status, which both drawing
 * helpers read, so the order of drawing and updating matters.
 */
import type { DutyStatus } from 'app/models/log/dailyLogConstants'
import {
  type Canvas,
  createLine,
  formatMinutes,
  type LineElement,
  rows,
  type Time,
  toMilliseconds,
} from './elements'

/** Unidentified driving that the driver is asked to accept. */
export interface UnidentifiedBlock {
  startTime: Time
  endTime: Time
  /** Sorted by time. The number 0 means driving that started before the log. */
  dutyStatusEvents: readonly { sequenceNo: number; time: Time; dutyStatus: DutyStatus }[]
}

/**
 * Draws each block, starting with its first event. Until then, the driver's own status was in
 * force.
 */
export function drawUnidentifiedGraph(
  blocks: readonly UnidentifiedBlock[],
  getDriverStatus: (time: number) => DutyStatus,
  showTotalHours: boolean,
  { logStart, logEnd, toX, getStatusColor }: Canvas,
) {
  const logEntryLines: LineElement[] = []
  const minutes = { offDuty: 0, sleeperBerth: 0, driving: 0, onDuty: 0 }

  for (const [blockIndex, block] of blocks.entries()) {
    let time = Math.max(toMilliseconds(block.startTime), logStart)
    // The unclamped start is used here, so a block from before the log gets the status that
    // applied then.
    let status = getDriverStatus(toMilliseconds(block.startTime))

    // Draws the current status from `time` and counts its minutes; an empty status leaves a gap.
    const drawStatus = (name: string | number, until: number) => {
      if (!status || until < time) return
      const { y, color, total } = rows[status]
      const key = `ub${blockIndex}_h${name}`
      const position = { key, x1: toX(time), y1: y, x2: toX(until), y2: y }
      logEntryLines.push(createLine(position, getStatusColor(color)))
      minutes[total] += (until - time) / 60_000
    }
    const drawChange = (name: number, at: number, newStatus: DutyStatus) => {
      if (!status || !newStatus) return
      const { y, color } = rows[newStatus]
      const key = `ub${blockIndex}_v${name}`
      const position = { key, x1: toX(at), y1: rows[status].y, x2: toX(at), y2: y }
      logEntryLines.push(createLine(position, getStatusColor(color)))
    }

    // Events before the log, or number 0 exactly at its start, only set the status. The first
    // event gets no horizontal line before it, as that time is the driver's own.
    for (const [index, { sequenceNo, dutyStatus, ...event }] of block.dutyStatusEvents.entries()) {
      const eventTime = toMilliseconds(event.time)
      if (eventTime > logEnd) break
      if (eventTime > logStart || (eventTime === logStart && sequenceNo !== 0)) {
        if (index > 0) drawStatus(sequenceNo, eventTime)
        drawChange(sequenceNo, eventTime, dutyStatus)
        time = eventTime
      }
      status = dutyStatus
    }
    // The last status runs to the block's end, but not past the log's.
    drawStatus('end', Math.min(toMilliseconds(block.endTime), logEnd))
  }

  // Rounding comes before adding, so the sum matches the two labels shown.
  const [driving, onDuty] = [Math.round(minutes.driving), Math.round(minutes.onDuty)]
  const totals = showTotalHours ? [driving, onDuty, driving + onDuty] : [driving, onDuty]
  return { logEntryLines, specialUses: [], rightLabels: [' ', ' ', ...totals.map(formatMinutes)] }
}
