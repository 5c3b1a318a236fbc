import type { TripWorkflowConfig } from 'app/models/ModelRegistry'
import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import { createContext } from 'react'

/** Something that the driver confirms, or has to know first. */
export interface Question {
  text: string
  title?: string
  /** Its sign is red, not yellow. */
  isSerious?: boolean
  /** Without it there is only "OK". */
  answers?: { no: string; yes: string; onYes: () => unknown }
}

/** What the cards of the trip screen leave to it. They stay the same, so that no card is redrawn. */
export interface TripControls {
  ask: (question: Question) => void
  /** Tells the driver of a failure. */
  attempt: (action: () => unknown) => Promise<void>
  /** Unless something is missing that the task requires. */
  openTask: (task: TripWorkflowTask) => unknown
  onGoToDashboard: () => unknown
  onDetails: (tripConfig: TripWorkflowConfig, tripStop: { waypointId: string }) => unknown
}

export const TripControlsContext = createContext<TripControls>(null!)
