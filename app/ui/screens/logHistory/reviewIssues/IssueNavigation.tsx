/*
 * Draws a heading and two step buttons for moving through a list whose position the parent keeps.
 * The parent passes one handler for each direction, and a missing handler is the only sign that a
 * step is impossible. No index or count is needed here, so both ends of the list are handled
 * alike.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useWindowShape } from 'app/ui/hooks/dimensions'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { bold, Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface IssueNavigationProps {
  title: string
  /** Missing on the first issue, as `onNext` is on the last one. */
  onPrevious?: PressAction
  onNext?: PressAction
}

export function IssueNavigation({ title, onPrevious, onNext }: IssueNavigationProps) {
  const { isLandscape } = useWindowShape()
  const heading = (
    <Text role="heading" style={styles.title}>
      {title}
    </Text>
  )
  // The heading has two possible places but appears once. In portrait it stands above the row,
  // which pushes its two steps to the edges. In landscape it sits between them and saves height.
  return (
    <>
      {!isLandscape && heading}
      <View style={styles.row}>
        <Step text="PREV ISSUE" onPress={onPrevious} />
        {isLandscape && heading}
        <Step text="NEXT ISSUE" isForward onPress={onNext} />
      </View>
    </>
  )
}

interface StepProps {
  text: string
  isForward?: boolean
  onPress?: PressAction
}

function Step({ text, isForward = false, onPress }: StepProps) {
  // The arrow and the text share this colour, so a step without a handler looks as inactive as it
  // is.
  const color = onPress ? Colors.whiteColor : Colors.grayTextColor
  const icon = (
    <FontAwesomeIcon
      name={isForward ? 'arrow-right' : 'arrow-left'}
      size={fontSize}
      color={color}
    />
  )
  return (
    <TouchableOpacity disabled={!onPress} onPress={onPress} style={styles.step}>
      {!isForward && icon}
      {/* Both steps have to fit side by side. */}
      <Text maxFontSizeMultiplier={1.6} style={[styles.text, { color }]}>
        {text}
      </Text>
      {isForward && icon}
    </TouchableOpacity>
  )
}

/**
 * Keeps the arrow as large as the unscaled text. `Step` reads it only while rendering, after this
 * module has been evaluated.
 */
const fontSize = Scaling.fontSizes.normalText

const styles = StyleSheet.create({
  title: { ...bold('largeText'), textAlign: 'center' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 14 * scaleFactor,
  },
  step: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6 * scaleFactor,
    minHeight: 44 * scaleFactor,
  },
  text: { ...CommonStyles.sansBold, fontSize },
})
