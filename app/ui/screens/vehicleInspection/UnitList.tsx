import type { DVIRUnit } from 'app/models/inspection/dvirConstants'
import { IonIcon } from 'app/ui/components/GlyphIcons'
import { ChevronRightIcon } from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface UnitListProps {
  title: string
  units: readonly DVIRUnit[]
  /** The labels of those that are known to be broken. */
  marked: ReadonlySet<string | null>
  onPress: (label: string) => unknown
}

/** Parts of a truck or trailer to choose from. */
export const UnitList = ({ title, units, marked, onPress }: UnitListProps) => (
  <View>
    <Text role="heading" aria-live="polite" style={styles.title}>
      {title}
    </Text>
    {units.map(({ key, label }) => {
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
          <ChevronRightIcon tintColor={Colors.offWhiteColor} />
        </TouchableOpacity>
      )
    })}
  </View>
)

const styles = StyleSheet.create({
  title: {
    ...CommonStyles.sansBold,
    paddingVertical: 6 * scaleFactor,
    color: Colors.lightGrayTextColor,
    fontSize: Scaling.fontSizes.smallText,
  },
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
