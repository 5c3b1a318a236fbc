/*
 * Draws a date with an arrow on each side. Whether a neighboring day exists is told by the
 * handlers alone: DayChoice passes them on to the arrows, and an arrow without one is disabled.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface DayChoiceProps {
  dateString: string
  /** Undefined if there is no older day. */
  onOlder?: () => void
  onNewer?: () => void
}

/** Shows the date between arrows to the previous and the next day. */
export const DayChoice = ({ dateString, onOlder, onNewer }: DayChoiceProps) => (
  <View style={styles.row}>
    <Arrow icon="chevron-left" label="Previous day" onPress={onOlder} />
    <Text role="heading" aria-live="polite" style={styles.date}>
      {dateString}
    </Text>
    <Arrow icon="chevron-right" label="Next day" onPress={onNewer} />
  </View>
)

interface ArrowProps {
  icon: 'chevron-left' | 'chevron-right'
  label: string
  onPress?: () => void
}

/**
 * A disabled arrow is dimmed to a quarter of its opacity but keeps its place, so the date doesn't
 * shift at either end of the days. The label is needed because the icon has no text.
 */
const Arrow = ({ icon, label, onPress }: ArrowProps) => (
  <TouchableOpacity
    aria-label={label}
    disabled={!onPress}
    onPress={onPress}
    style={[styles.arrow, !onPress && styles.disabled]}
  >
    <FontAwesomeIcon name={icon} size={Math.round(22 * scaleFactor)} color={Colors.goldColor} />
  </TouchableOpacity>
)

/**
 * Both arrows are squares of this size, so a row takes 48 + 240 + 48 = 336 scaled units. On a
 * narrower screen the date shrinks.
 */
const size = 48 * scaleFactor

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  arrow: { width: size, height: size, alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.25 },
  date: { ...bold('largeText'), flexShrink: 1, width: 240 * scaleFactor, textAlign: 'center' },
})
