import type { DailyLog, DailyLogEvent } from 'app/models/ModelRegistry'
import { recordEquals } from 'app/models/recordEquals'
import type { ReceivedDay } from './receivedDays'

export interface DownloadEvidence {
  /** The days that came, and those that are incomplete here. */
  days: readonly ReceivedDay[]
  incompleteDates: readonly string[]
  /** The last event that the back-end was known to have; null if that got lost. */
  sentNo: number | null
  /** What was recorded here and has not gone up since, oldest first, and the last number given here. */
  unsent: readonly Pick<DailyLogEvent, 'sequenceNo' | 'createdAt'>[]
  lastNo: number
  /** Whether the driver has just logged in, or the logs are still awaited since. */
  isLogin: boolean
}

/**
 * What the back-end's logs mean for those here:
 * - "ours": this phone has sent them itself, and only missed the answer.
 * - "lay on top": another phone has gone on with the logs. What this one has recorded goes on top of them.
 * - "elsewhere": another phone has written the logs of the driver who is logged in here.
 */
export type DownloadMeaning = 'ours' | 'lay on top' | 'elsewhere'

export function judgeDownload(evidence: DownloadEvidence): DownloadMeaning {
  const { days, incompleteDates, isLogin } = evidence
  if (isLogin) {
    return days.every(({ log }) => log && isOurs(log, evidence)) ? 'ours' : 'lay on top'
  }
  // Whoever has written an incomplete log, what was recorded here goes on top of it.
  const known = days.filter(({ date }) => !incompleteDates.includes(date))
  return known.every(({ log }) => !log || isOurs(log, evidence)) ? 'ours' : 'elsewhere'
}

function isOurs(log: DailyLog, { sentNo, unsent, lastNo, isLogin }: DownloadEvidence) {
  const { sourceSequenceNo: no, updatedAt } = log
  if (no <= (sentNo ?? 0)) return true
  // A log keeps the time of the last event that changed it; another phone's would differ.
  const event = unsent.find(({ sequenceNo }) => sequenceNo === no)
  if (event?.createdAt && updatedAt) return recordEquals(event.createdAt, updatedAt)
  // Another phone may have used a number that was left free here. To lay events on own logs does no harm.
  if (isLogin) return false
  // This phone has given the number, but one of the two can't be read any more.
  const firstNo = unsent.find(({ sequenceNo }) => sequenceNo! > (sentNo ?? 0))?.sequenceNo
  return no <= lastNo && (sentNo === null || no >= (firstNo ?? lastNo + 1))
}
