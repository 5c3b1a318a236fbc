import { useBusyPress } from 'app/ui/hooks/useBusyPress'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles } from 'app/ui/theme'
import { type ReactElement, use } from 'react'
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native'
import { MovingContext, TouchableOpacity } from './Touchables'

export interface IconButtonProps {
  /** Drawn as it is, so the caller has to set its color. */
  image: ReactElement
  text?: string
  /** 0 or less makes the button as wide as its content. */
  width?: number
  height?: number
  fontSize?: number
  bgColor?: string
  color?: string
  textStyle?: StyleProp<TextStyle>
  /** Limits how much the caption grows with the system's text size. */
  maxFontSizeMultiplier?: number
  onPress?: PressAction
  disabled?: boolean
  'aria-label'?: string
}

/** Shows a picture above a small caption, as in the header bar. */
export function IconButton({
  image,
  text = 'Button',
  width = 50,
  height = 50,
  fontSize = 10,
  bgColor = Colors.transparentColor,
  color = Colors.goldColor,
  textStyle,
  // Two buttons and a title have to fit into the header bar.
  maxFontSizeMultiplier = 1.5,
  onPress,
  disabled = false,
  'aria-label': label,
}: IconButtonProps) {
  const press = useBusyPress(onPress)
  const isOff = use(MovingContext) || disabled || press['aria-busy']
  return (
    <TouchableOpacity {...press} disabled={disabled} aria-label={label}>
      <View
        style={[
          styles.box,
          { backgroundColor: bgColor, minHeight: height, opacity: isOff ? 0.25 : 1 },
          width > 0 ? { minWidth: width } : styles.fitted,
        ]}
      >
        {image}
        <Text
          maxFontSizeMultiplier={maxFontSizeMultiplier}
          style={[CommonStyles.sansBold, styles.caption, { color, fontSize }, textStyle]}
        >
          {text}
        </Text>
      </View>
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', borderRadius: 2 },
  fitted: { paddingHorizontal: 4 },
  caption: { textAlign: 'center' },
})
