import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { createResponse, type FormSubmission } from 'app/models/forms/ActiveForm'
import { FormResponse } from 'app/models/forms/FormResponse'
import type { TripWorkflow, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { TripStepTypes, TripWorkflowEventTypes } from 'app/models/trips/tripWorkflowConstants'
import { Form } from 'app/models/trips/tripWorkflowEventProperties'
import type { AsyncAction, State } from 'app/types'
import { sendMessage } from '../messaging'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'
import { TASK_ENDED } from './types'
import { updateActiveTripWorkflow } from './updateTripWorkflow'

const logger = getLogger('app.actions.tripWorkflow')
const { TASK_COMPLETED, TASK_SKIPPED } = TripWorkflowEventTypes

/** Records the task as done, with the answers if it had a form. The dispatcher hears of forms. */
export const completeTask = (
  taskId: string,
  submission: FormSubmission | null = null,
): AsyncAction =>
  updateActiveTripWorkflow(updater => {
    const event = recordEnd(updater, TASK_COMPLETED, taskId, submission)
    updater.addSuccessAction(tellOfForm(event, updater.workflow!.remoteId))
  })

/** The same for the trip configuration, which tells up to which event the log book went then. */
export const completeTripConfigTask = (
  taskId: string,
  { name, responses }: FormSubmission,
): AsyncAction =>
  updateActiveTripWorkflow(updater => {
    const source_sequence_no = createResponse('int', updater.state.dailyLogs.maxSequenceNo)
    const submission = { name, responses: { ...responses, source_sequence_no } }
    recordEnd(updater, TASK_COMPLETED, taskId, submission)
    updater.addSuccessAction({ type: TASK_ENDED, taskId })
  })

export const skipTask = (taskId: string): AsyncAction =>
  updateActiveTripWorkflow(updater => {
    recordEnd(updater, TASK_SKIPPED, taskId)
    updater.addSuccessAction({ type: TASK_ENDED, taskId })
  })

/** Ends the task at hand without a record of it. */
export const cancelActiveTask =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { activeTaskId } = getState().tripWorkflow
    logger.debug(`cancelling active task=${activeTaskId}`)
    dispatch({ type: TASK_ENDED, taskId: activeTaskId })
  }

function recordEnd(
  updater: TripWorkflowUpdater,
  type: string,
  taskId: string,
  submission: FormSubmission | null = null,
) {
  const { state, workflow } = updater
  // The trip may have been cancelled while the driver was at work.
  const isKnown = workflow && (!workflow.isDefault || workflow.config.findTask(taskId))
  assert(isKnown, 'no active workflow')
  return updater.addTripEvent({
    ...recallRequiredValues(state),
    type,
    taskId,
    waypointId: findStartedAt(state, taskId) ?? findWaypointId(workflow),
    properties: submission ? toForm(submission) : {},
  })
}

/** The co-driver may have gone on to another stop since. */
const findStartedAt = ({ tripWorkflow: { activeForm, activeTaskId } }: State, taskId: string) =>
  activeTaskId === taskId ? activeForm?.waypoint?.id : null

/** At its last stop the driver may have done all steps already. */
function findWaypointId({ isDefault, progress }: TripWorkflow): string | null {
  if (isDefault || !progress) return null
  const step = progress.steps.at(progress.activeStepIndex ?? -1)
  return step?.type === TripStepTypes.Stop ? step.waypointId : null
}

/** Where the truck is and which one it is counts as at the start of the task once it is unknown. */
function recallRequiredValues({ device, eld, tripWorkflow, vehicle }: State) {
  const { latitude, longitude, loggerRemoteId, vehicleRemoteId, vehicleOdometer } =
    tripWorkflow.activeForm?.initialRequiredFieldValues ?? {}
  const isInTruck = device.connectedTo && vehicle
  return {
    ...(eld.hrLatitude === null && latitude !== undefined && { latitude, longitude }),
    ...(!isInTruck &&
      loggerRemoteId !== undefined && { loggerRemoteId, vehicleRemoteId, vehicleOdometer }),
  }
}

const toForm = ({ name, responses }: FormSubmission) =>
  new Form({
    name,
    responses: Object.entries(responses).map(
      ([name, response]) => new FormResponse({ name, ...response }),
    ),
  })

const tellOfForm =
  ({ hash, taskId, type }: TripWorkflowEvent, workflowRemoteId: string | null): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { carrier, tripWorkflow } = getState()
    const { activeForm } = tripWorkflow
    dispatch({ type: TASK_ENDED, taskId })
    if (!activeForm?.form || !carrier?.isMessagingEnabled) return
    const attributes = {
      workflow_id: workflowRemoteId,
      workflow_event_hash: hash,
      workflow_event_type: type,
    }
    const text = `Form "${activeForm.taskTitle}" has been completed.`
    await dispatch(sendMessage(null, { text, attributes }))
  }
