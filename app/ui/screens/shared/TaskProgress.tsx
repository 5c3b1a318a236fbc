import { iconNameToIconElem } from 'app/ui/forms/formIcons'
import { bold, Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface TaskProgressProps {
  /** The icon's name, as in a form's template. If null, its circle is left out, too. */
  icon: string | null
  /** Starts at 1. */
  step: number
  steps: number
}

/** Shows what kind of form the driver is filling in, and how many steps are left. */
export function TaskProgress({ icon, step, steps }: TaskProgressProps) {
  const bars = Array.from({ length: steps }, (_, index) => index)
  return (
    <View style={styles.block}>
      {icon !== null && (
        <View style={styles.circle}>{iconNameToIconElem(icon, { width: size, height: size })}</View>
      )}
      {steps > 1 && (
        <>
          <View style={styles.bars}>
            {bars.map(index => (
              <View key={index} style={[styles.bar, index < step && CommonStyles.goldBackground]} />
            ))}
          </View>
          <Text style={styles.text}>{`STEP ${step} OF ${steps}`}</Text>
        </>
      )}
    </View>
  )
}

const size = 80 * scaleFactor

const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: 8 * scaleFactor },
  circle: {
    width: size,
    height: size,
    borderRadius: size / 2,
    overflow: 'hidden',
    backgroundColor: Colors.whiteColor,
  },
  bars: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    justifyContent: 'center',
    gap: 8 * scaleFactor,
  },
  bar: {
    flex: 1,
    maxWidth: 64 * scaleFactor,
    height: 4 * scaleFactor,
    backgroundColor: Colors.offWhiteColor,
  },
  text: bold('smallText'),
})
