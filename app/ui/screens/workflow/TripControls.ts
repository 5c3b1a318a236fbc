import type { TripWorkflowConfig } from 'app/models/ModelRegistry'
import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import { createContext } from 'react'

/** Something that the driver has to confirm or know first. */
export interface Question {
  text: string
  title?: string
  /** True for a red warning sign instead of a yellow one. */
  isSerious?: boolean
  /** If missing, "OK" is the only button. */
  answers?: { no: string; yes: string; onYes: () => unknown }
}

/** Functions that the trip screen provides to its cards. They stay the same to avoid re-renders. */
export interface TripControls {
  ask: (question: Question) => void
  /** Runs the action, and shows the driver an error if it fails. */
  attempt: (action: () => unknown) => Promise<void>
  /** Opens the task, unless something that it requires is missing. */
  openTask: (task: TripWorkflowTask) => unknown
  onGoToDashboard: () => unknown
  onDetails: (tripConfig: TripWorkflowConfig, tripStop: { waypointId: string }) => unknown
}

export const TripControlsContext = createContext<TripControls>(null!)
