/*
 * Translates the font names used in this code into the family names that the current platform
 * knows. The table is the only place to add or rename a font: the FontName type comes from its
 * keys, and FontMap takes the platform's column from it once, when the module loads. Styles should
 * ask fontFamily, which throws for a name that has no entry.
 */
import { Platform } from 'react-native'

/** The names of each font: in this code, on iOS, and on all other platforms. */
const platformNames = {
  FontAwesome: ['FontAwesome', 'FontAwesome'],
  IonIcons: ['Ionicons', 'IonIcons'],
  MaterialIcons: ['MaterialIcons-Regular', 'MaterialIcons-Regular'],
  SimpleLineIcons: ['simple-line-icons', 'SimpleLineIcons'],
  'FuturaPro-Bold': ['FuturaPRO-Bold', 'FuturaPRO-Bold'],
  'FuturaPro-Bold-Oblique': ['FuturaPRO-BoldOblique', 'FuturaPRO-BoldOblique'],
  'FuturaPro-Book': ['FuturaPRO-Book', 'FuturaPRO-Book'],
  'FuturaPro-Book-Oblique': ['FuturaPRO-BookOblique', 'FuturaPRO-BookOblique'],
  'FuturaPro-Condensed': ['FuturaPRO-Condensed', 'FuturaPRO-Condensed'],
  'FuturaPro-Condensed-Bold': ['FuturaPRO-CondensedBold', 'FuturaPRO-CondensedBold'],
  'FuturaPro-Condensed-Bold-Oblique': ['FuturaPRO-CondensedBoldObl', 'FuturaPRO-CondensedBoldObl'],
  'FuturaPro-Condensed-ExtraBold': ['FuturaPRO-CondensedExtraBd', 'FuturaPRO-CondensedExtraBd'],
  'FuturaPro-Condensed-ExtraBold-Oblique': [
    'FuturaPRO-CondExtraBoldObl',
    'FuturaPRO-CondExtraBoldObl',
  ],
  'FuturaPro-Condensed-Light': ['FuturaPRO-CondensedLight', 'FuturaPRO-CondensedLight'],
  'FuturaPro-Condensed-Light-Oblique': [
    'FuturaPRO-CondensedLightObl',
    'FuturaPRO-CondensedLightObl',
  ],
  'FuturaPro-Condensed-Oblique': ['FuturaPRO-CondensedOblique', 'FuturaPRO-CondensedOblique'],
  'FuturaPro-ExtraBold': ['FuturaPRO-ExtraBold', 'FuturaPRO-ExtraBold'],
  'FuturaPro-ExtraBold-Oblique': ['FuturaPRO-ExtraBoldOblique', 'FuturaPRO-ExtraBoldOblique'],
  'FuturaPro-Heavy': ['FuturaPRO-Heavy', 'FuturaPRO-Heavy'],
  'FuturaPro-Heavy-Oblique': ['FuturaPRO-HeavyOblique', 'FuturaPRO-HeavyOblique'],
  'FuturaPro-Light': ['FuturaPRO-Light', 'FuturaPRO-Light'],
  'FuturaPro-Light-Oblique': ['FuturaPRO-LightOblique', 'FuturaPRO-LightOblique'],
  'FuturaPro-Medium': ['FuturaPRO-Medium', 'FuturaPRO-Medium'],
  'FuturaPro-Medium-Oblique': ['FuturaPRO-MediumOblique', 'FuturaPRO-MediumOblique'],
  OpenSans: ['OpenSans', 'OpenSans-Regular'],
  'OpenSans-Bold': ['OpenSans-Bold', 'OpenSans-Bold'],
  'OpenSans-BoldItalic': ['OpenSans-BoldItalic', 'OpenSans-BoldItalic'],
  'OpenSans-ExtraBold': ['OpenSans-Extrabold', 'OpenSans-ExtraBold'],
  'OpenSans-ExtraBold-Italic': ['OpenSans-ExtraboldItalic', 'OpenSans-ExtraBoldItalic'],
  'OpenSans-Italic': ['OpenSans-Italic', 'OpenSans-Italic'],
  'OpenSans-Light': ['OpenSans-Light', 'OpenSans-Light'],
  'OpenSans-Light-Italic': ['OpenSansLight-Italic', 'OpenSans-LightItalic'],
  'OpenSans-SemiBold': ['OpenSans-Semibold', 'OpenSans-Semibold'],
  'OpenSans-SemiBold-Italic': ['OpenSans-SemiboldItalic', 'OpenSans-SemiboldItalic'],
  RobotoMono: ['RobotoMono-Regular', 'RobotoMono-Regular'],
  'RobotoMono-Italic': ['RobotoMono-Italic', 'RobotoMono-Italic'],
  'RobotoMono-Thin': ['RobotoMono-Thin', 'RobotoMono-Thin'],
  'RobotoMono-Thin-Italic': ['RobotoMono-ThinItalic', 'RobotoMono-ThinItalic'],
  'RobotoMono-Light': ['RobotoMono-Light', 'RobotoMono-Light'],
  'RobotoMono-Light-Italic': ['RobotoMono-LightItalic', 'RobotoMono-LightItalic'],
  'RobotoMono-Medium': ['RobotoMono-Medium', 'RobotoMono-Medium'],
  'RobotoMono-Medium-Italic': ['RobotoMono-MediumItalic', 'RobotoMono-MediumItalic'],
  'RobotoMono-Bold': ['RobotoMono-Bold', 'RobotoMono-Bold'],
  'RobotoMono-Bold-Italic': ['RobotoMono-BoldItalic', 'RobotoMono-BoldItalic'],
} as const

/**
 * A new row in the table extends this type by itself, and a misspelled name fails to compile.
 */
export type FontName = keyof typeof platformNames

/**
 * Takes the first name of each row on iOS and the second one elsewhere, so Android and the web
 * share a column. 'OpenSans' stays 'OpenSans' on iOS and becomes 'OpenSans-Regular' on the others.
 * The cast is needed because Object.fromEntries forgets which keys it was given.
 */
export const FontMap = Object.fromEntries(
  Object.entries(platformNames).map(([name, [ios, other]]) => [
    name,
    Platform.OS === 'ios' ? ios : other,
  ]),
) as Record<FontName, string>

/**
 * Checks only that the name is in the table, not that a file for the font has been loaded.
 */
export function fontFamily(name: FontName) {
  const font = FontMap[name]
  // The type already rules out unknown names, so this catches those that get past the compiler,
  // for example through a cast. Without it, the style would get an undefined family and the text
  // would quietly use a default font.
  if (!font) throw new Error(`missing font named ${name}`)
  return font
}
