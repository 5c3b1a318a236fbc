import { isStatusChange } from 'app/models/log/dailyLogUtils'
import type { DailyLog } from 'app/models/ModelRegistry'

/** A change of status that is known by its note. */
export interface Entry {
  note: string
  /** In milliseconds since the epoch. */
  time: number
  /** The module has recorded the halt, which may become part of a question. */
  kind: 'own' | 'drive' | 'halt' | 'found'
  /** The driver has corrected or deleted it. */
  isReplaced?: boolean
  /** It may have given way to driving that the driver has assumed later. */
  isCovered?: boolean
}

/** What the driver knows to have entered, signed and read. */
export class Diary {
  readonly entries: Entry[] = []
  /** The changes that the phones have told to be lost. */
  readonly lost = new Set<string>()
  private readonly signed = new Set<string>()
  private noteCount = 0

  /** A note for the next entry, which counts only once the phone has taken it. */
  nextNote() {
    return `note ${++this.noteCount}`
  }

  find(note: string) {
    return this.entries.find(entry => entry.note === note)!
  }

  /** The driver has assumed driving from one time to the other. */
  cover(from: Temporal.Instant, to: Temporal.Instant) {
    for (const entry of this.entries) {
      if (from.epochMilliseconds <= entry.time && entry.time <= to.epochMilliseconds)
        entry.isCovered = true
    }
  }

  sign(log: DailyLog) {
    this.signed.add(describeContent(log))
  }

  hasSigned(log: DailyLog) {
    return this.signed.has(describeContent(log))
  }
}

/** What a signature vouches for. */
const describeContent = (log: DailyLog) =>
  JSON.stringify([
    log.date,
    log.initialDutyStatus,
    log.initialUseType,
    log.trailerInfo,
    log.shippingInfo,
    log.activeEldEvents
      .filter(isStatusChange)
      .map(({ eventCode, eventDateTime, eventType }) => [`${eventDateTime}`, eventType, eventCode]),
  ])
