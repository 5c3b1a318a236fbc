import {
  cancelActiveDocument,
  completeDocument,
  setDocumentCurrentPage,
} from 'app/actions/document'
import { cancelActiveTask, completeTask, setTaskFormCurrentPage } from 'app/actions/tripWorkflow'
import { getLogger } from 'app/core/logging'
import type { FormSubmission } from 'app/models/forms/ActiveForm'
import type { AsyncAction, State } from 'app/types'

const logger = getLogger('app.ui.screens.shared.Document')

/** What the screen does with a document. */
export const documentActions = {
  getForm: ({ documents }: State) => documents.activeDocument,
  setPage: setDocumentCurrentPage,
  cancel: cancelActiveDocument,
  complete:
    (submission: FormSubmission): AsyncAction =>
    async ({ dispatch, getState }) => {
      const { activeDocumentSchemeId } = getState().documents
      if (activeDocumentSchemeId === null) logSubmission(submission)
      else await dispatch(completeDocument(activeDocumentSchemeId, submission))
    },
}

/** The same with the form of a trip's task. */
export const taskActions: typeof documentActions = {
  getForm: ({ tripWorkflow }) => tripWorkflow.activeForm,
  setPage: setTaskFormCurrentPage,
  cancel: cancelActiveTask,
  complete:
    submission =>
    async ({ dispatch, getState }) => {
      const { activeTaskId } = getState().tripWorkflow
      if (activeTaskId !== null) return dispatch(completeTask(activeTaskId, submission))
      // A developer has opened it.
      logSubmission(submission)
      await dispatch(cancelActiveTask())
    },
}

const logSubmission = (submission: FormSubmission) =>
  logger.debug(`form submitted without a document or task: ${JSON.stringify(submission)}`)
