import type { DailyLogs } from 'app/models/log/dailyLogReducer'
import { isStatusChange } from 'app/models/log/dailyLogUtils'
import { type DailyLogEvent, DailyLogEvents, type ELDEvent } from 'app/models/ModelRegistry'

const { AddEldEvent } = DailyLogEvents

/**
 * Translates the numbers of ELD events from this phone's logs to the backend's. Both may have used
 * the same number for different events.
 */
export class EldNumbers {
  /** The new numbers of the events that this phone hasn't uploaded. 0 until they have one. */
  private readonly newNos = new Map<number, number>()

  constructor(
    events: readonly DailyLogEvent[],
    private readonly ownLogs: DailyLogs,
    private readonly otherLogs: DailyLogs,
  ) {
    for (const event of events) {
      if (event instanceof AddEldEvent) {
        this.set(event.payload.sequenceNo!, this.findUploaded(event.payload))
      }
    }
  }

  set(ownNo: number, newNo: number) {
    this.newNos.set(ownNo, newNo)
  }

  /** Returns the event's number in the backend's logs, or 0 if they lack the event. */
  translate(ownNo: number) {
    const newNo = this.newNos.get(ownNo)
    if (newNo !== undefined) return newNo
    // The log that had the event may have been lost to damage.
    const isLost = !findEldEvent(this.ownLogs, ownNo) && findEldEvent(this.otherLogs, ownNo)
    return isLost || this.isShared(ownNo) ? ownNo : 0
  }

  /** Returns true if this phone's logs and the backend's have the same event under the number. */
  isShared(no: number) {
    return isSameEvent(findEldEvent(this.ownLogs, no), findEldEvent(this.otherLogs, no))
  }

  /**
   * Returns the number of the event in the backend's logs, or 0. If the response to an upload was
   * lost, the backend may have the event, but under another number.
   */
  private findUploaded(event: ELDEvent) {
    const no = event.sequenceNo!
    if (this.isShared(no)) return no
    // Don't match unidentified driving, because driving that the driver has accepted looks the
    // same.
    if (!isStatusChange(event) || event.isUnidentified) return 0
    const statuses = this.otherLogs.flatMap(log => log.activeEldEvents)
    return statuses.find(other => isSameEvent(event, other))?.sequenceNo ?? 0
  }
}

export const findEldEvent = (logs: DailyLogs, no: number) =>
  logs.findLast(log => log.getEldEventBySequenceNo(no))?.getEldEventBySequenceNo(no)

/** Compares times in milliseconds, because the backend doesn't store more precise ones. */
const isSameEvent = (a?: ELDEvent, b?: ELDEvent) =>
  a !== undefined &&
  a.eventDateTime.epochMilliseconds === b?.eventDateTime.epochMilliseconds &&
  (['eventType', 'eventCode', 'annotation'] as const).every(name => a[name] === b[name])
