import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import type { AsyncAction } from 'app/types'
import { withBusyFlag } from '../busy'
import { cancelActiveTask, completeTask, skipTask } from './endTask'
import { startTask, UnusableTaskError } from './startTask'

type TaskScreen = 'form' | 'dvir' | 'trip_config'

/**
 * Starts a task and returns the screen for it. A task that needs no screen is completed right away.
 * A task that this phone can't show is skipped, and the error says so.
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
      // Otherwise, the task would stay active without a screen, and couldn't be started again.
      await dispatch(cancelActiveTask())
      throw error
    }
    return null
  }

/**
 * Skips a task that only the office could fix, because the driver would be stuck at this stop until
 * then.
 */
const leaveOut =
  ({ id, title }: TripWorkflowTask, { message }: UnusableTaskError): AsyncAction<never> =>
  async ({ dispatch }) => {
    await dispatch(endUnderCover(skipTask(id, `[system-message] ${message}`)))
    throw new Error(
      `This phone cannot show the task "${title ?? id}". You can go on without it. Please tell your carrier's office.`,
    )
  }

/**
 * Shows the busy spinner while a task ends. The next task appears in the same place, so the spinner
 * catches the second tap if the driver taps twice.
 */
const endUnderCover = (end: AsyncAction) => withBusyFlag('COMPLETING TASK', end)
