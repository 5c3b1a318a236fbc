import { SearchIcon } from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { Text } from 'react-native'

interface VehicleFieldProps {
  powerUnitNumber: string | null
  /** The vehicle is given by the ELD module. */
  isConnected: boolean
  disabled?: boolean
  onPress: PressAction
}

/** Looks like the other fields of a form, and opens the vehicle search. */
export function VehicleField({
  powerUnitNumber,
  isConnected,
  disabled = false,
  onPress,
}: VehicleFieldProps) {
  const { text, placeholderText } = Colors.textInputColors
  const isFixed = isConnected || disabled
  return (
    <TouchableOpacity
      aria-label={`Vehicle: ${powerUnitNumber ?? 'none'}`}
      disabled={isFixed}
      onPress={onPress}
      style={[CommonStyles.textInputViewStyle, isFixed && CommonStyles.transparentBG]}
    >
      <Text
        numberOfLines={1}
        style={[
          CommonStyles.textInputTextStyle,
          { color: powerUnitNumber === null ? placeholderText : text },
        ]}
      >
        {powerUnitNumber ?? 'Click to search for vehicle'}
      </Text>
      {!isFixed && (
        <SearchIcon tintColor={Colors.offWhiteColor} width={iconSize} height={iconSize} />
      )}
    </TouchableOpacity>
  )
}

const iconSize = 14 * scaleFactor
