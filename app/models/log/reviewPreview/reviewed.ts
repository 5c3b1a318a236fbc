import { isBefore } from 'app/core/time/instant'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import type { ConvertedDailyLog } from 'app/models/log/dailyLogUtils'

/** A change request with the driver's decision on it, one of `LogIssueStatus`. */
export type Reviewed<T> = T & { status: string }

export const isAccepted = ({ status }: Reviewed<unknown>) => status === LogIssueStatus.Accepted

export const includesTime = (
  { logStartTime, logEndTime }: ConvertedDailyLog,
  time: Temporal.Instant,
) => !isBefore(time, logStartTime) && isBefore(time, logEndTime)
