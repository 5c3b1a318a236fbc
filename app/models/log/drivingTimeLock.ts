import type { DailyLogLock } from './DailyLogParts'

/**
 * What the lock on driving time that is offered to the co-driver says about it. Plain data: it goes
 * to the back-end as it is, and must be the same when it comes back.
 */
export interface DrivingTimeOffer {
  date: string
  coDriverRemoteId: string
  drivingStartTime: string
  drivingEndTime: string
  drivingEventSequenceNo: number
  comment: string | null
  /** The request that the co-driver got, once the back-end has told of it. */
  changeRequest?: {
    remoteId: string
    date: string
    createdAt: string
    status: string
    responseComment: string | null
    vehicle: unknown
    /** Those that the co-driver shall have, in their serialised form. */
    eldEvents: unknown
  }
}

export const getDrivingTimeOffer = (lock: DailyLogLock) =>
  lock.properties as Partial<DrivingTimeOffer>
