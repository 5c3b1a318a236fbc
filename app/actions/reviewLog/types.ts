/*
 * Declares the actions that carry a review of one day's log into the store: its date, its list of
 * duty status events, and the decisions on header edits and issues. `EventState` tells what became
 * of an entry in that list, and the update of the daily logs later picks its work by that state. A
 * deletion has no state of its own.
 */
import { actionType } from 'app/core/store'
import type {
  ConvertedChangeRequest,
  ConvertedHeaderEdit,
  DutyStatusEvent,
} from 'app/models/log/dailyLogUtils'
import type { ListedEvent } from 'app/models/log/eventEdits'
import type { HeaderFieldDecision, IssueDecision, IssueType } from 'app/reducers/wizard/reviewLog'

export const SET_LOG_DATE = actionType<{ logDate: string }>('SET_LOG_DATE')
export const INIT_DUTY_STATUS_EVENTS = actionType<{ dutyStatusEvents: readonly DutyStatusEvent[] }>(
  'INIT_DUTY_STATUS_EVENTS',
)
/**
 * This action and the next two carry no payload, so their handling can depend only on the state.
 */
export const SAVE_DUTY_STATUS_EVENTS = actionType('SAVE_DUTY_STATUS_EVENTS')
export const RESTORE_DUTY_STATUS_EVENTS = actionType('RESTORE_DUTY_STATUS_EVENTS')
export const CLEAR_SAVED_DUTY_STATUS_EVENTS = actionType('CLEAR_SAVED_DUTY_STATUS_EVENTS')
export const INSERT_DUTY_STATUS_EVENT = actionType<{
  dutyStatusEvent: DutyStatusEvent & { token?: number }
}>('INSERT_DUTY_STATUS_EVENT')
export const EDIT_DUTY_STATUS_EVENT = actionType<{ dutyStatusEvent: ListedEvent }>(
  'EDIT_DUTY_STATUS_EVENT',
)
export const DELETE_DUTY_STATUS_EVENTS = actionType<{ dutyStatusEvents: readonly ListedEvent[] }>(
  'DELETE_DUTY_STATUS_EVENTS',
)
/**
 * The list may be null as well as empty, so code that reads it has to accept both.
 */
export const SET_LOG_HEADER_EDITS = actionType<{
  logHeaderEdits: readonly ConvertedHeaderEdit[] | null
}>('SET_LOG_HEADER_EDITS')
export const UPDATE_LOG_HEADER_FIELD = actionType<{ logHeaderField: HeaderFieldDecision }>(
  'UPDATE_LOG_HEADER_FIELD',
)
/**
 * One action serves the different issue types; `logIssueType` says which list is meant.
 */
export const SET_LOG_ISSUES = actionType<{
  logIssueType: IssueType
  logIssues: readonly ConvertedChangeRequest[] | null
}>('SET_LOG_ISSUES')
export const UPDATE_LOG_ISSUE = actionType<{ logIssueType: IssueType; logIssue: IssueDecision }>(
  'UPDATE_LOG_ISSUE',
)
export const SET_CURRENT_DRIVING_TIME_REQUEST_PRELOCK = actionType<{
  lockInstanceId: string | null
}>('SET_CURRENT_DRIVING_TIME_REQUEST_PRELOCK')

/** What an edit has done to an event since the list was loaded. */
export const EventState = { New: 'new', Edited: 'edited', Unedited: 'unedited' } as const
