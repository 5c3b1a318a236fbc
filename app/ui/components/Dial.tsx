/*
 * Puts a text over a circular meter and makes the whole square pressable. It keeps no state: the
 * angle and other meter settings pass straight through to the meter, while the diameter sets both
 * its width and height.
 */
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles } from 'app/ui/theme'
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native'
import { CircularMeter, type CircularMeterProps } from './CircularMeter'
import { TouchableOpacity } from './Touchables'

export interface DialProps extends Omit<CircularMeterProps, 'width' | 'height' | 'meterColor'> {
  diameter: number
  text?: string
  textStyle?: StyleProp<TextStyle>
  color?: string
  onPress?: PressAction
  disabled?: boolean
  /** For a dial that is one option of a choice. */
  role?: 'radio'
  'aria-checked'?: boolean
}

/** Shows a meter that can be pressed, with a text in its center. */
export function Dial({
  diameter,
  text = '',
  textStyle,
  color = Colors.whiteColor,
  onPress,
  disabled,
  role,
  'aria-checked': isChecked,
  ...meter
}: DialProps) {
  // Without onPress the dial is disabled and, unless a role is given, counts as presentation. The
  // meter props are spread after the ring color and round ends, so callers can replace those, but
  // before size and color, which are fixed here. The text ignores the system's text size because
  // the diameter doesn't grow with it.
  return (
    <TouchableOpacity
      role={role ?? (onPress ? 'button' : 'presentation')}
      aria-checked={isChecked}
      onPress={onPress}
      disabled={disabled || !onPress}
      style={{ width: diameter, height: diameter, overflow: 'hidden' }}
    >
      <CircularMeter
        fadeColor={Colors.circleFadeColor}
        roundEnd
        {...meter}
        width={diameter}
        height={diameter}
        meterColor={color}
      />
      <View style={[StyleSheet.absoluteFill, CommonStyles.verticalContainer]}>
        <Text allowFontScaling={false} style={[styles.text, textStyle]}>
          {text}
        </Text>
      </View>
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({ text: { textAlign: 'center' } })
