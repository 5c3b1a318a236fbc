/*
 * Shows the theme's colors, font faces and font sizes as samples labeled with their names. Colors
 * and sizes are read from the theme's objects, so additions appear by themselves, whereas the
 * faces are a list kept by hand.
 */
import { Colors, CommonStyles, plain, Scaling } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { Section, Specimens } from './Specimens'

/**
 * Listed by name because `CommonStyles` can hold styles that aren't faces. `as const` lets the
 * compiler check that each name exists there.
 */
const faces = [
  'openSansFont',
  'sansLight',
  'sansSemibold',
  'sansBold',
  'sansExtrabold',
  'sansItalic',
  'futuraMedium',
  'futuraBold',
  'robotoMono',
] as const

/**
 * `Colors` also has nested groups, such as `dutyStatusColors`. For these the callback returns
 * `false`, which React doesn't draw. In the text samples, the face or size comes last in the style
 * array, so it overrides the base style.
 */
export function ThemeSection() {
  return (
    <Section title="Theme">
      <Specimens name="Colors" row>
        {Object.entries(Colors).map(
          ([name, color]) =>
            typeof color === 'string' && (
              <View key={name} style={styles.swatch}>
                <View style={[styles.colour, { backgroundColor: color }]} />
                <Text numberOfLines={1} style={styles.label}>
                  {name}
                </Text>
              </View>
            ),
        )}
      </Specimens>
      <Specimens name="CommonStyles: faces">
        {faces.map(face => (
          <Text key={face} style={[styles.text, CommonStyles[face]]}>
            {`${face}: 11:45 PM, 1,234 miles`}
          </Text>
        ))}
      </Specimens>
      <Specimens name="Scaling.fontSizes">
        {Object.entries(Scaling.fontSizes).map(([name, fontSize]) => (
          <Text key={name} style={[styles.text, { fontSize }]}>{`${name} ${fontSize}`}</Text>
        ))}
      </Specimens>
    </Section>
  )
}

const styles = StyleSheet.create({
  swatch: { width: 96 },
  colour: { height: 28, borderRadius: 3, borderWidth: 1, borderColor: Colors.dividerColor },
  label: plain(8, Colors.offWhiteColor),
  text: plain('normalText'),
})
