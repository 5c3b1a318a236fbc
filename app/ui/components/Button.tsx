/*
 * Draws a pressable box with an optional icon on either side of a label, which can carry a badge
 * and a second line. The outer component settles size, colors and press handling, then hands its
 * raw props to the label, which applies its own defaults for text. Any default that both need
 * therefore has to be the same in both.
 */
import { useBusyPress } from 'app/ui/hooks/useBusyPress'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, fontSizes } from 'app/ui/theme'
import { type ReactNode, use } from 'react'
import {
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { type IconElement, IconWithNotificationBadge, recolorIcon } from './Icons'
import { MovingContext, TouchableHighlight } from './Touchables'

export interface ButtonProps {
  text?: string
  subText?: string
  fontSize?: number
  subTextFontSize?: number
  /** 0 or less stretches the button to its parent's width. */
  width?: number
  /** Minimum height. Long or large text makes the button taller. */
  height?: number
  borderRadius?: number
  bgColor?: string
  textColor?: string
  /** Limits how much the text grows with the system's text size. */
  maxFontSizeMultiplier?: number
  textStyle?: StyleProp<TextStyle>
  subTextStyle?: StyleProp<TextStyle>
  notificationBadge?: boolean
  badgeSize?: number
  viewStyle?: StyleProp<ViewStyle>
  leftIcon?: IconElement
  rightIcon?: IconElement
  leftIconColor?: string
  rightIconColor?: string
  /** Replaces the label, its notification badge and the second line. */
  mainElement?: ReactNode
  onPress?: PressAction
  disabled?: boolean
  'aria-label'?: string
  /** For a button that is one option of a choice. */
  role?: 'radio'
  'aria-checked'?: boolean
}

export function Button(props: ButtonProps) {
  const {
    width = standardWidth,
    height = 36,
    borderRadius,
    bgColor = Colors.goldColor,
    textColor = Colors.darkGrayColor,
    viewStyle,
    leftIcon,
    rightIcon,
    leftIconColor = textColor,
    rightIconColor = textColor,
    mainElement,
    onPress,
    disabled = false,
  } = props
  const press = useBusyPress(onPress, 0.7)
  const isMoving = use(MovingContext)
  // The cap of 100% keeps a fixed width inside a narrower parent: the standard 240 in a parent of
  // 200 becomes 200.
  const widthStyle: ViewStyle = width > 0 ? { width, maxWidth: '100%' } : { alignSelf: 'stretch' }
  // Later entries win. The caller's viewStyle can change padding or the placement of the icons,
  // but not the background, minimum height or width, which have props of their own. Without a
  // borderRadius prop, the radius from viewStyle or the standard 2 stays. The list is flattened so
  // that the resulting radius can be read below and given to the touchable too, which keeps both
  // outlines alike.
  const boxStyle = StyleSheet.flatten<ViewStyle>([
    styles.box,
    { justifyContent: spreadIcons(leftIcon, rightIcon) },
    viewStyle,
    { backgroundColor: bgColor, minHeight: height },
    widthStyle,
    borderRadius !== undefined && { borderRadius },
    isMoving && styles.dimmed,
  ])
  // The text color is passed after the spread because the label has no default for it. The width
  // style is needed on both the touchable and the box, or the two could differ in size.
  return (
    <TouchableHighlight
      {...press}
      disabled={disabled}
      aria-label={props['aria-label']}
      role={props.role}
      aria-checked={props['aria-checked']}
      style={[widthStyle, { borderRadius: boxStyle.borderRadius }]}
    >
      <View style={boxStyle}>
        {leftIcon && recolorIcon(leftIcon, leftIconColor)}
        {mainElement ?? <ButtonLabel {...props} textColor={textColor} />}
        {rightIcon && recolorIcon(rightIcon, rightIconColor)}
      </View>
    </TouchableHighlight>
  )
}

function ButtonLabel({
  text = 'Button',
  subText,
  fontSize = fontSizes.normalText,
  subTextFontSize = fontSizes.smallerText10,
  textColor,
  textStyle,
  subTextStyle,
  notificationBadge = false,
  badgeSize = 6,
  leftIcon,
  rightIcon,
  width = standardWidth,
  // Limit the size, because a word that is longer than the button would be split.
  maxFontSizeMultiplier = width > 0 ? 1.4 : undefined,
}: ButtonProps) {
  // A lone right icon moves the text to the left; otherwise it is centered. The second line starts
  // from this value too, and isn't affected by an alignment in textStyle.
  const standardAlign = rightIcon && !leftIcon ? 'left' : 'center'
  const textAlign = StyleSheet.flatten(textStyle)?.textAlign ?? standardAlign
  // The fillers take the free space beside the label, so the label is only as wide as its text and
  // the badge stays next to it. Centered text has a filler on both sides, left-aligned text only
  // one after it, and right-aligned text only one before it.
  return (
    <View style={styles.column}>
      <View style={styles.line}>
        {textAlign !== 'left' && <View style={styles.filler} />}
        <View style={styles.label}>
          <IconWithNotificationBadge
            icon={
              <Text
                maxFontSizeMultiplier={maxFontSizeMultiplier}
                style={[
                  CommonStyles.sansBold,
                  { textAlign },
                  textStyle,
                  { color: textColor, fontSize },
                ]}
              >
                {text}
              </Text>
            }
            showBadge={notificationBadge}
            badgeSize={badgeSize}
            badgeTopOffset={badgeSize / 2}
            badgeRightOffset={-badgeSize}
          />
        </View>
        {textAlign !== 'right' && <View style={styles.filler} />}
      </View>
      {subText !== undefined && (
        <Text
          maxFontSizeMultiplier={maxFontSizeMultiplier}
          style={[
            CommonStyles.openSansFont,
            { textAlign: standardAlign },
            subTextStyle,
            { color: textColor, fontSize: subTextFontSize },
          ]}
        >
          {subText}
        </Text>
      )}
    </View>
  )
}

/**
 * Used as the default by both components above, since the label also derives its limit for text
 * growth from the width.
 */
const standardWidth = 240

/**
 * Matters mainly when mainElement replaces the label, because the standard label column has flex 1
 * and leaves no free space to distribute. A right icon decides even if there is a left one too.
 */
function spreadIcons(leftIcon?: IconElement, rightIcon?: IconElement) {
  if (rightIcon) return 'space-between'
  return leftIcon ? 'space-around' : 'center'
}

const styles = StyleSheet.create({
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    borderRadius: 2,
    paddingVertical: 2,
    paddingHorizontal: 8,
  },
  dimmed: { opacity: 0.8 },
  column: { flex: 1 },
  line: { flexDirection: 'row' },
  filler: { flex: 1 },
  label: { flexShrink: 1 },
})
