/*
 * Supplies the trip's cards with one set of functions, and draws the questions and failures that
 * these lead to. A question is stored with the place in the trip where it was asked, and is shown
 * only while the trip is still there. A task opens only if nothing that it requires is missing.
 */
import {
  findMissingRequirement,
  type MissingRequirement,
} from 'app/models/tripWorkflow/taskRequirements'
import { getActiveTrip } from 'app/reducers/tripWorkflow'
import type { State } from 'app/types'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppSelector } from 'app/ui/hooks/store'
import { type TaskExits, useOpenTask } from 'app/ui/screens/shared/tripStep/useOpenTask'
import { getSurroundings } from 'app/ui/screens/shared/tripStep/useSurroundings'
import { useMemo, useState } from 'react'
import { useStore } from 'react-redux'
import { QuestionPrompt } from './QuestionPrompt'
import type { Question, TripControls } from './TripControls'

type Exits = TaskExits & Pick<TripControls, 'onGoToDashboard' | 'onDetails'>

/** Returns the functions that the trip screen provides to its cards, and their prompts. */
export function useTripControls({ onGoToDashboard, onDetails, ...taskExits }: Exits) {
  const store = useStore<State>()
  const { prompt: failure, attempt } = useNotice()
  const [asked, setAsked] = useState<{ question: Question; place: string } | null>(null)
  const place = useAppSelector(getPlace)
  const open = useOpenTask(taskExits)
  // The functions read the store when they are called instead of subscribing to it. So this object
  // stays the same while the trip changes, and cards that use it needn't redraw for its sake.
  const controls = useMemo<TripControls>(() => {
    const ask = (question: Question) => setAsked({ question, place: getPlace(store.getState()) })
    return {
      ask,
      attempt,
      openTask(task) {
        // Checked at the press, so a vehicle that connected a moment ago already counts.
        const missing = findMissingRequirement(task, getSurroundings(store.getState()))
        return missing ? ask({ isSerious: true, ...notices[missing] }) : attempt(() => open(task))
      },
      onGoToDashboard,
      onDetails,
    }
  }, [store, attempt, open, onGoToDashboard, onDetails])
  // The office and the co-driver also change the trip. An answer must not count for another step.
  const question = asked?.place === place ? asked.question : null
  const prompts = (
    <>
      <QuestionPrompt question={question} onClose={() => setAsked(null)} />
      {failure}
    </>
  )
  return { controls, prompts }
}

/**
 * Returns text, so that two places can be compared with ===. Moving from step 1 to step 2 changes
 * the last part, and a new version of the trip changes the middle one. Without an active trip, the
 * text is still the same each time.
 */
function getPlace(state: State) {
  const { id, config, progress } = getActiveTrip(state) ?? {}
  return `${id} ${config?.version} ${progress?.activeStepIndex}`
}

/**
 * Each missing requirement needs its own notice here, or the code doesn't compile.
 */
const notices: Record<MissingRequirement, Pick<Question, 'title' | 'text'>> = {
  vehicle: {
    title: 'Need Vehicle Connection',
    text: 'You cannot perform this task without a connected vehicle. Please connect to your vehicle first.',
  },
  location: {
    title: 'Need Location',
    text: 'You cannot perform this task without location information from your device.',
  },
  both: {
    title: 'Need Vehicle & Location',
    text: 'You cannot perform this task either without a connected vehicle or without location information from your device.',
  },
}
