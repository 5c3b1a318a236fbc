import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import type { AsyncAction } from 'app/types'
import { withBusyFlag } from '../busy'
import { cancelActiveTask, completeTask, skipTask } from './endTask'
import { startTask, UnusableTaskError } from './startTask'

type TaskScreen = 'form' | 'dvir' | 'trip_config'

/**
 * Starts a task and gives the screen on which the driver does it. One that needs none is done then. One that
 * this phone can't show is left out, and the failure says so.
 */
export const openTask =
  (task: TripWorkflowTask): AsyncAction<TaskScreen | null> =>
  async ({ dispatch, getState }) => {
    const { id, type } = task
    try {
      await dispatch(startTask(id))
    } catch (error) {
      if (error instanceof UnusableTaskError) await dispatch(leaveOut(task, error))
      throw error
    }
    const form = getState().tripWorkflow.activeForm?.form
    if (type !== 'form' || (form && !form.autosubmit)) return type as TaskScreen
    const submission = form ? { name: form.name, responses: {} } : null
    try {
      await dispatch(endUnderCover(completeTask(id, submission)))
    } catch (error) {
      // Else it would stay at hand without a screen, and nobody could start it again.
      await dispatch(cancelActiveTask())
      throw error
    }
    return null
  }

/** Nobody but the office could mend it, and until then the driver would stand at that stop. */
const leaveOut =
  ({ id, title }: TripWorkflowTask, { message }: UnusableTaskError): AsyncAction<never> =>
  async ({ dispatch }) => {
    await dispatch(endUnderCover(skipTask(id, `[system-message] ${message}`)))
    throw new Error(
      `This phone cannot show the task "${title ?? id}". You can go on without it. Please tell your carrier's office.`,
    )
  }

/** The next task is offered in the same place: the cover catches the second of two quick taps. */
const endUnderCover = (end: AsyncAction) => withBusyFlag('COMPLETING TASK', end)
