/*
 * Turns icon names into characters of an icon font and draws them as text. Each exported icon
 * component binds one font family to its glyph map, and its names are typed from that map's keys,
 * so a misspelled name fails to compile.
 */
import { Colors, fontFamily, fontSizes } from 'app/ui/theme'
import { type StyleProp, Text, type TextProps, type TextStyle } from 'react-native'
import fontAwesomeGlyphs from '../../../assets/fonts/FontAwesome.json'
import ionIconsGlyphs from '../../../assets/fonts/IonIcons.json'
import simpleLineIconsGlyphs from '../../../assets/fonts/SimpleLineIcons.json'

export type GlyphMap = Readonly<Record<string, number | string>>

export interface TextIconProps extends TextProps {
  name?: string
  fontFamily: string
  glyphMap: GlyphMap
  size?: number
  color?: string
  style?: StyleProp<TextStyle>
}

export type GlyphIconProps<Name extends string> = Omit<
  TextIconProps,
  'name' | 'fontFamily' | 'glyphMap'
> & { name?: Name }

export type FontAwesomeName = keyof typeof fontAwesomeGlyphs
export type SimpleLineIconName = keyof typeof simpleLineIconsGlyphs
export type IonIconName = keyof typeof ionIconsGlyphs

/** Draws a glyph as text. Screen readers skip it unless it has text or a label of its own. */
export function TextIcon({
  name,
  fontFamily,
  glyphMap,
  size = fontSizes.normalText,
  color,
  style,
  children,
  ...props
}: TextIconProps) {
  const spoken = children !== undefined || props.accessibilityLabel || props['aria-label']
  // The font family, weight and style come after the caller's style, because the glyphs exist only
  // in that font and a bold or italic setting could select another one.
  return (
    <Text
      allowFontScaling={false}
      aria-hidden={!spoken}
      {...props}
      style={[
        { fontSize: size, color, backgroundColor: Colors.transparentColor },
        style,
        { fontFamily, fontWeight: 'normal', fontStyle: 'normal' },
      ]}
    >
      {getGlyph(glyphMap, name)}
      {children}
    </Text>
  )
}

export const FontAwesomeIcon = createIconFont<FontAwesomeName>(
  fontFamily('FontAwesome'),
  fontAwesomeGlyphs,
)
export const SimpleLineIcon = createIconFont<SimpleLineIconName>(
  fontFamily('SimpleLineIcons'),
  simpleLineIconsGlyphs,
)
export const IonIcon = createIconFont<IonIconName>(fontFamily('IonIcons'), ionIconsGlyphs)

/**
 * Call this at module level only: each call makes a new component type, and doing so during a
 * render would remount the icon every time.
 */
function createIconFont<Name extends string>(family: string, glyphMap: GlyphMap) {
  return (props: GlyphIconProps<Name>) => (
    <TextIcon {...props} fontFamily={family} glyphMap={glyphMap} />
  )
}

/**
 * No name draws nothing, and an unknown one draws '?'. The check for own keys keeps names like
 * 'constructor' from finding inherited members. Numbers are code points, so 65 would give 'A';
 * strings are used as they are.
 */
function getGlyph(glyphMap: GlyphMap, name?: string) {
  if (!name) return ''
  const glyph = Object.hasOwn(glyphMap, name) ? glyphMap[name] : '?'
  return typeof glyph === 'number' ? String.fromCodePoint(glyph) : glyph
}
