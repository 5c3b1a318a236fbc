/*
 * Renders one carrier as a selectable row, with its name and DOT number on the first line and the
 * address below; the carrier list, the request screen and the summary share it.
 */
import type { Carrier } from 'app/models/ModelRegistry'
import { SelectableRow, type SelectableRowProps } from 'app/ui/components/SelectableRow'
import { CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/**
 * Selection and press handling pass straight through to SelectableRow. Only `children` is
 * withheld, because the row supplies its own.
 */
interface CarrierRowProps extends Omit<SelectableRowProps, 'children'> {
  carrier: Carrier
}

export function CarrierRow({ carrier, ...row }: CarrierRowProps) {
  const { name, dotNumber, streetAddress, city, state, zipcode } = carrier
  // SelectableRow hands the text color to this function, so each Text has to apply it. The last
  // line needs both city and state; a zipcode alone isn't shown.
  return (
    <SelectableRow {...row}>
      {color => (
        <>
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
        </>
      )}
    </SelectableRow>
  )
}

const { normalText, smallText } = Scaling.fontSizes

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 8 * scaleFactor },
  name: { ...CommonStyles.sansBold, flex: 1, fontSize: normalText },
  text: { ...CommonStyles.openSansFont, fontSize: smallText },
})
