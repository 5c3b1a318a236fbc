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
  /** It may have given way to driving that the driver has assumed later, or to another correction. */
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

  /** Another entry takes the place of the one with the note. Tells of it. */
  correct(note: string, newNote: string) {
    const entry = this.find(note)
    // Corrected on another phone too, it is what was said last.
    if (entry.isReplaced) this.cover(entry.time)
    this.entries.push({ ...entry, note: newNote, isReplaced: false })
    entry.isReplaced = true
    return `${note} to ${newNote}`
  }

  /** The office goes by the first answer, which may have come from another phone. */
  answer(note: string, newNote: string) {
    const entry = this.find(note)
    this.entries.push({ ...entry, note: newNote, isReplaced: false })
    this.cover(entry.time)
    return `to the office, about ${note} and ${newNote}`
  }

  /** The driver has assumed driving from one time to the other. */
  cover(from: number, to = from) {
    for (const entry of this.entries)
      if (from <= entry.time && entry.time <= to) entry.isCovered = true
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
