/*
 * Presets TextInputWithIcon for entering a place, and maps the marker and `disabled` to the props
 * of that component.
 */
import type { IconElement } from 'app/ui/components/Icons'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet } from 'react-native'
import { TextInputWithIcon, type TextInputWithIconProps } from './TextInputWithIcon'

export interface LocationInputProps
  extends Omit<TextInputWithIconProps, 'icon' | 'onIconPress' | 'editable'> {
  icon: IconElement
  onMarkerPress?: PressAction
  /**
   * Blocks both typing and the marker button.
   */
  disabled?: boolean
}

/** Shows a text field for a place, with a round marker button. */
export function LocationInput({
  onMarkerPress = () => {},
  disabled = false,
  viewStyle,
  textStyle,
  ...props
}: LocationInputProps) {
  // The order of the props matters. Those before the spread are defaults that a caller can
  // replace, such as the placeholder; those after it win over the caller's. The caller's styles
  // come last in their arrays and so override the frame and the text size.
  return (
    <TextInputWithIcon
      placeholder="Enter or Find Your Location"
      returnKeyType="search"
      blurOnSubmit
      {...props}
      viewStyle={[styles.frame, viewStyle]}
      textStyle={[styles.text, textStyle]}
      editable={!disabled}
      changeStyleIfDisabled={false}
      onIconPress={onMarkerPress}
      iconDisabled={disabled}
    />
  )
}

const styles = StyleSheet.create({
  frame: { borderWidth: 0, borderRadius: 5 * scaleFactor },
  text: { fontSize: Scaling.fontSizes.smallText },
})
