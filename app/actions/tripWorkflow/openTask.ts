import { assert } from 'app/core/assert'
import type { TripWorkflowTask } from 'app/models/trips/TripWorkflowTask'
import type { AsyncAction } from 'app/types'
import { withBusyFlag } from '../busy'
import { cancelActiveTask, completeTask } from './endTask'
import { startTask } from './startTask'

/** Starts a task and gives the screen on which the driver does it. One that needs none is done then. */
export const openTask =
  ({ id, type }: TripWorkflowTask): AsyncAction<'form' | 'dvir' | 'trip_config' | null> =>
  async ({ dispatch, getState }) => {
    assert(
      type === 'form' || type === 'dvir' || type === 'trip_config',
      'This task needs a newer version of the application.',
    )
    await dispatch(startTask(id))
    const form = getState().tripWorkflow.activeForm?.form
    if (type !== 'form' || (form && !form.autosubmit)) return type
    const submission = form ? { name: form.name, responses: {} } : null
    try {
      // The next task is offered in the same place: the cover catches the second of two quick taps.
      await dispatch(withBusyFlag('COMPLETING TASK', completeTask(id, submission)))
    } catch (error) {
      // Else it would stay at hand without a screen, and nobody could start it again.
      await dispatch(cancelActiveTask())
      throw error
    }
    return null
  }
