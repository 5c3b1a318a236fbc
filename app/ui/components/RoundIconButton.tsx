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
  /** Required, because a screen reader can't describe the icon. */
  'aria-label': string
}

/** Shows an icon in a small filled circle, for example next to an input field. */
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
  // A thumb needs a larger target than the circle. The margin cancels out the padding in the
  // layout.
  touchArea: { padding: 9, margin: -9 },
  circle: { alignItems: 'center', justifyContent: 'center' },
})
