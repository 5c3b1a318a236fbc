import { DOCUMENT_STARTED } from 'app/actions/document/types'
import { getTripFormExecutionContext, TASK_STARTED } from 'app/actions/tripWorkflow'
import { getLogger } from 'app/core/logging'
import { openForm } from 'app/models/forms/ActiveForm'
import { type FormConfig, TripWorkflowForm } from 'app/models/forms/TripWorkflowForm'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.actions.debug')

/** Opens a form as a trip's task or a document would. */
export const loadDummyForm =
  (id: string | null, config: FormConfig, forTripWorkflow = true): AsyncAction =>
  async ({ dispatch, getState }) => {
    const form = TripWorkflowForm.fromConfig(config)
    const initialValues = form.getInitialValues(getTripFormExecutionContext(getState()))
    logger.debug(`loadDummyForm: Initial values: ${JSON.stringify(initialValues)}`)
    const activeForm = openForm(form, initialValues, {
      taskTitle: `Dummy task -- ${form.name}`,
      initializationTime: Temporal.Now.instant(),
    })
    if (forTripWorkflow) dispatch({ type: TASK_STARTED, taskId: id, activeForm })
    else dispatch({ type: DOCUMENT_STARTED, documentSchemeId: id, document: activeForm })
  }
