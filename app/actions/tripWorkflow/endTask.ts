import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { type ActiveForm, createResponse, type FormSubmission } from 'app/models/forms/ActiveForm'
import { describeAnswers } from 'app/models/forms/describeAnswers'
import { FormResponse } from 'app/models/forms/FormResponse'
import type { TripWorkflowEvent } from 'app/models/ModelRegistry'
import { getTaskOrigin, type TaskOrigin } from 'app/models/tripWorkflow/currentStep'
import { TripWorkflowEventTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { Form, TaskSkipped } from 'app/models/tripWorkflow/tripWorkflowEventProperties'
import type { AsyncAction, State } from 'app/types'
import { copyPhotos, deleteOriginals, deletePhotos } from '../document/copyPhotos'
import { sendMessage } from '../messaging'
import { returnForm, returnPhoto } from './returnForm'
import type { TripWorkflowUpdater } from './TripWorkflowUpdater'
import { TASK_ENDED } from './types'
import { updateActiveTripWorkflow, updateDefaultTripWorkflow } from './updateTripWorkflow'

const logger = getLogger('app.actions.tripWorkflow')
const { TASK_COMPLETED, TASK_SKIPPED } = TripWorkflowEventTypes

/**
 * Records the task as completed, with the answers if it had a form. The dispatcher is notified of
 * forms.
 */
export const completeTask = (taskId: string, submission: FormSubmission | null = null) =>
  endTask(taskId, submission, (updater, task, form) => {
    const event = recordEnd(updater, TASK_COMPLETED, taskId, task, form)
    updater.addSuccessAction(reportForm(event, updater.workflow!.remoteId, task.opened))
  })

/**
 * Records the trip configuration as completed, with the number of the latest log event at that
 * time.
 */
export const completeTripConfigTask = (taskId: string, { name, responses }: FormSubmission) =>
  endTask(taskId, null, (updater, task) => {
    const source_sequence_no = createResponse('int', updater.state.dailyLogs.maxSequenceNo)
    const form = toForm({ name, responses: { ...responses, source_sequence_no } })
    recordEnd(updater, TASK_COMPLETED, taskId, task, form)
    updater.addSuccessAction({ type: TASK_ENDED, taskId })
  })

/** Lets the driver continue without the task. The office can read the reason. */
export const skipTask = (taskId: string, reason: string) =>
  endTask(taskId, null, (updater, task) => {
    recordEnd(updater, TASK_SKIPPED, taskId, task, new TaskSkipped({ reason }))
    updater.addSuccessAction({ type: TASK_ENDED, taskId })
  })

/** Ends the current task without recording it. */
export const cancelActiveTask =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { activeTaskId } = getState().tripWorkflow
    logger.debug(`cancelling active task=${activeTaskId}`)
    dispatch({ type: TASK_ENDED, taskId: activeTaskId })
  }

/** A task as it was before the app started saving it. By now, the driver may have closed it. */
interface EndedTask {
  /** Null if the driver never opened the task. */
  opened: ActiveForm | null
  origin: TaskOrigin
}

/**
 * Ends a task on the trip where it was opened. If that trip has ended or was canceled in the
 * meantime, the task closes without a record, and the answers to a form are returned to the driver.
 */
const endTask =
  (
    taskId: string,
    submission: FormSubmission | null,
    record: (updater: TripWorkflowUpdater, task: EndedTask, form: Form | null) => void,
  ): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { activeForm, activeTaskId, activeWorkflow } = getState().tripWorkflow
    const opened = activeTaskId === taskId ? activeForm : null
    const origin = opened?.origin ?? (activeWorkflow && getTaskOrigin(activeWorkflow))
    assert(origin, 'no active workflow')
    const copies = await copyPhotos(submission?.responses ?? {})
    const form = submission && toForm(submission, copies)
    const isDefault = origin.workflowId === getState().tripWorkflow.defaultWorkflow?.id
    const update = isDefault ? updateDefaultTripWorkflow : updateActiveTripWorkflow
    const end = update(async updater => {
      if (updater.workflow?.id === origin.workflowId)
        return record(updater, { opened, origin }, form)
      assert(opened, 'no active workflow')
      const { remoteId } = updater.state.user!
      const title = opened.taskTitle ?? null
      if (opened.form && form) {
        const text = describeAnswers(title, form.responses, opened.form.template)
        await returnForm(updater, remoteId!, text)
      }
      for (const photo of copies.values()) await returnPhoto(updater, remoteId!, title ?? '', photo)
      updater.addSuccessAction({ type: TASK_ENDED, taskId })
    })
    try {
      await dispatch(end)
    } catch (error) {
      await deletePhotos(copies.values())
      throw error
    }
    await deleteOriginals(copies)
  }

function recordEnd(
  updater: TripWorkflowUpdater,
  type: string,
  taskId: string,
  { opened, origin }: EndedTask,
  properties: Form | TaskSkipped | null,
) {
  return updater.addTripEvent({
    ...getInitialValues(updater.state, opened),
    type,
    taskId,
    waypointId: origin.waypointId,
    properties: properties ?? {},
  })
}

/** Returns the position and truck from the start of the task, if they are unknown now. */
function getInitialValues({ device, eld, vehicle }: State, opened: ActiveForm | null) {
  const { latitude, longitude, loggerRemoteId, vehicleRemoteId, vehicleOdometer } =
    opened?.initialRequiredFieldValues ?? {}
  const isInTruck = device.connectedTo && vehicle
  return {
    ...(eld.hrLatitude === null && latitude !== undefined && { latitude, longitude }),
    ...(!isInTruck &&
      loggerRemoteId !== undefined && { loggerRemoteId, vehicleRemoteId, vehicleOdometer }),
  }
}

const toForm = (
  { name, responses }: FormSubmission,
  copies: ReadonlyMap<unknown, string> = new Map(),
) =>
  new Form({
    name,
    responses: Object.entries(responses).map(([name, { value, ...response }]) => {
      const path = copies.get(value)
      return new FormResponse({ name, ...response, value: path ? { path } : value })
    }),
  })

const reportForm =
  (
    { hash, taskId, type }: TripWorkflowEvent,
    workflowRemoteId: string | null,
    opened: ActiveForm | null,
  ): AsyncAction =>
  async ({ dispatch, getState }) => {
    dispatch({ type: TASK_ENDED, taskId })
    if (!opened?.form || !getState().carrier?.isMessagingEnabled) return
    const attributes = {
      workflow_id: workflowRemoteId,
      workflow_event_hash: hash,
      workflow_event_type: type,
    }
    const text = `Form "${opened.taskTitle}" has been completed.`
    await dispatch(sendMessage(null, { text, attributes }))
  }
