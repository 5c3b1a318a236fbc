/*
 * Draws one piece of the vertical rail: a line, a dot and another line. Rows stacked without gaps
 * make the rail look continuous, and the outer ends are hidden at the first and last row.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { Colors, scaleFactor } from 'app/ui/theme'
import { StyleSheet, View } from 'react-native'

interface DotProps {
  /** "left" means that the task was never completed. */
  kind: 'done' | 'left' | 'open' | 'drive'
  isLarge?: boolean
}

interface RailDotProps extends DotProps {
  /**
   * Hides the upper line by opacity and not by removing it. Both lines share the free height
   * equally, so the dot stays in the middle of the row.
   */
  isFirst?: boolean
  isLast?: boolean
}

/** Marks a task or a drive on the line that leads through the trip. */
export const RailDot = ({ isFirst = false, isLast = false, ...dot }: RailDotProps) => (
  <View style={styles.rail}>
    <View style={[styles.link, isFirst && styles.hidden]} />
    <Dot {...dot} />
    <View style={[styles.link, isLast && styles.hidden]} />
  </View>
)

function Dot({ kind, isLarge = false }: DotProps) {
  // Past dots have one fixed size, so isLarge has no effect on them.
  if (kind === 'done' || kind === 'left') {
    return (
      <View role="img" aria-label={kind === 'done' ? 'Done' : 'Not done'} style={styles.past}>
        <FontAwesomeIcon
          name={kind === 'done' ? 'check' : 'minus'}
          size={11 * scaleFactor}
          color={Colors.pureWhiteColor}
        />
      </View>
    )
  }
  // Before scaling, a large ring is 24 wide with a core of 8, and a normal one is 18 with a core
  // of 6. Each radius is half the width, which makes both round.
  const size = (isLarge ? 24 : 18) * scaleFactor
  const color = kind === 'drive' ? Colors.darkGreenColor : Colors.dutyStatusColors.onDuty
  const ring = { width: size, height: size, borderRadius: size / 2, borderColor: color }
  const core = { width: size / 3, height: size / 3, borderRadius: size / 6, backgroundColor: color }
  return (
    <View style={[styles.ring, ring]}>
      <View style={core} />
    </View>
  )
}

const pastSize = 18 * scaleFactor

const styles = StyleSheet.create({
  rail: { alignSelf: 'stretch', alignItems: 'center', width: 26 * scaleFactor },
  link: { flex: 1, width: 2 * scaleFactor, backgroundColor: Colors.offWhiteColor },
  hidden: { opacity: 0 },
  past: {
    width: pastSize,
    height: pastSize,
    borderRadius: pastSize / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.grayTextColor,
  },
  ring: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 3 * scaleFactor,
    backgroundColor: Colors.pureWhiteColor,
  },
})
