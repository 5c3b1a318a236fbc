import type { Carrier } from 'app/models/ModelRegistry'
import { CheckedIcon } from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface CarrierRowProps {
  carrier: Carrier
  isSelected?: boolean
  /** Without it the row only shows the carrier. */
  onPress?: () => unknown
}

export function CarrierRow({ carrier, isSelected = false, onPress }: CarrierRowProps) {
  const { selectedText, unselectedText } = Colors.listItemColors
  const color = isSelected ? selectedText : unselectedText
  const { name, dotNumber, streetAddress, city, state, zipcode } = carrier
  return (
    <TouchableOpacity
      role="radio"
      aria-checked={isSelected}
      disabled={!onPress}
      onPress={onPress}
      style={[styles.row, isSelected && styles.selectedRow]}
    >
      <View style={styles.mark}>
        {isSelected && <CheckedIcon tintColor={color} width={markSize} height={markSize} />}
      </View>
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text numberOfLines={2} style={[styles.name, { color }]}>
            {name}
          </Text>
          <Text style={[styles.text, { color }]}>
            DOT # - <Text style={CommonStyles.sansBold}>{dotNumber}</Text>
          </Text>
        </View>
        <Text style={[styles.text, { color }]}>{streetAddress}</Text>
        {city && state && (
          <Text style={[styles.text, { color }]}>
            {city}, {state} {zipcode}
          </Text>
        )}
      </View>
    </TouchableOpacity>
  )
}

const { normalText, smallText } = Scaling.fontSizes
const markSize = Math.round(12 * scaleFactor)

const styles = StyleSheet.create({
  row: {
    ...CommonStyles.carrierBlockStyle,
    gap: 8 * scaleFactor,
    minHeight: 60 * scaleFactor,
    paddingHorizontal: 10 * scaleFactor,
    borderWidth: scaleFactor,
    borderColor: Colors.transparentColor,
  },
  selectedRow: { borderColor: Colors.listItemColors.selectedText },
  mark: { width: markSize },
  texts: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 8 * scaleFactor },
  name: { ...CommonStyles.sansBold, flex: 1, fontSize: normalText },
  text: { ...CommonStyles.openSansFont, fontSize: smallText },
})
