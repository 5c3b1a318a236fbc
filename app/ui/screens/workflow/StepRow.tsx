/*
 * Picks the card or row that fits a step's type, and re-renders it only when something it shows
 * has changed. The trip is compared by id and config alone, so new progress reaches a row only
 * through the other props, which are compared by identity.
 */
import type { TripWorkflow } from 'app/models/ModelRegistry'
import type { ShownStep } from 'app/models/tripWorkflow/tripTimeline'
import { memo } from 'react'
import { DriveRow } from './DriveRow'
import { PreTripCard, StopCard } from './StepCards'

interface StepRowProps extends ShownStep {
  trip: TripWorkflow
  showsCompleted: boolean
}

/**
 * Shows one step of the trip. Most actions change only one or two steps; `memo` skips the others.
 */
export const StepRow = memo(
  function StepRow({ trip, showsCompleted, ...shown }: StepRowProps) {
    // A separate constant lets the type checks narrow it. Spreading it back into shown gives each
    // card the step type it expects.
    const { step } = shown
    const common = { trip, showsCompleted }
    if (step.type === 'pretrip') return <PreTripCard {...common} shown={shown} />
    if (step.type === 'stop') return <StopCard {...common} shown={{ ...shown, step }} />
    return <DriveRow {...common} shown={{ ...shown, step }} />
  },
  ({ trip: last, ...a }, { trip, ...b }) =>
    last.id === trip.id &&
    last.config === trip.config &&
    Object.keys(a).every(key => a[key as keyof typeof a] === b[key as keyof typeof b]),
)
