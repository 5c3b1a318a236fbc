import type { DailyLogLock } from './DailyLogParts'

/**
 * The properties of a lock on driving time that is offered to the co-driver. They are plain data,
 * because they must be the same after they have been uploaded and downloaded again.
 */
export interface DrivingTimeOffer {
  date: string
  coDriverRemoteId: string
  drivingStartTime: string
  drivingEndTime: string
  drivingEventSequenceNo: number
  comment: string | null
  /** The request that the co-driver received, once the backend has reported it. */
  changeRequest?: {
    remoteId: string
    date: string
    createdAt: string
    status: string
    responseComment: string | null
    vehicle: unknown
    /** The serialized events that are offered to the co-driver. */
    eldEvents: unknown
  }
}

export const getDrivingTimeOffer = (lock: DailyLogLock) =>
  lock.properties as Partial<DrivingTimeOffer>
