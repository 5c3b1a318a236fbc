/*
 * Draws a route's maneuvers as a scrolling list under a title, with an icon and a message instead
 * of rows if there are none. A row gets its text and icon from `composeManeuverInstruction` and
 * formats the distance and time itself. Nothing here holds state: the rows follow the order of the
 * given array.
 */
import { formatDistance, formatTravelTime } from 'app/core/formatTravel'
import type { ListedManeuver } from 'app/services/navigation/types'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { FlatList, StyleSheet, Text, View } from 'react-native'
import { composeManeuverInstruction } from './composeManeuverInstruction'
import { ManeuverIcon } from './ManeuverIcon'

/** Lists the turns of a route. */
export const ManeuverList = ({ maneuvers }: { maneuvers: readonly ListedManeuver[] }) => (
  <FlatList
    data={maneuvers}
    keyExtractor={(_, index) => `${index}`}
    renderItem={({ item }) => <Row maneuver={item} />}
    contentContainerStyle={screenStyles.list}
    ListHeaderComponent={<Text style={styles.title}>Itinerary</Text>}
    ListEmptyComponent={
      <View style={styles.empty}>
        <FontAwesomeIcon name="list-ul" size={32 * scaleFactor} color={Colors.offWhiteColor} />
        <Text style={screenStyles.text}>No itinerary Selected.</Text>
      </View>
    }
  />
)

function Row({ maneuver }: { maneuver: ListedManeuver }) {
  const { instruction, icon } = composeManeuverInstruction(maneuver)
  // The last entry is the arrival.
  const isLast = maneuver.distance === 0
  // The check above goes by distance, as the row isn't told its index. A maneuver with distance 0
  // shows its instruction without the line for distance and time.
  return (
    <View style={styles.row}>
      <View style={styles.icon}>
        <ManeuverIcon turn={icon} size={32 * scaleFactor} />
      </View>
      <View style={styles.texts}>
        <Text style={screenStyles.text}>{instruction}</Text>
        {!isLast && (
          <View style={styles.values}>
            <Text style={styles.value}>{formatDistance(maneuver.distance)}</Text>
            <Text style={styles.value}>{formatTravelTime(maneuver.time, ' ')}</Text>
          </View>
        )}
      </View>
    </View>
  )
}

/**
 * The icon's column is 36 wide for an icon of 32, both scaled, so the texts of the rows start at
 * the same place. `texts` takes the remaining width, which makes a long instruction wrap.
 */
const styles = StyleSheet.create({
  title: bold('largeText'),
  empty: { alignItems: 'center', gap: 10 * scaleFactor, padding: 30 * scaleFactor },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 56 * scaleFactor,
    padding: 8 * scaleFactor,
    borderRadius: 5 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  icon: { width: 36 * scaleFactor, alignItems: 'center' },
  texts: { flex: 1, gap: 2 * scaleFactor },
  values: { flexDirection: 'row', gap: 16 * scaleFactor },
  value: bold('smallText', Colors.greenColor),
})
