/*
 * Draws a progress indicator for the setup: an icon in a circle with a dashed line on either side.
 * The given step selects an entry of a table, which supplies the icon and tells whether a line is
 * left out because nothing comes before or after it. All sizes are multiplied by the same scale
 * factor, so the proportions hold on every screen.
 */
import { Images } from 'app/ui/components/Images'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { Image, StyleSheet, Text, View } from 'react-native'
import { Line, Svg } from 'react-native-svg'

/**
 * The flags blank one side each: `driver` has no line on the left, `rules` none on the right, and
 * `carrier` has both. The keys are also the type of the `step` prop, so a new entry is accepted
 * there at once.
 */
const steps = {
  driver: { image: Images.DriverID, isFirst: true, isLast: false },
  carrier: { image: Images.Building, isFirst: false, isLast: false },
  rules: { image: Images.Rules, isFirst: false, isLast: true },
}

/** Shows the step of the driver's setup, and a hint that missing information can be added later. */
export function SetupStep({ step }: { step: keyof typeof steps }) {
  const { image, isFirst, isLast } = steps[step]
  const { background, fade } = Colors.profileColors
  return (
    <>
      <View style={styles.indicator}>
        <Connector color={isFirst ? undefined : background} />
        <View style={styles.circle}>
          <Image source={image} style={styles.image} />
        </View>
        <Connector color={isLast ? undefined : fade} />
      </View>
      <Text style={styles.instruction}>
        If you are missing any information, don't worry because you can add it later.
      </Text>
    </>
  )
}

/**
 * Size of one connector. A dash and its gap take 14 + 12 = 26 units, so 200 units hold seven full
 * pairs (182) and an eighth dash.
 */
const [width, height] = [200 * scaleFactor, 20 * scaleFactor]

/** Draws a dashed line, or leaves the same space empty if there is no color. */
const Connector = ({ color }: { color?: string }) => (
  <Svg width={width} height={height}>
    {color && (
      <Line
        x2={width}
        y1={height / 2}
        y2={height / 2}
        stroke={color}
        strokeWidth={8 * scaleFactor}
        strokeDasharray={[14 * scaleFactor, 12 * scaleFactor]}
      />
    )}
  </Svg>
)

/**
 * Shared by width, height and radius, since half the side is what makes the square a circle.
 */
const circle = 60 * scaleFactor

const styles = StyleSheet.create({
  indicator: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    // The lines continue to the edges of the screen.
    marginHorizontal: -14 * scaleFactor,
    overflow: 'hidden',
  },
  circle: {
    width: circle,
    height: circle,
    borderRadius: circle / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.profileColors.background,
  },
  image: { width: 40 * scaleFactor, height: 40 * scaleFactor },
  instruction: { ...screenStyles.centeredText, color: Colors.profileColors.text },
})
