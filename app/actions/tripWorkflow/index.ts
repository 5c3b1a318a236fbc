import { getLogger } from 'app/core/logging'
import type { AsyncAction } from 'app/types'
import { SET_TASK_FORM_CURRENT_PAGE, TASK_ENDED } from './types'

export { getPosition, getTripFormExecutionContext } from './formContext'
export * from './types'

const logger = getLogger('app.actions.tripWorkflow')

export const setTaskFormCurrentPage = (currentPage: number) => ({
  type: SET_TASK_FORM_CURRENT_PAGE,
  currentPage,
})

/** Ends the task at hand without a record of it. */
export const cancelActiveTask =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { activeTaskId } = getState().tripWorkflow
    logger.debug(`cancelling active task=${activeTaskId}`)
    dispatch({ type: TASK_ENDED, taskId: activeTaskId })
  }
