/*
 * Draws the card for a task that the driver can start now. The prompt type selects the texts, and
 * the task supplies the icon, sometimes the title, and whether it may be skipped. The task's
 * requirements are checked against the current surroundings; if one is missing, the start button
 * is disabled and a warning says what is needed and for what.
 */
import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import {
  findMissingRequirement,
  type MissingRequirement,
} from 'app/models/tripWorkflow/taskRequirements'
import type { TaskPromptType } from 'app/models/tripWorkflow/tripPrompt'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { RequirementWarning } from 'app/ui/screens/shared/tripStep/RequirementWarning'
import { useSurroundings } from 'app/ui/screens/shared/tripStep/useSurroundings'
import { MapCard, MapCardButton } from './MapCard'
import { TaskIcon } from './TaskIcon'

interface TaskPopupProps {
  type: TaskPromptType
  task: TripWorkflowTask
  onStart: PressAction
  onTrip: PressAction
}

/** Offers the next task before the trip or at a stop. */
export function TaskPopup({ type, task, onStart, onTrip }: TaskPopupProps) {
  const missing = findMissingRequirement(task, useSurroundings())
  // The default applies only to types without a title below, which is just 'form'. The other two
  // keep their fixed titles, whatever the task is called.
  const { title = task.title ?? '', text, button, purpose } = texts[type]
  // Only forms can be optional. The trip configuration and the inspection keep their own text even
  // if the task isn't marked as required.
  const isOptional = type === 'form' && !task.required
  return (
    <MapCard
      icon={<TaskIcon name={task.icon} />}
      title={title}
      text={isOptional ? optionalText : text}
    >
      {isOptional && <MapCardButton isOutlined text="REVIEW YOUR TRIP" onPress={onTrip} />}
      <MapCardButton text={button} disabled={missing !== null} onPress={onStart} />
      {missing && <RequirementWarning text={`Need ${needs[missing]} ${purpose}`} />}
    </MapCard>
  )
}

const optionalText =
  'This form is optional. You may start it when you are ready or review your trip to see if there are other tasks that are ready to be started.'

interface PopupTexts {
  /** If missing, the task's own title is used. */
  title?: string
  text: string
  button: string
  /** Ends the sentence about what is missing, as in "Need Vehicle Connection to Configure Trip". */
  purpose: string
}

/**
 * The Record type makes the compiler demand an entry for each prompt type, so a new type can't be
 * left without texts.
 */
const texts: Record<TaskPromptType, PopupTexts> = {
  tripConfiguration: {
    title: 'Trip Configuration',
    text: 'You must configure your trip before starting it.',
    button: 'START FORM',
    purpose: 'to Configure Trip',
  },
  preTripDvir: {
    title: 'Pre-trip Driver Vehicle\nInspection Report (DVIR)',
    text: 'Start your inspection whenever you are ready.',
    button: 'START INSPECTION',
    purpose: 'for Pre-trip DVIR',
  },
  form: {
    text: 'Start this form when you are ready.',
    button: 'START FORM',
    purpose: 'to Complete the Form',
  },
}

/**
 * Forms the middle of the warning. If both are missing for a form, it reads "Need Vehicle and
 * Location to Complete the Form".
 */
const needs: Record<MissingRequirement, string> = {
  vehicle: 'Vehicle Connection',
  location: 'Location from Device',
  both: 'Vehicle and Location',
}
