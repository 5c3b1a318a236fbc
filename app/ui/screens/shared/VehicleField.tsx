import { SearchIcon } from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { type StyleProp, Text, View, type ViewStyle } from 'react-native'

interface VehicleFieldProps {
  powerUnitNumber: string | null
  /** True if the ELD module determines the vehicle. */
  isConnected: boolean
  disabled?: boolean
  /** The field's name for screen readers. */
  label?: string
  placeholder?: string
  /** The color of the border and the text, for marking an error. */
  markColor?: string
  viewStyle?: StyleProp<ViewStyle>
  onPress: PressAction
}

/** Shows a field with the vehicle. Pressing it opens the vehicle search. */
export function VehicleField({
  powerUnitNumber,
  isConnected,
  disabled = false,
  label = 'Vehicle',
  placeholder = 'Click to search for vehicle',
  markColor,
  viewStyle,
  onPress,
}: VehicleFieldProps) {
  const { text, placeholderText } = Colors.textInputColors
  const isFixed = isConnected || disabled
  return (
    <TouchableOpacity
      aria-label={`${label}: ${powerUnitNumber ?? 'none'}`}
      disabled={isFixed}
      onPress={onPress}
      style={[
        CommonStyles.textInputViewStyle,
        markColor && { borderColor: markColor },
        viewStyle,
        isFixed && CommonStyles.transparentBG,
      ]}
    >
      <Text
        style={[
          CommonStyles.textInputTextStyle,
          { color: markColor ?? (powerUnitNumber === null ? placeholderText : text) },
        ]}
      >
        {powerUnitNumber ?? placeholder}
      </Text>
      {!isFixed && (
        <View style={CommonStyles.iconContainer}>
          <SearchIcon tintColor={Colors.offWhiteColor} width={iconSize} height={iconSize} />
        </View>
      )}
    </TouchableOpacity>
  )
}

const iconSize = 14 * scaleFactor
