/*
 * Shows a stop's pin, title, name, address, appointment and customer details, for both the current
 * trip and planned ones. The texts come from the stop itself, except that the appointment also
 * depends on the carrier's time zone in the store. Facts without a value are left out.
 */
import {
  describeAppointment,
  formatAddress,
  getStopName,
  getStopTitle,
} from 'app/models/tripWorkflow/stopTexts'
import type { TripWorkflowWaypoint } from 'app/models/tripWorkflow/TripWorkflowWaypoint'
import { getCarrierZone } from 'app/reducers/carrier'
import { useAppSelector } from 'app/ui/hooks/store'
import { StopPin } from 'app/ui/screens/shared/tripStep/StopPin'
import { bold, Colors, plain, scaleFactor } from 'app/ui/theme'
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'

/**
 * Leaving out title, or passing undefined, selects the title made from the stop. The cards of a
 * planned trip rely on this for the stops between the first and the last.
 */
interface StopFactsProps {
  stop: TripWorkflowWaypoint
  /** Shown instead of the kind of stop. */
  title?: string
  /** True on a white card. */
  isLight?: boolean
  /**
   * The cards of the active trip set this. Planned trips leave it out, so their cards don't show
   * the customer's notes.
   */
  showsInstructions?: boolean
}

/** Shows what the driver has to know about a stop before arriving there. */
export const StopFacts = memo(function StopFacts({
  stop,
  title = getStopTitle(stop),
  isLight = false,
  showsInstructions = false,
}: StopFactsProps) {
  // Read here and not passed in, so a change of the zone re-renders the facts even though memo
  // sees the same props.
  const carrierZone = useAppSelector(getCarrierZone)
  const appointment = describeAppointment(stop, carrierZone)
  // This is false on a dark card. React Native ignores false in a style array, so the texts keep
  // their own color.
  const color = isLight && styles.dark
  return (
    <View style={styles.facts}>
      <View style={styles.head}>
        <StopPin marker={stop.marker} />
        <View style={styles.fill}>
          <Text style={[styles.kind, color]}>{title}</Text>
          <Text role="heading" style={[styles.name, color]}>
            {getStopName(stop)}
          </Text>
        </View>
      </View>
      {stop.address && <Text style={[styles.text, color]}>{formatAddress(stop.address)}</Text>}
      <View style={styles.columns}>
        <Fact title="APPOINTMENT" text={appointment} isLight={isLight} />
        <Fact title="CUSTOMER HOURS" text={stop.customerHours} isLight={isLight} />
      </View>
      {showsInstructions && (
        <Fact title="CUSTOMER INSTRUCTIONS" text={stop.customerNotes} isLight={isLight} />
      )}
    </View>
  )
})

interface FactProps {
  title: string
  text: string | null
  isLight: boolean
}

function Fact({ title, text, isLight }: FactProps) {
  // Covers both null and an empty text. When only one of the two columns has a text, it takes the
  // full width.
  if (!text) return null
  return (
    <View style={styles.fact}>
      <Text
        maxFontSizeMultiplier={largestTitle}
        style={[styles.factTitle, isLight && styles.darkTitle]}
      >
        {title}
      </Text>
      <Text style={[styles.text, isLight && styles.dark]}>{text}</Text>
    </View>
  )
}

/** The largest text scale of the titles. Two of them are next to each other. */
export const largestTitle = 1.5

/**
 * Both columns have flex 1, so they are equally wide and a long text wraps inside its own half.
 */
const styles = StyleSheet.create({
  facts: { gap: 8 * scaleFactor },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 * scaleFactor },
  fill: { flex: 1 },
  kind: bold('smallText'),
  name: bold('largeText'),
  text: plain('normalText'),
  columns: { flexDirection: 'row', gap: 12 * scaleFactor },
  fact: { flex: 1 },
  factTitle: bold('smallerText', Colors.lightGrayTextColor),
  dark: { color: Colors.textColor },
  darkTitle: { color: Colors.mediumGrayColor },
})
