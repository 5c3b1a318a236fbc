/*
 * Builds the cards for the two kinds of steps that have tasks: the work before the trip, and a
 * stop. Both wrap their content in the same Card and hand their props on to TaskLines. The current
 * step gets a white card, so the same flag also has to reach the texts on it to turn them dark.
 */
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { hasDetails } from 'app/models/tripWorkflow/stopTexts'
import { TripWorkflowWaypoint } from 'app/models/tripWorkflow/TripWorkflowWaypoint'
import type { StopStep } from 'app/models/tripWorkflow/tripSteps'
import type { ShownStep } from 'app/models/tripWorkflow/tripTimeline'
import { StopPin } from 'app/ui/screens/shared/tripStep/StopPin'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { DetailsLink } from './DetailsLink'
import { ProNumber } from './ProNumber'
import { StopFacts } from './StopFacts'
import { TaskLines } from './TaskLines'

interface StepCardProps {
  trip: TripWorkflow
  shown: ShownStep
  showsCompleted: boolean
}

/** Shows what to do before the trip. */
export function PreTripCard(props: StepCardProps) {
  const isCurrent = props.shown.phase === 'current'
  return (
    <Card isLight={isCurrent}>
      <View style={styles.head}>
        <StopPin marker="pretrip" />
        <Text role="heading" style={[styles.title, isCurrent && styles.dark]}>
          PRE TRIP
        </Text>
      </View>
      <View>
        <TaskLines {...props} />
      </View>
    </Card>
  )
}

/**
 * Used when the config has no waypoint with the step's id, so the card can still list the step's
 * tasks. It is created once, because a new object in each render would defeat the memo of
 * StopFacts.
 */
const unknownStop = new TripWorkflowWaypoint({ id: '' })

/**
 * The row with the number and the link is left out when the stop has neither, so the card's gap
 * doesn't leave an empty space at the top.
 */
export function StopCard(props: StepCardProps & { shown: { step: StopStep } }) {
  const { trip, shown } = props
  const stop = trip.config.findWaypoint(shown.step.waypointId) ?? unknownStop
  const isCurrent = shown.phase === 'current'
  return (
    <Card isLight={isCurrent}>
      {(stop.proNumber || hasDetails(stop)) && (
        <View style={styles.links}>
          <ProNumber text={stop.proNumber} />
          <DetailsLink text="VIEW DETAILS" stop={stop} config={trip.config} isLight={isCurrent} />
        </View>
      )}
      <StopFacts stop={stop} isLight={isCurrent} showsInstructions />
      <View>
        <TaskLines {...props} />
      </View>
    </Card>
  )
}

/**
 * The gap applies between direct children. That is why the cards put TaskLines in a View of its
 * own: it returns an array, and gaps between its rows would break the rail.
 */
export const Card = ({ isLight = false, children }: { isLight?: boolean; children: ReactNode }) => (
  <View style={[styles.card, isLight && styles.light]}>{children}</View>
)

const styles = StyleSheet.create({
  card: {
    gap: 8 * scaleFactor,
    padding: 12 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  light: { backgroundColor: Colors.pureWhiteColor },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 * scaleFactor },
  links: {
    flexDirection: 'row',
    // With large text, each gets its own line. The driver needs the whole number at the gate.
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 10 * scaleFactor,
  },
  title: bold('largeText'),
  dark: { color: Colors.textColor },
})
