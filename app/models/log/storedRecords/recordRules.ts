import { earliestRecordMs, type RawData, RawDataType } from 'app/models/vehicle/RawData'

// No law, but the way in which the modules number what they store and how often they note that they run.
const longestPauseMs = 36 * 60_000
const longestJumpMs = 31_000
const countingLevel = 27

export const hasRightTime = (record: RawData) => getTime(record) >= earliestRecordMs

/** The module repeats a record until it hears that the phone has it. */
export const isSameRecord = (a: RawData, b: RawData | null) =>
  a.seqNo === b?.seqNo && a.type === b.type && getTime(a) === getTime(b)

/** Whether records are missing between two. */
export function isGap(last: RawData, next: RawData) {
  const pause = getTime(next) - getTime(last)
  return (
    isComplete(last) && (pause >= longestPauseMs || (pause >= longestJumpMs && isJump(last, next)))
  )
}

/** Older modules don't note regularly that they run, so that nothing follows from a pause. */
export function isComplete({ firmwareVersion }: RawData) {
  const level = Number.parseInt(firmwareVersion ?? '', 10)
  return Number.isNaN(level) || level >= countingLevel
}

function isJump(last: RawData, next: RawData) {
  if (last.seqGen !== next.seqGen || next.type === RawDataType.Disconnect) return false
  return last.seqNo! > next.seqNo! || last.seqNo! + 4 < next.seqNo!
}

const getTime = ({ time }: RawData) => time?.epochMilliseconds ?? 0
