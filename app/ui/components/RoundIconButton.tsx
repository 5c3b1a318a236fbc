import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors } from 'app/ui/theme'
import { StyleSheet, View } from 'react-native'
import { type IconElement, recolorIcon } from './Icons'
import { TouchableOpacity } from './Touchables'

export interface RoundIconButtonProps {
  icon: IconElement
  size?: number
  bgColor?: string
  iconColor?: string
  onPress?: PressAction
  disabled?: boolean
  /** The icon says nothing to a screen reader. */
  'aria-label': string
}

/** A small filled circle with one icon, as beside input fields. */
export function RoundIconButton({
  icon,
  size = 20,
  bgColor = Colors.goldColor,
  iconColor = Colors.darkGrayColor,
  onPress,
  disabled,
  'aria-label': label,
}: RoundIconButtonProps) {
  return (
    <TouchableOpacity
      onPress={onPress}
      disabled={disabled}
      aria-label={label}
      style={styles.touchArea}
    >
      <View
        style={[
          styles.circle,
          { width: size, height: size, borderRadius: size / 2, backgroundColor: bgColor },
        ]}
      >
        {recolorIcon(icon, iconColor)}
      </View>
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({
  // A thumb needs more than the circle; the margin keeps the layout as if there were no padding.
  touchArea: { padding: 9, margin: -9 },
  circle: { alignItems: 'center', justifyContent: 'center' },
})
