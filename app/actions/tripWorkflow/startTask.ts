/*
 * Makes a task the active one, together with the form or screen data it needs. startTask checks
 * the location and the vehicle, createActiveForm turns the task's properties into an ActiveForm,
 * and TASK_STARTED hands the result to the store. That dispatch comes last, so a failed start
 * doesn't change the active task. Only a failure to build the form becomes an UnusableTaskError,
 * which makes openTask skip the task.
 */
import { assert } from 'app/core/assert'
import { toError } from 'app/core/errors'
import { type ActiveForm, openForm } from 'app/models/forms/ActiveForm'
import { type FormConfig, TripWorkflowForm } from 'app/models/forms/TripWorkflowForm'
import { findCurrentStop, getTaskOrigin } from 'app/models/tripWorkflow/currentStep'
import {
  TripWorkflowDVIR,
  type TripWorkflowTask,
  TripWorkflowTripConfig,
} from 'app/models/tripWorkflow/TripWorkflowTask'
import type { AsyncAction } from 'app/types'
import { getRequiredFieldValues } from '../document/requiredFieldValues'
import { getTripFormExecutionContext } from './formContext'
import { TASK_STARTED } from './types'

/** Thrown if the app is too old for a task, or if the office has made a mistake in it. */
export class UnusableTaskError extends Error {
  override name = 'UnusableTaskError'
}

/** Opens a task. Throws if something that the task requires is unknown. */
export const startTask =
  (taskId: string): AsyncAction =>
  async ({ dispatch, getState }) => {
    const state = getState()
    const { activeWorkflow } = state.tripWorkflow
    assert(activeWorkflow, 'cannot start a task without an active workflow')
    const task = activeWorkflow.config.findTask(taskId)
    assert(task, `task ${taskId} not found`)
    // The checks below test whether a key is present, not its value, so a key that holds null
    // would count as known.
    const known = getRequiredFieldValues(state, task)
    const name = `Trip task ${taskId} type ${task.type}`
    assert(
      !task.requiresLocation || 'latitude' in known,
      `${name} requires location but it is currently unavailable.`,
    )
    assert(
      !task.requiresVehicle || 'vehicleRemoteId' in known,
      `${name} requires vehicle but currently there is no connected device or vehicle.`,
    )
    // Stays outside the `try`, because an error here isn't the task's fault and must not get it
    // skipped.
    const context = getTripFormExecutionContext(state)
    const common = {
      taskTitle: task.title,
      origin: getTaskOrigin(activeWorkflow),
      waypoint: findCurrentStop(activeWorkflow),
      initializationTime: Temporal.Now.instant(),
      requiresLocation: Boolean(task.requiresLocation),
      requiresVehicle: Boolean(task.requiresVehicle),
      initialRequiredFieldValues: known,
    }
    let activeForm: ActiveForm | null
    try {
      activeForm = createActiveForm(task, context, common)
    } catch (cause) {
      // Keeps the original message, since openTask sends it to the office as the reason for the
      // skip.
      throw new UnusableTaskError(toError(cause).message, { cause })
    }
    dispatch({ type: TASK_STARTED, taskId, activeForm })
  }

function createActiveForm(
  { type, properties }: TripWorkflowTask,
  context: ReturnType<typeof getTripFormExecutionContext>,
  common: Partial<ActiveForm>,
): ActiveForm | null {
  if (type === 'form' && properties) {
    const form = TripWorkflowForm.fromConfig(properties as typeof properties & FormConfig)
    return openForm(form, form.getInitialValues(context), common)
  }
  if (type === 'dvir') {
    const dvir = TripWorkflowDVIR.fromConfig(properties ?? {})
    // The order of the spreads matters: `common` replaces the defaults, and the last entry wins
    // over both. A task with `requiresVehicle: false` therefore still ends up with true here,
    // although startTask has let it open without a vehicle.
    return { ...withoutForm, ...common, dvir, formName: dvir.formName, requiresVehicle: true }
  }
  if (type === 'trip_config') {
    const tripConfig = TripWorkflowTripConfig.fromConfig(properties ?? {})
    const { formName } = tripConfig
    return { ...withoutForm, ...common, tripConfig, formName, requiresVehicle: true }
  }
  // A form task without properties also gets here and passes. Its null makes openTask complete it
  // at once, without a submission.
  assert(type === 'form', `unsupported task type=${type}`)
  return null
}

/** For tasks that have their own screens. */
const withoutForm: ActiveForm = {
  form: null,
  pages: [],
  currentPage: 1,
  formName: null,
  title: null,
  icon: null,
  initialValues: {},
  validFields: new Set(),
  initializationTime: null,
  requiresLocation: false,
  requiresVehicle: false,
  initialRequiredFieldValues: {},
}
