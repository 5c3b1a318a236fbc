import { SearchIcon } from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { type StyleProp, Text, View, type ViewStyle } from 'react-native'

interface VehicleFieldProps {
  powerUnitNumber: string | null
  /** The vehicle is given by the ELD module. */
  isConnected: boolean
  disabled?: boolean
  /** What a screen reader calls it. */
  label?: string
  placeholder?: string
  /** Of the border and the text, for an error. */
  markColor?: string
  viewStyle?: StyleProp<ViewStyle>
  onPress: PressAction
}

/** Looks like the other fields of a form, and opens the vehicle search. */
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
