/*
 * Opens a single form without a real trip or document behind it. It builds the form from its
 * config, takes the initial values from the current state, and dispatches the action that starts a
 * task or a document.
 */
import { DOCUMENT_STARTED } from 'app/actions/document/types'
import { getTripFormExecutionContext, TASK_STARTED } from 'app/actions/tripWorkflow'
import { getLogger } from 'app/core/logging'
import { openForm } from 'app/models/forms/ActiveForm'
import { type FormConfig, TripWorkflowForm } from 'app/models/forms/TripWorkflowForm'
import type { AsyncAction } from 'app/types'

const logger = getLogger('app.actions.debug')

/** Opens a form as a trip's task or a document would. A form without a template is only logged. */
export const loadDummyForm =
  (id: string | null, formConfig: FormConfig, forTripWorkflow = true): AsyncAction =>
  async ({ dispatch, getState }) => {
    const form = TripWorkflowForm.fromConfig(formConfig)
    const context = getTripFormExecutionContext(getState())
    // The config is left out of the log line; getInitialValues below still gets the whole context.
    const { config, ...known } = context
    logger.debug(
      `loadDummyForm: for trip workflow: ${forTripWorkflow}, context for initial form values: ${JSON.stringify(known)}`,
    )
    // Must come before the title and the number of pages are read, since those come from the
    // template.
    if (!form.template) {
      logger.debug('loadDummyForm: invalid dummy form.')
      return
    }
    const { title, totalPages } = form.template.attributes
    logger.debug(`loadDummyForm: title ${title}, has ${totalPages} pages.`)
    const initialValues = form.getInitialValues(context)
    logger.debug(`loadDummyForm: Initial values: ${JSON.stringify(initialValues)}`)
    const activeForm = openForm(form, initialValues, {
      taskTitle: `Dummy task -- ${form.name}`,
      initializationTime: Temporal.Now.instant(),
    })
    // The same id becomes a task ID or a document scheme ID, depending on the kind of start.
    if (forTripWorkflow) dispatch({ type: TASK_STARTED, taskId: id, activeForm })
    else dispatch({ type: DOCUMENT_STARTED, documentSchemeId: id, document: activeForm })
  }
