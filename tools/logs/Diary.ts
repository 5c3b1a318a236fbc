import { isStatusChange } from 'app/models/log/dailyLogUtils'
import type { DailyLog } from 'app/models/ModelRegistry'

/** A change of duty status, identified by its note. */
export interface Entry {
  note: string
  /** In milliseconds since the epoch. */
  time: number
  /** `drive` and `halt` come from the module. The driver may be asked about a halt later. */
  kind: 'own' | 'drive' | 'halt' | 'found'
  /** The driver has corrected or deleted it. */
  isReplaced?: boolean
  /** True if accepted driving or another correction may have replaced it later. */
  isCovered?: boolean
}

/** Everything that the driver remembers having entered, signed and read. */
export class Diary {
  readonly entries: Entry[] = []
  /** Changes that the phones have reported as lost. */
  readonly lost = new Set<string>()
  private readonly signed = new Set<string>()
  private noteCount = 0

  /** Returns a note for the next entry. The entry only counts once the phone has saved it. */
  nextNote() {
    return `note ${++this.noteCount}`
  }

  find(note: string) {
    return this.entries.find(entry => entry.note === note)!
  }

  /** Replaces the entry that has this note. Returns a description. */
  correct(note: string, newNote: string) {
    const entry = this.find(note)
    // Another phone has already corrected this entry, so the latest correction counts.
    if (entry.isReplaced) this.cover(entry.time)
    this.entries.push({ ...entry, note: newNote, isReplaced: false })
    entry.isReplaced = true
    return `${note} to ${newNote}`
  }

  /** The office uses the first answer, which may have come from another phone. */
  answer(note: string, newNote: string) {
    const entry = this.find(note)
    this.entries.push({ ...entry, note: newNote, isReplaced: false })
    this.cover(entry.time)
    return `to the office, about ${note} and ${newNote}`
  }

  /** Marks the entries of a time span in which the driver has accepted driving. */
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

/** Returns everything that a signature covers. */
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
