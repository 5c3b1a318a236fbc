import { openTask } from 'app/actions/tripWorkflow'
import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import { useAppDispatch } from 'app/ui/hooks/store'
import { useCallback } from 'react'

/** The screens on which the driver does the tasks of a trip. */
export interface TaskExits {
  onTripConfig: () => unknown
  onDVIR: () => unknown
  onTaskForm: () => unknown
}

/** Starts a task and leads to its screen, if it has one. */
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
