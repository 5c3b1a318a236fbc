import { minMovingSpeed } from 'app/models/vehicle/motion'
import { earliestRecordMs, type RawData, RawDataType } from 'app/models/vehicle/RawData'

// These limits don't come from the law. They follow from how modules number their records, and how
// often they record that they are running.
const longestPauseMs = 36 * 60_000
const longestJumpMs = 31_000
const countingLevel = 27

export const hasRightTime = (record: RawData) => getTime(record) >= earliestRecordMs

/**
 * Returns true if the records are the same one. The module repeats a record until the phone
 * acknowledges it.
 */
export const isSameRecord = (a: RawData, b: RawData | null) =>
  a.seqNo === b?.seqNo && a.type === b.type && getTime(a) === getTime(b)

/** Returns true if there are records missing between the two. */
export function isGap(last: RawData, next: RawData) {
  const pause = getTime(next) - getTime(last)
  return (
    isComplete(last) && (pause >= longestPauseMs || (pause >= longestJumpMs && isJump(last, next)))
  )
}

/**
 * Returns false for older modules. They don't regularly record that they are running, so a pause
 * doesn't mean that records are missing.
 */
export function isComplete({ firmwareVersion }: RawData) {
  const level = Number.parseInt(firmwareVersion ?? '', 10)
  return Number.isNaN(level) || level >= countingLevel
}

/** Returns true if the module lost a phone while the truck was moving. */
export const isLostOnDrive = ({ type, speed }: RawData) =>
  type === RawDataType.Disconnect && (speed ?? 0) > minMovingSpeed

function isJump(last: RawData, next: RawData) {
  // Between its connection and its loss, a phone received the missing records. If the truck is
  // moving, it is probably still on the drive that the last record belongs to.
  const isOnDrive = last.type === RawDataType.Connect && isLostOnDrive(next)
  if (last.seqGen !== next.seqGen || isOnDrive) return false
  return last.seqNo! > next.seqNo! || last.seqNo! + 4 < next.seqNo!
}

const getTime = ({ time }: RawData) => time?.epochMilliseconds ?? 0
