/*
 * Lists a step's tasks as rows with a dot, a title and sometimes a button. What the rows say is
 * decided by listTasks; this code draws them and handles the presses. A press starts the trip,
 * asks before ending it, or opens the task. The functions for that come from TripControlsContext,
 * whose default is null, so the rows have to be rendered inside its provider.
 */
import { endTrip, startTrip } from 'app/actions/tripWorkflow'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import {
  END_TRIP,
  listTasks,
  type ShownStep,
  START_TRIP,
  type TaskLine,
} from 'app/models/tripWorkflow/tripTimeline'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles, plain, scaleFactor } from 'app/ui/theme'
import { use } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { RailDot } from './RailDot'
import { RowButton } from './RowButton'
import { TripControlsContext } from './TripControls'

interface TaskLinesProps {
  trip: TripWorkflow
  shown: ShownStep
  showsCompleted: boolean
}

/** Lists the tasks of a step, with a button for each task that the driver can do now. */
export function TaskLines({ trip, shown, showsCompleted }: TaskLinesProps) {
  const dispatch = useAppDispatch()
  const { ask, attempt, openTask } = use(TripControlsContext)
  // Other steps don't have to re-render.
  const activeTaskId = useAppSelector(({ tripWorkflow: { activeTaskId } }) =>
    shown.step.taskIds.includes(activeTaskId ?? '') ? activeTaskId : null,
  )
  const lines = listTasks(trip, shown, { showsCompleted, activeTaskId })

  // START_TRIP and END_TRIP are special values in place of a task. Both have to be ruled out
  // before openTask, which expects a real task.
  const press = ({ task }: TaskLine) => {
    if (task === START_TRIP) return attempt(() => dispatch(startTrip(trip.id!)))
    if (task !== END_TRIP) return openTask(task)
    // Nothing is dispatched yet. The trip ends only when the driver presses CONFIRM, and attempt
    // then reports a failure.
    const onYes = () => attempt(() => dispatch(endTrip()))
    ask({ ...lastQuestion, answers: { no: 'CANCEL', yes: 'CONFIRM', onYes } })
  }
  // The position decides the ends of the rail: with three rows, the first hides its upper line and
  // the last its lower one. A single row is both first and last, so its dot stands alone.
  return lines.map((line, index) => {
    // A completed task gets a check in any phase. One that isn't completed gets a minus in a past
    // step and an open ring otherwise. The button is wider from 9 characters on, so "OPTIONAL"
    // with its 8 still gets the narrow one.
    const { key, title, buttonText, isCompleted, isHighlighted } = line
    return (
      <View key={key} style={styles.line}>
        <RailDot
          kind={isCompleted ? 'done' : shown.phase === 'past' ? 'left' : 'open'}
          isLarge={isHighlighted}
          isFirst={index === 0}
          isLast={index === lines.length - 1}
        />
        <Text
          // A long word has to fit beside the button.
          maxFontSizeMultiplier={1.5}
          style={[
            styles.title,
            shown.phase === 'current' && (isHighlighted ? styles.next : styles.later),
            buttonText !== null && CommonStyles.sansBold,
          ]}
        >
          {title}
        </Text>
        {buttonText && (
          <RowButton
            text={buttonText}
            aria-label={getLabel(line)}
            width={buttonText.length > 8 ? 112 * scaleFactor : 92 * scaleFactor}
            {...(buttonText === 'OPTIONAL' && {
              bgColor: Colors.pureWhiteColor,
              viewStyle: styles.optional,
            })}
            onPress={() => press(line)}
          />
        )}
      </View>
    )
  })
}

/**
 * Kept outside the component because it never changes. The answers are added on each press, since
 * onYes needs the current dispatch and attempt.
 */
const lastQuestion = {
  isSerious: true,
  text: 'Please confirm you want to end this trip. This will tell the dispatcher you are ready for the next trip, and move this trip to past trips.',
}

/** Returns a label with the task's title, because several buttons can have the same text. */
const getLabel = ({ task, buttonText, title }: TaskLine) =>
  typeof task === 'string' ? undefined : `${buttonText} ${title}`

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 52 * scaleFactor,
  },
  title: { ...plain('normalText'), flex: 1 },
  optional: { borderWidth: 2 * scaleFactor, borderColor: Colors.goldColor },
  next: { color: Colors.textColor },
  later: { color: Colors.mediumGrayColor },
})
