import { openTask } from 'app/actions/tripWorkflow'
import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import { useAppDispatch } from 'app/ui/hooks/store'
import { useCallback } from 'react'

/** Callbacks that open the screens for a trip's tasks. */
export interface TaskExits {
  onTripConfig: () => unknown
  onDVIR: () => unknown
  onTaskForm: () => unknown
}

/** Returns a function that starts a task and opens its screen, if it has one. */
export function useOpenTask({ onTripConfig, onDVIR, onTaskForm }: TaskExits) {
  const dispatch = useAppDispatch()
  return useCallback(
    async (task: TripWorkflowTask) => {
      const screen = await dispatch(openTask(task))
      const exits = { trip_config: onTripConfig, dvir: onDVIR, form: onTaskForm }
      return screen && exits[screen]()
    },
    [dispatch, onTripConfig, onDVIR, onTaskForm],
  )
}
