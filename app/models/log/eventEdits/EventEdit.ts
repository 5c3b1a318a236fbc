import type { DutyStatus } from 'app/models/log/dailyLogConstants'
import type { ConvertedDailyLog, DutyStatusEvent } from 'app/models/log/dailyLogUtils'
import type { EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import type { DailyLog } from 'app/models/ModelRegistry'

/** An event of the list that the driver edits. */
export interface ListedEvent extends DutyStatusEvent {
  /** Identifies it within the list: inserted events have no sequence number. */
  token: number
}

/** The day whose events the driver edits. */
export interface EditedDay {
  /** As the last step that was kept left them. */
  events: readonly ListedEvent[]
  nextToken: number
  log: Pick<
    ConvertedDailyLog,
    | 'initialDutyStatus'
    | 'initialDutyStatusEventCodes'
    | 'initialDutyStatusSource'
    | 'initialDSSourceEventDutyStatus'
  >
  /** All of the driver's, for their locks. */
  logs: readonly DailyLog[]
  isELogging: boolean
  /** By the log. */
  now: Temporal.Instant
}

/** What the driver enters for an event. */
export interface EventEntry {
  dutyStatus: DutyStatus
  location: string
  notes: string
}

/** What one step of the driver does to the list. */
export interface EventEdit {
  removed: readonly ListedEvent[]
  inserted: readonly ListedEvent[]
  edited?: ListedEvent
  /** The event that the step was about, as it is now. */
  event: ListedEvent | null
  /** The next step takes this one back: a move can be tried with several times. */
  isTrial?: boolean
  /** The move takes other events out of the day, so the driver is asked before it is recorded. */
  removesOthers?: boolean
}

export type EditRefusal = Extract<
  (typeof EditEldEventErrorTypes)[keyof typeof EditEldEventErrorTypes],
  string
>
