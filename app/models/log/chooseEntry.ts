import { isBefore, isSameMinute } from 'app/core/time/instant'
import type { DutyStatus } from './dailyLogConstants'

/** A duty status that the log of one phone has and that of the other lacks. */
export interface Entry {
  time: Temporal.Instant
  status: DutyStatus
  /**
   * The end of recorded driving. Null for all other entries, and while the driving hasn't ended.
   */
  drivenUntil: Temporal.Instant | null
  /**
   * True if the driver picked the time, which is then a whole minute, or if the phone guessed it.
   */
  isFromMemory: boolean
  /**
   * The time of the entry that was corrected first, and of this correction. Null if this isn't a
   * correction.
   */
  correction: { of: Temporal.Instant; madeAt: Temporal.Instant } | null
}

/**
 * Decides which entry stays in the log after a driver has used two phones: "ours", which this phone
 * hasn't uploaded yet, "theirs", which the backend got from the other phone, or both.
 */
export function chooseEntry(ours: Entry, theirs: Entry): 'ours' | 'theirs' | 'both' {
  // Of two corrections of the same entry, the later one wins.
  const [own, other] = [ours.correction, theirs.correction]
  if (own && other && own.of.equals(other.of)) {
    return isBefore(own.madeAt, other.madeAt) ? 'theirs' : 'ours'
  }
  // Recorded driving keeps its start and end. A status that the driver tapped on the other phone
  // still ends it, because a phone that has lost its module can show driving for days.
  if (isDuring(ours, theirs)) return 'theirs'
  if (isDuring(theirs, ours) && theirs.isFromMemory) return 'ours'
  // If the driver entered the same status again on the next phone, it counts once.
  if (isEnteredTwice(ours, theirs))
    return ours.drivenUntil && theirs.isFromMemory ? 'ours' : 'theirs'
  return 'both'
}

const isEnteredTwice = (ours: Entry, theirs: Entry) =>
  ours.status === theirs.status &&
  isSameMinute(ours.time, theirs.time) &&
  (ours.isFromMemory || theirs.isFromMemory)

const isDuring = ({ time }: Entry, drive: Entry) =>
  drive.drivenUntil !== null && !isBefore(time, drive.time) && isBefore(time, drive.drivenUntil)
