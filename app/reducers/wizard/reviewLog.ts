/*
 * Holds the working state of a log review: an editable copy of the duty status events, and the
 * change requests with the driver's decisions. Loading gives each event a token, by which later
 * actions edit or delete it, and insertions continue the count. An editing step can save the list
 * together with the counter, and restore both to start over. Change requests are loaded as issues
 * with a status and then updated by ID, while header requests are also split into single fields.
 * Handlers build new arrays and objects, so a saved list stays intact while editing goes on.
 */
import {
  CLEAR_SAVED_DUTY_STATUS_EVENTS,
  DELETE_DUTY_STATUS_EVENTS,
  EDIT_DUTY_STATUS_EVENT,
  EventState,
  INIT_DUTY_STATUS_EVENTS,
  INSERT_DUTY_STATUS_EVENT,
  RESTORE_DUTY_STATUS_EVENTS,
  SAVE_DUTY_STATUS_EVENTS,
  SET_CURRENT_DRIVING_TIME_REQUEST_PRELOCK,
  SET_LOG_DATE,
  SET_LOG_HEADER_EDITS,
  SET_LOG_ISSUES,
  UPDATE_LOG_HEADER_FIELD,
  UPDATE_LOG_ISSUE,
} from 'app/actions/reviewLog/types'
import { assert } from 'app/core/assert'
import { createReducer, on } from 'app/core/store'
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import {
  type ConvertedChangeRequest,
  type ConvertedHeaderEdit,
  type DutyStatusEvent,
  sortLogEntries,
} from 'app/models/log/dailyLogUtils'
import type { ListedEvent } from 'app/models/log/eventEdits'

type ValueOf<T> = T[keyof T]

/** An event in the list that the driver edits. */
export interface EditedEvent extends ListedEvent {
  editState: ValueOf<typeof EventState>
}

/** A change request with the driver's decision on it. */
export type LogIssue<T extends ConvertedChangeRequest = ConvertedChangeRequest> = T & {
  status: ValueOf<typeof LogIssueStatus>
}

/**
 * One field of a change request for the log's header. The driver decides on each field separately.
 */
export interface HeaderFieldIssue {
  field: string
  value: unknown
  status: ValueOf<typeof LogIssueStatus>
  /**
   * Links the field to its request in `issues`, since several fields can share one request.
   */
  requestId: number | null
}

type EventList = readonly EditedEvent[]
type IssueList = readonly LogIssue[]
/**
 * These names are also keys of the state, which lets one pair of actions serve all three lists.
 */
export type IssueType = 'unidentifiedDrivingRecords' | 'fleetManagerLogEdits' | 'assignEldEvents'

export interface ReviewLogState {
  logDate: string
  /** As loaded. */
  initialDutyStatusEvents: readonly DutyStatusEvent[]
  /** As edited so far. */
  dutyStatusEvents: EventList
  /** The next token to assign. */
  editEventToken: number
  /** The copy that an editing step can restore. */
  savedDutyStatusEvents: EventList | null
  /**
   * Saved and cleared together with `savedDutyStatusEvents`.
   */
  savedEditEventToken: number | null
  /**
   * Null until header edits are first set. After that, having no requests means empty `issues` and
   * `fields`.
   */
  fleetManagerLogHeaderEdits: {
    /** By the ID of the change request. */
    issues: Readonly<Record<string, LogIssue<ConvertedHeaderEdit>>>
    fields: readonly HeaderFieldIssue[]
  } | null
  unidentifiedDrivingRecords: IssueList
  fleetManagerLogEdits: IssueList
  assignEldEvents: IssueList
  /** The lock of driving that is currently being offered to the co-driver. */
  prelockedDrivingTimeRequestlockInstanceId: string | null
}

export interface HeaderFieldDecision extends HeaderFieldIssue {
  /**
   * Belongs to the whole request, not to the single field.
   */
  responseComment?: string
}

export interface IssueDecision {
  id: number | null
  status: LogIssue['status']
  responseComment?: string | null
}

/**
 * The index of a loaded event becomes its token, so three events get 0, 1 and 2 and the counter
 * starts at 3. Loading leaves the saved copy alone, so an earlier copy can still be restored
 * afterwards.
 */
