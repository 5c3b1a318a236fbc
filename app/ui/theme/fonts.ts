import { Platform } from 'react-native'

/** The name of each face in this code, and its names on iOS and everywhere else. */
const platformNames = {
  FontAwesome: ['FontAwesome', 'FontAwesome'],
  IonIcons: ['Ionicons', 'IonIcons'],
  SimpleLineIcons: ['simple-line-icons', 'SimpleLineIcons'],
  'FuturaPro-Bold': ['FuturaPRO-Bold', 'FuturaPRO-Bold'],
  'FuturaPro-Medium': ['FuturaPRO-Medium', 'FuturaPRO-Medium'],
  OpenSans: ['OpenSans', 'OpenSans-Regular'],
  'OpenSans-Bold': ['OpenSans-Bold', 'OpenSans-Bold'],
  'OpenSans-ExtraBold': ['OpenSans-Extrabold', 'OpenSans-ExtraBold'],
  'OpenSans-Italic': ['OpenSans-Italic', 'OpenSans-Italic'],
  'OpenSans-SemiBold': ['OpenSans-Semibold', 'OpenSans-Semibold'],
  RobotoMono: ['RobotoMono-Regular', 'RobotoMono-Regular'],
} as const

export type FontName = keyof typeof platformNames

const FontMap = Object.fromEntries(
  Object.entries(platformNames).map(([name, [ios, other]]) => [
    name,
    Platform.OS === 'ios' ? ios : other,
  ]),
) as Record<FontName, string>

export function fontFamily(name: FontName) {
  const font = FontMap[name]
  if (!font) throw new Error(`missing font named ${name}`)
  return font
}
