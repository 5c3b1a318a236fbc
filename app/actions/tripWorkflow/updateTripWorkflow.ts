import { needsSync } from 'app/actions/sync'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { SyncResources } from 'app/models/syncResources'
import type { ActionContext, AsyncAction, FunctionAction, State } from 'app/types'
import { TripWorkflowUpdater } from './TripWorkflowUpdater'
import { SET_ACTIVE_WORKFLOW, SET_DEFAULT_WORKFLOW } from './types'

type Update<T> = (updater: TripWorkflowUpdater) => T | Promise<T>

const logger = getLogger('app.actions.tripWorkflow')

/**
 * Changes the trip being driven, or the default workflow if there is none. Always use this function
 * to change a trip. Everything that `update` does is committed together or not at all, and the
 * store changes afterward. `update` may only wait for `updater.tx`, because all other transactions
 * are waiting for it.
 */
export const updateActiveTripWorkflow = <T>(update: Update<T>) =>
  updateTripWorkflow(update, ({ activeWorkflow }) => activeWorkflow, SET_ACTIVE_WORKFLOW)

/** Changes the workflow for tasks that the driver can do without a trip. */
export const updateDefaultTripWorkflow = <T>(update: Update<T>) =>
  updateTripWorkflow(update, ({ defaultWorkflow }) => defaultWorkflow, SET_DEFAULT_WORKFLOW)

const updateTripWorkflow =
  <T>(
    update: Update<T>,
    select: (state: State['tripWorkflow']) => TripWorkflowUpdater['workflow'],
    type: typeof SET_ACTIVE_WORKFLOW,
  ): AsyncAction<T> =>
  async context => {
    let updater: TripWorkflowUpdater
    return context.db.dispatch(
      async tx => {
        const state = context.getState()
        updater = new TripWorkflowUpdater(tx, state, select(state.tripWorkflow))
        const result = await update(updater)
        await updater.save()
        return result
      },
      // The next transaction starts from what this puts into the store.
      { onSuccess: async () => publish(updater, type, context) },
    )
  }

function publish(
  { initialWorkflow, state, successActions, workflow }: TripWorkflowUpdater,
  type: typeof SET_ACTIVE_WORKFLOW,
  { dispatch, getState }: ActionContext,
) {
  // If the driver has logged out in the meantime, the rows are loaded at the next login.
  if (getState().user?.id !== state.user?.id) return
  if (workflow !== initialWorkflow) {
    if (!workflow?.isInProgress) {
      logger.info(`clearing synced workflow=${workflow?.id} status=${workflow?.status}`)
    } else if (!initialWorkflow) {
      logger.info(`starting workflow=${workflow.id} remoteId=${workflow.remoteId}`)
    }
    dispatch({ type, workflow: workflow?.isInProgress ? workflow : null })
    if (workflow?.hasUnsentEvents) dispatch(needsSync([SyncResources.UPLOAD_TRIP_WORKFLOW_EVENTS]))
  }
  // The change is committed, so the caller must not see a failure and repeat it.
  const follow = async (action: unknown) => dispatch(action as FunctionAction<unknown>)
  for (const action of successActions) {
    follow(action).catch(error => {
      logger.error(`action after a trip update failed, error=${describeError(error)}`)
    })
  }
}