export const reviewLogWizardReducer = createReducer<ReviewLogState>(
  [
    on(SET_LOG_DATE, (state, { logDate }) => ({ ...state, logDate })),
    on(INIT_DUTY_STATUS_EVENTS, (state, { dutyStatusEvents }) => ({
      ...state,
      initialDutyStatusEvents: dutyStatusEvents,
      dutyStatusEvents: dutyStatusEvents.map((event, token) => ({
        ...event,
        editState: EventState.Unedited,
        token,
      })),
      editEventToken: dutyStatusEvents.length,
    })),
    on(SAVE_DUTY_STATUS_EVENTS, saveEvents),
    on(RESTORE_DUTY_STATUS_EVENTS, state => {
      const { savedDutyStatusEvents, savedEditEventToken } = state
      // The counter is compared with null because 0 is a valid value, for a saved empty list.
      // Without a copy, the current list is saved instead, so a step can begin with a restoration
      // and repeat it for every new try.
      return savedDutyStatusEvents && savedEditEventToken !== null
        ? {
            ...state,
            dutyStatusEvents: savedDutyStatusEvents,
            editEventToken: savedEditEventToken,
          }
        : saveEvents(state)
    }),
    on(CLEAR_SAVED_DUTY_STATUS_EVENTS, state => ({
      ...state,
      savedDutyStatusEvents: null,
      savedEditEventToken: null,
    })),
    on(INSERT_DUTY_STATUS_EVENT, (state, { dutyStatusEvent }) => {
      const { dutyStatusEvents, editEventToken } = state
      // `??` keeps a given token even if it is 0.
      const token = dutyStatusEvent.token ?? editEventToken
      const inserted = { ...dutyStatusEvent, editState: EventState.New, token }
      // The counter also rises if the event brought its own token: inserting token 7 at a counter
      // of 3 leaves 4.
      return {
        ...state,
        dutyStatusEvents: sortLogEntries([...dutyStatusEvents, inserted]),
        editEventToken: editEventToken + 1,
      }
    }),
    on(EDIT_DUTY_STATUS_EVENT, (state, { dutyStatusEvent }) => {
      // Just these fields are taken from the action, so others, such as `sequenceNo`, keep their
      // values. A field that the action omits becomes undefined, so callers must pass them all.
      const { token, time, dutyStatus, eventCodes, location, notes } = dutyStatusEvent
      const { dutyStatusEvents } = state
      // Without this check, an unknown token would leave the list unchanged and the edit would be
      // lost silently.
      assert(
        dutyStatusEvents.some(event => event.token === token),
        'Cannot find the duty status event to update.',
      )
      // A new event stays new however often it is edited, because it has no loaded original. The
      // edit may change the time, so the list is sorted again below.
      const edited = dutyStatusEvents.map(event =>
        event.token === token
          ? {
              ...event,
              time,
              dutyStatus,
              eventCodes,
              location,
              notes,
              editState: event.editState === EventState.New ? EventState.New : EventState.Edited,
            }
          : event,
      )
      return { ...state, dutyStatusEvents: sortLogEntries(edited) }
    }),
    on(DELETE_DUTY_STATUS_EVENTS, (state, action) => {
      // Tokens that aren't in the list are ignored.
      const tokens = action.dutyStatusEvents.map(event => event.token)
      return {
        ...state,
        dutyStatusEvents: state.dutyStatusEvents.filter(({ token }) => !tokens.includes(token)),
      }
    }),
    on(SET_LOG_HEADER_EDITS, (state, { logHeaderEdits }) => {
      // Each request is stored once by its ID, and its fields are flattened into one list. A
      // request with ID 4 and two fields gives one issue and two entries with `requestId` 4, both
      // unprocessed.
      const requests = logHeaderEdits ?? []
      return {
        ...state,
        fleetManagerLogHeaderEdits: {
          issues: Object.fromEntries(requests.map(request => [request.id, toIssue(request)])),
          fields: requests.flatMap(({ id: requestId, fields }) =>
            fields.map(field => ({ ...field, status: LogIssueStatus.Unprocessed, requestId })),
          ),
        },
      }
    }),
    on(UPDATE_LOG_HEADER_FIELD, (state, { logHeaderField }) => {
      // A decision without a comment stores an empty string.
      const { field, requestId, status, responseComment = '' } = logHeaderField
      const { fleetManagerLogHeaderEdits: edits } = state
      // A decision can only follow SET_LOG_HEADER_EDITS, which replaces the initial null.
      assert(edits, 'there are no header edits to decide on')
      // Object keys are strings, so the ID is converted. A null ID becomes 'null' here, just as it
      // did when the issues were built.
      const issue = edits.issues[String(requestId)]
      // The comment goes to the request, the status to the one matching field. Both the name and
      // the request must match, since two requests can change the same field.
      return {
        ...state,
        fleetManagerLogHeaderEdits: {
          issues: { ...edits.issues, [String(requestId)]: { ...issue, responseComment } },
          fields: edits.fields.map(entry =>
            entry.field === field && entry.requestId === requestId ? { ...entry, status } : entry,
          ),
        },
      }
    }),
    on(SET_LOG_ISSUES, (state, action) => ({
      ...state,
      [action.logIssueType]: (action.logIssues ?? []).map(toIssue),
    })),
    on(UPDATE_LOG_ISSUE, (state, { logIssueType, logIssue }) => {
      const { id, status, responseComment } = logIssue
      // An ID that isn't in the list changes nothing. A missing or null comment is stored as an
      // empty string.
      const issues = state[logIssueType].map(issue =>
        issue.id === id ? { ...issue, status, responseComment: responseComment ?? '' } : issue,
      )
      return { ...state, [logIssueType]: issues }
    }),
    on(SET_CURRENT_DRIVING_TIME_REQUEST_PRELOCK, (state, { lockInstanceId }) => ({
      ...state,
      prelockedDrivingTimeRequestlockInstanceId: lockInstanceId,
    })),
  ],
  {
    logDate: '',
    initialDutyStatusEvents: [],
    dutyStatusEvents: [],
    editEventToken: 0,
    savedDutyStatusEvents: null,
    savedEditEventToken: null,
    fleetManagerLogHeaderEdits: null,
    unidentifiedDrivingRecords: [],
    fleetManagerLogEdits: [],
    assignEldEvents: [],
    prelockedDrivingTimeRequestlockInstanceId: null,
  },
)

/**
 * Saves the counter with the list, so that insertions after a restoration get the same tokens as
 * in the first try. Keeping a reference is enough, since the handlers replace the list and don't
 * modify it.
 */
function saveEvents(state: ReviewLogState): ReviewLogState {
  const { dutyStatusEvents, editEventToken } = state
  return {
    ...state,
    savedDutyStatusEvents: dutyStatusEvents,
    savedEditEventToken: editEventToken,
  }
}

/** Adds a status to a request. An earlier decision is kept. */
function toIssue<T extends ConvertedChangeRequest>(
  request: T & { status?: LogIssue['status'] },
): LogIssue<T> {
  return { ...request, status: request.status ?? LogIssueStatus.Unprocessed }
}
