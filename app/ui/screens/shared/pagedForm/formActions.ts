/*
 * Gives the paged form one set of operations for two kinds of forms, documents and trip tasks,
 * which live in different parts of the store. Both tables have the same shape, so PagedForm picks
 * one and never asks again which kind it shows. It saves answers when its screen unmounts and
 * completes the form after a valid submission.
 */
import {
  cancelActiveDocument,
  completeDocument,
  DOCUMENT_STARTED,
  setDocumentCurrentPage,
} from 'app/actions/document'
import {
  cancelActiveTask,
  completeTask,
  setTaskFormCurrentPage,
  TASK_STARTED,
} from 'app/actions/tripWorkflow'
import { getLogger } from 'app/core/logging'
import type { ActiveForm, FormAnswers, FormSubmission } from 'app/models/forms/ActiveForm'
import type { AsyncAction, FunctionAction, State } from 'app/types'

const logger = getLogger('app.ui.screens.shared.Document')

/** What the screen does with a document. */
export const documentActions = {
  getForm: ({ documents }: State) => documents.activeDocument,
  setPage: setDocumentCurrentPage,
  /** Saves the answers, unless the form is no longer open. */
  keep:
    (form: ActiveForm, answers: FormAnswers): FunctionAction<void> =>
    ({ dispatch, getState }) => {
      const { activeDocument, activeDocumentSchemeId: documentSchemeId } = getState().documents
      // Compares the object itself, so late answers cannot replace a form that was opened or
      // updated in the meantime.
      if (activeDocument !== form) return
      // Uses the action that starts a document, now with the answers included. PagedForm restores
      // them from there when it mounts again.
      dispatch({ type: DOCUMENT_STARTED, documentSchemeId, document: { ...form, answers } })
    },
  cancel: cancelActiveDocument,
  complete:
    (submission: FormSubmission): AsyncAction =>
    async ({ dispatch, getState }) => {
      // The id is read when the driver submits, not when the form opens.
      const { activeDocumentSchemeId } = getState().documents
      if (activeDocumentSchemeId === null) logSubmission(submission)
      else await dispatch(completeDocument(activeDocumentSchemeId, submission))
    },
}

/** What the screen does with the form of a trip's task. */
export const taskActions: typeof documentActions = {
  getForm: ({ tripWorkflow }) => tripWorkflow.activeForm,
  setPage: setTaskFormCurrentPage,
  keep:
    (form, answers) =>
    ({ dispatch, getState }) => {
      const { activeForm, activeTaskId: taskId } = getState().tripWorkflow
      // As with documents, a form object that is no longer the active one is left alone.
      if (activeForm !== form) return
      dispatch({ type: TASK_STARTED, taskId, activeForm: { ...form, answers } })
    },
  cancel: cancelActiveTask,
  complete:
    submission =>
    async ({ dispatch, getState }) => {
      const { activeTaskId } = getState().tripWorkflow
      // Returning the promise lets PagedForm wait for the completion before it closes the screen.
      if (activeTaskId !== null) return dispatch(completeTask(activeTaskId, submission))
      // A developer has opened the form without a task.
      logSubmission(submission)
      // There is no task to complete here, so the form ends through the cancel action, whereas a
      // document without an id is only logged.
      await dispatch(cancelActiveTask())
    },
}

const logSubmission = (submission: FormSubmission) =>
  logger.debug(`form submitted without a document or task: ${JSON.stringify(submission)}`)
