import { cancelActiveTask, endTrip } from 'app/actions/tripWorkflow'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { findCurrentStep } from 'app/models/tripWorkflow/currentStep'
import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import { chooseTripPrompt, findTaskToOffer } from 'app/models/tripWorkflow/tripPrompt'
import type { TripProgressStep } from 'app/models/tripWorkflow/tripSteps'
import { TripTaskTypes, TripWorkflowStatus } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { getActiveTrip } from 'app/reducers/tripWorkflow'
import type { State } from 'app/types'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { RouteContext } from 'app/ui/navigation/RouteContext'
import { type TaskExits, useOpenTask } from 'app/ui/screens/shared/tripStep/useOpenTask'
import { use, useEffect, useState } from 'react'
import { useStore } from 'react-redux'
import { MapCard, MapCardButton } from './MapCard'
import { StartDrivingPopup } from './StartDrivingPopup'
import { TaskIcon } from './TaskIcon'
import { TaskPopup } from './TaskPopup'

export interface TripPopupProps extends TaskExits {
  mapShown: boolean
  onTrip: () => unknown
}

/** Offers the next step of the trip, unless the driver is already working on it. */
export function TripPopup({ mapShown, onTrip, ...exits }: TripPopupProps) {
  const dispatch = useAppDispatch()
  const trip = useAppSelector(getActiveTrip)
  const hasQueue = useAppSelector(({ tripWorkflow }) =>
    tripWorkflow.tripQueue.some(({ status }) => status !== TripWorkflowStatus.Canceled),
  )
  const isAtWork = useAppSelector(({ tripWorkflow }) => tripWorkflow.activeTaskId !== null)
  const isNavigating = useAppSelector(({ mapping }) => mapping.isNavigating)
  const { prompt: failure, attempt } = useNotice()
  const openTask = useOpenTask(exits)
  useForgottenTask()
  const prompt = chooseTripPrompt(trip, hasQueue, useOfferedTask(trip))

  const getPopup = () => {
    if (!prompt || isAtWork) return null
    switch (prompt.type) {
      case TripTaskTypes.NewTrip:
        return (
          <MapCard
            icon={<TaskIcon name="new_trip" />}
            title="You Got a New Trip!"
            text="Review your trip, get started, and get ready to get back on the road."
          >
            <MapCardButton text="REVIEW YOUR TRIP" onPress={onTrip} />
          </MapCard>
        )
      case TripTaskTypes.EndTrip:
        return (
          <MapCard
            icon={<TaskIcon name="end_trip" />}
            title="End Trip"
            text="End your trip and go to the next trip or go home."
          >
            <MapCardButton text="END TRIP" onPress={() => attempt(() => dispatch(endTrip()))} />
          </MapCard>
        )
      case TripTaskTypes.StartDriving:
        // The guidance of the previous drive may still be ending.
        if (!mapShown || isNavigating) return null
        return <StartDrivingPopup {...prompt} trip={trip!} attempt={attempt} onTrip={onTrip} />
      default:
        return (
          <TaskPopup
            {...prompt}
            onStart={() => attempt(() => openTask(prompt.task))}
            onTrip={onTrip}
          />
        )
    }
  }
  return (
    <>
      {getPopup()}
      {failure}
    </>
  )
}

/**
 * Cancels the active task once the dashboard is visible again. A notification may have taken the
 * driver away from its form, so the task has to be offered again.
 */
function useForgottenTask() {
  const { getState } = useStore<State>()
  const dispatch = useAppDispatch()
  const isCovered = use(RouteContext)?.isCovered ?? false
  useEffect(() => {
    if (!isCovered && getState().tripWorkflow.activeTaskId !== null) dispatch(cancelActiveTask())
  }, [isCovered, getState, dispatch])
}

interface Offer {
  step: TripProgressStep | null
  task: TripWorkflowTask | null
  /** IDs of the optional tasks that have been offered so far. */
  offeredIds: ReadonlySet<string>
}

/**
 * Returns the task to offer at the current step of the trip. It stays the same until the driver has
 * done something there.
 */
function useOfferedTask(trip: TripWorkflow | null) {
  const [offer, setOffer] = useState<Offer>({ step: null, task: null, offeredIds: new Set() })
  const step = findCurrentStep(trip)
  if (step === offer.step) return offer.task
  const task = step && findTaskToOffer(step, trip!.config, offer.offeredIds)
  const offeredIds =
    task && !task.required ? new Set(offer.offeredIds).add(task.id) : offer.offeredIds
  setOffer({ step, task, offeredIds })
  return task
}
