/*
 * Builds the actions for reviewing one day's log, and gathers the larger ones from their own
 * modules for import from one place. The list of duty status events is first initialized from a
 * log and then changed in the store, until `updateDailyLogEvents` records it. Edits that consist
 * of several steps go through `applyEventEdit`, which keeps trials apart from edits that last.
 */
import { getLogger } from 'app/core/logging'
import type {
  ConvertedChangeRequest,
  ConvertedHeaderEdit,
  DutyStatusEvent,
} from 'app/models/log/dailyLogUtils'
import type { EventEdit, ListedEvent } from 'app/models/log/eventEdits'
import type { HeaderFieldDecision, IssueDecision, IssueType } from 'app/reducers/wizard/reviewLog'
import type { FunctionAction } from 'app/types'
import * as types from './types'

export { answerIssues } from './answerIssues'
export { reclassifyDutyStatusEvent } from './reclassifyDutyStatusEvent'
export * from './types'
export { updateDailyLogEvents } from './updateDailyLogEvents'

const logger = getLogger('app.actions.reviewLog')

export const setLogDate = (logDate: string) => ({ type: types.SET_LOG_DATE, logDate })

export function initializeDutyStatusEvents(dutyStatusEvents: readonly DutyStatusEvent[]) {
  logger.debug(`Initializing duty status event list with ${dutyStatusEvents.length} events`)
  return { type: types.INIT_DUTY_STATUS_EVENTS, dutyStatusEvents }
}

/**
 * The token is optional, so that a new entry can be inserted before it has one.
 */
export function insertDutyStatusEvent(dutyStatusEvent: DutyStatusEvent & { token?: number }) {
  logger.debug(`Inserting duty status event ${JSON.stringify(dutyStatusEvent)}`)
  return { type: types.INSERT_DUTY_STATUS_EVENT, dutyStatusEvent }
}

export const editDutyStatusEvent = (dutyStatusEvent: ListedEvent) => ({
  type: types.EDIT_DUTY_STATUS_EVENT,
  dutyStatusEvent,
})

export const deleteDutyStatusEvents = (dutyStatusEvents: readonly ListedEvent[]) => ({
  type: types.DELETE_DUTY_STATUS_EVENTS,
  dutyStatusEvents,
})

/**
 * Not exported, since `applyEventEdit` dispatches it after an edit that isn't a trial.
 */
const saveDutyStatusEvents = () => ({ type: types.SAVE_DUTY_STATUS_EVENTS })
export const restoreDutyStatusEvents = () => ({ type: types.RESTORE_DUTY_STATUS_EVENTS })
export const clearSavedDutyStatusEvents = () => ({ type: types.CLEAR_SAVED_DUTY_STATUS_EVENTS })

/** Applies one edit to the list, in place of the previous one if that was only a trial. */
export const applyEventEdit =
  ({ removed, inserted, edited, isTrial }: EventEdit): FunctionAction<void> =>
  ({ dispatch }) => {
    // Going back to the saved list must come first. If a trial moved an entry to 09:00 and the
    // next one tries 10:00, the 09:00 version disappears before the new one is applied, so trials
    // don't pile up.
    dispatch(restoreDutyStatusEvents())
    dispatch(deleteDutyStatusEvents(removed))
    for (const event of inserted) dispatch(insertDutyStatusEvent(event))
    if (edited) dispatch(editDutyStatusEvent(edited))
    // Without this step, the next call goes back to the list from before this edit, which is what
    // makes a trial temporary.
    if (!isTrial) dispatch(saveDutyStatusEvents())
  }

export const setLogHeaderEdits = (logHeaderEdits: readonly ConvertedHeaderEdit[] | null) => ({
  type: types.SET_LOG_HEADER_EDITS,
  logHeaderEdits,
})

export const updateLogHeaderField = (logHeaderField: HeaderFieldDecision) => ({
  type: types.UPDATE_LOG_HEADER_FIELD,
  logHeaderField,
})

export const setLogIssues = (
  logIssueType: IssueType,
  logIssues: readonly ConvertedChangeRequest[] | null,
) => ({ type: types.SET_LOG_ISSUES, logIssueType, logIssues })

export const updateLogIssue = (logIssueType: IssueType, logIssue: IssueDecision) => ({
  type: types.UPDATE_LOG_ISSUE,
  logIssueType,
  logIssue,
})
