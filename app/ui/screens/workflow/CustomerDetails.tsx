/*
 * Shows a read-only page about one stop of a trip. The caller passes the trip's plan and the id of
 * the stop; the stop is looked up on each render and its texts are formatted by shared helpers.
 * The appointment also needs the carrier's time zone, which comes from the store. Fixed sections
 * come first, followed by whatever extra properties the dispatcher's data contains, all drawn by
 * the same small component.
 */
import type { TripWorkflowConfig } from 'app/models/ModelRegistry'
import {
  describeAppointment,
  formatAddress,
  getStopName,
  getStopTitle,
} from 'app/models/tripWorkflow/stopTexts'
import { getCarrierZone } from 'app/reducers/carrier'
import { cancelButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, scaleFactor, semibold } from 'app/ui/theme'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { ProNumber } from './ProNumber'
import { largestTitle } from './StopFacts'

interface CustomerDetailsProps {
  tripConfig: TripWorkflowConfig
  /**
   * The id is looked up in `tripConfig`, so both must belong to the same trip.
   */
  tripStop: { waypointId: string }
  onClose: () => unknown
}

/** Shows everything that the trip's plan says about a stop. */
export function CustomerDetails({ tripConfig, tripStop, onClose }: CustomerDetailsProps) {
  const carrierZone = useAppSelector(getCarrierZone)
  // The plan may have no stop with this id. That's why the code below uses optional chaining: the
  // page still opens, with its titles but without details.
  const stop = tripConfig.findWaypoint(tripStop.waypointId)
  return (
    <Screen
      header={{ left: { ...cancelButton(onClose), text: 'CLOSE' }, title: 'CUSTOMER DETAILS' }}
    >
      <ScrollView contentContainerStyle={[screenStyles.column, styles.body]}>
        <ProNumber text={stop?.proNumber ?? null} />
        <View>
          <Text style={styles.kind}>{getStopTitle(stop)}</Text>
          <Text role="heading" style={styles.name}>
            {getStopName(stop)}
          </Text>
          {stop?.address && <Text style={screenStyles.text}>{formatAddress(stop.address)}</Text>}
        </View>
        <Item title="CONTACT" lead={stop?.contact?.name} text={stop?.contact?.phoneNumber} />
        <View style={styles.columns}>
          <View style={styles.column}>
            <Item title="APPOINTMENT" text={stop && describeAppointment(stop, carrierZone)} />
          </View>
          <View style={styles.column}>
            <Item title="CUSTOMER HOURS" text={stop?.customerHours} />
          </View>
        </View>
        <Item title="CUSTOMER INSTRUCTIONS" text={stop?.customerNotes} />
        <Item title="ADDITIONAL LOAD NOTES" text={stop?.dispatchNotes} />
        {stop?.dispatchProperties.map(({ title, value }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two can have the same title
          <Item key={index} title={title?.toUpperCase()} text={value} />
        ))}
      </ScrollView>
    </Screen>
  )
}

interface ItemProps {
  /**
   * Undefined for an extra property that has no title; its text then stands alone.
   */
  title: string | undefined
  /** Emphasized, above the text. */
  lead?: string | null
  text: string | null | undefined
}

/**
 * Leaves out a missing lead or text but keeps the title, so a section like CONTACT stays visible
 * even when nothing is known.
 */
const Item = ({ title, lead, text }: ItemProps) => (
  <View>
    {title && (
      <Text maxFontSizeMultiplier={largestTitle} style={styles.title}>
        {title}
      </Text>
    )}
    {lead && <Text style={styles.lead}>{lead}</Text>}
    {text && (
      <Text selectable style={screenStyles.text}>
        {text}
      </Text>
    )}
  </View>
)

/**
 * Both columns have `flex: 1`, so appointment and customer hours share the width equally, however
 * long their texts are.
 */
const styles = StyleSheet.create({
  body: { gap: 16 * scaleFactor },
  kind: bold('smallText', Colors.goldColor),
  name: bold('largerText'),
  columns: { flexDirection: 'row', gap: 12 * scaleFactor },
  column: { flex: 1 },
  title: bold('smallerText', Colors.lightGrayTextColor),
  lead: semibold('largeText'),
})
