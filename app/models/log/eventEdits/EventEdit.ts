import type { DutyStatus } from 'app/models/log/dailyLogConstants'
import type { ConvertedDailyLog, DutyStatusEvent } from 'app/models/log/dailyLogUtils'
import type { EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import type { DailyLog } from 'app/models/ModelRegistry'

/** An event in the list that the driver edits. */
export interface ListedEvent extends DutyStatusEvent {
  /** Identifies the event within the list, because inserted events have no sequence number. */
  token: number
}

/** The day whose events the driver edits. */
export interface EditedDay {
  /** The events after the latest step that the driver kept. */
  events: readonly ListedEvent[]
  nextToken: number
  log: Pick<
    ConvertedDailyLog,
    | 'initialDutyStatus'
    | 'initialDutyStatusEventCodes'
    | 'initialDutyStatusSource'
    | 'initialDSSourceEventDutyStatus'
  >
  /** All of the driver's logs, to check them for locks. */
  logs: readonly DailyLog[]
  isELogging: boolean
  /** The log's current time. */
  now: Temporal.Instant
}

/** The values that the driver enters for an event. */
export interface EventEntry {
  dutyStatus: DutyStatus
  location: string
  notes: string
}

/** How one step of the driver changes the list of events. */
export interface EventEdit {
  removed: readonly ListedEvent[]
  inserted: readonly ListedEvent[]
  edited?: ListedEvent
  /** The edited event after the step. Null if it was deleted. */
  event: ListedEvent | null
  /** True while the driver is trying out times for a move. The next step then replaces this one. */
  isTrial?: boolean
  /**
   * True if the move removes other events from the day. The driver has to confirm it before it is
   * recorded.
   */
  removesOthers?: boolean
}

export type EditRefusal = Extract<
  (typeof EditEldEventErrorTypes)[keyof typeof EditEldEventErrorTypes],
  string
>
