/*
 * Renders the parts as touchable rows under a heading and reports the label of the pressed one.
 * Long lists appear in two passes, so that the first rows show up sooner. Which rows are marked is
 * decided by the caller.
 */
import type { DVIRUnit } from 'app/models/vehicleInspection/dvirConstants'
import { FontAwesomeIcon, IonIcon } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { useDeferredValue } from 'react'
import { StyleSheet, Text, View } from 'react-native'

interface UnitListProps {
  title: string
  units: readonly DVIRUnit[]
  /** The labels of parts with known defects. */
  marked: ReadonlySet<string | null>
  onPress: (label: string) => unknown
}

/** Lists parts of a truck or trailer to choose from. */
export function UnitList({ title, units, marked, onPress }: UnitListProps) {
  // Render the parts that the driver doesn't see yet after the rest.
  const count = useDeferredValue(units.length, firstCount)
  return (
    <View>
      <Text role="heading" aria-live="polite" style={styles.title}>
        {title}
      </Text>
      {units.slice(0, count).map(({ key, label }) => {
        // Matched by label and not by key, so parts with equal labels are marked together. A null
        // in the set matches no row.
        const isMarked = marked.has(label)
        return (
          <TouchableOpacity
            key={key}
            aria-label={isMarked ? `${label}, defect added` : label}
            onPress={() => onPress(label)}
            style={styles.row}
          >
            {isMarked && (
              <IonIcon name="md-checkbox" size={16 * scaleFactor} color={Colors.goldColor} />
            )}
            <Text style={[screenStyles.text, styles.label, isMarked && CommonStyles.goldColor]}>
              {label}
            </Text>
            <FontAwesomeIcon
              name="chevron-right"
              size={12 * scaleFactor}
              color={Colors.offWhiteColor}
            />
          </TouchableOpacity>
        )
      })}
    </View>
  )
}

/**
 * The first render shows at most this many rows. Of 30 parts, 12 appear first and the other 18 in
 * a deferred render. A list of 8 is complete at once, because `slice` stops at its end.
 */
const firstCount = 12

const styles = StyleSheet.create({
  title: { ...bold('smallText', Colors.lightGrayTextColor), paddingVertical: 6 * scaleFactor },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8 * scaleFactor,
    minHeight: 48 * scaleFactor,
    borderBottomWidth: scaleFactor,
    borderColor: Colors.dividerColor,
  },
  label: { flex: 1 },
})
