import { useBusyPress } from 'app/ui/hooks/useBusyPress'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native'
import { TouchableOpacity } from './Touchables'

export interface TextButtonProps {
  text?: string
  /** Replaces the entire standard style of the label. */
  textStyle?: StyleProp<TextStyle>
  paddingVertical?: number
  paddingHorizontal?: number
  /** A negative value stretches the button to its parent's width. */
  minWidth?: number
  /** Limits how much the label grows with the system's text size. */
  maxFontSizeMultiplier?: number
  onPress?: PressAction
  disabled?: boolean
  /** -1 makes the Tab key skip the button. */
  tabIndex?: 0 | -1
  'aria-label'?: string
}

/** Shows a plain label that acts as a link or as a button of a prompt. */
export function TextButton({
  text = 'Button',
  textStyle = styles.label,
  paddingVertical = 4 * scaleFactor,
  paddingHorizontal = 4 * scaleFactor,
  minWidth = -1,
  maxFontSizeMultiplier,
  onPress,
  disabled = false,
  tabIndex,
  'aria-label': label,
}: TextButtonProps) {
  const press = useBusyPress(onPress)
  return (
    <View style={minWidth < 0 ? styles.stretched : { minWidth }}>
      <TouchableOpacity {...press} disabled={disabled} tabIndex={tabIndex} aria-label={label}>
        <View style={[styles.padded, { paddingVertical, paddingHorizontal }]}>
          <Text
            maxFontSizeMultiplier={maxFontSizeMultiplier}
            style={[CommonStyles.openSansFont, textStyle]}
          >
            {text}
          </Text>
        </View>
      </TouchableOpacity>
    </View>
  )
}

const styles = StyleSheet.create({
  stretched: { alignSelf: 'stretch' },
  padded: { alignSelf: 'stretch', ...CommonStyles.transparentBG },
  label: { ...CommonStyles.sansBold, fontSize: Scaling.fontSizes.normalText },
})
