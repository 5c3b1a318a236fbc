import { findMissingRequirement, type MissingRequirement } from 'app/models/trips/taskRequirements'
import type { State } from 'app/types'
import { useNotice } from 'app/ui/components/useNotice'
import { useMemo, useState } from 'react'
import { useStore } from 'react-redux'
import { QuestionPrompt } from './QuestionPrompt'
import type { Question, TripControls } from './TripControls'
import { type TaskExits, useOpenTask } from './useOpenTask'
import { getSurroundings } from './useSurroundings'

type Exits = TaskExits & Pick<TripControls, 'onGoToDashboard' | 'onDetails'>

/** What the cards need of the trip screen, and the prompts that it draws for them. */
export function useTripControls({ onGoToDashboard, onDetails, ...taskExits }: Exits) {
  const store = useStore<State>()
  const { prompt: failure, attempt } = useNotice()
  const [question, ask] = useState<Question | null>(null)
  const open = useOpenTask(taskExits)
  const controls = useMemo<TripControls>(
    () => ({
      ask,
      attempt,
      openTask(task) {
        const missing = findMissingRequirement(task, getSurroundings(store.getState()))
        return missing ? ask({ isSerious: true, ...notices[missing] }) : attempt(() => open(task))
      },
      onGoToDashboard,
      onDetails,
    }),
    [store, attempt, open, onGoToDashboard, onDetails],
  )
  const prompts = (
    <>
      <QuestionPrompt question={question} onClose={() => ask(null)} />
      {failure}
    </>
  )
  return { controls, prompts }
}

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
