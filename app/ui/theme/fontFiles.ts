/*
 * Maps the app's font names to bundled TTF files, in one group to load first and one to load
 * later. Both FuturaPro names are filled with Jost files.
 */
import FontAwesome from '../../../assets/fonts/FontAwesome.ttf'
import IonIcons from '../../../assets/fonts/IonIcons.ttf'
import JostBold from '../../../assets/fonts/Jost-Bold.ttf'
import JostMedium from '../../../assets/fonts/Jost-Medium.ttf'
import OpenSansBold from '../../../assets/fonts/OpenSans-Bold.ttf'
import OpenSansExtraBold from '../../../assets/fonts/OpenSans-ExtraBold.ttf'
import OpenSansItalic from '../../../assets/fonts/OpenSans-Italic.ttf'
import OpenSansLight from '../../../assets/fonts/OpenSans-Light.ttf'
import OpenSans from '../../../assets/fonts/OpenSans-Regular.ttf'
import OpenSansSemiBold from '../../../assets/fonts/OpenSans-SemiBold.ttf'
import RobotoMono from '../../../assets/fonts/RobotoMono-Regular.ttf'
import SimpleLineIcons from '../../../assets/fonts/SimpleLineIcons.ttf'

/** Fonts that the first text waits for. Fonts that the app doesn't use have no file. */
export const firstFonts = {
  OpenSans,
  'OpenSans-Light': OpenSansLight,
  'OpenSans-SemiBold': OpenSansSemiBold,
  'OpenSans-Bold': OpenSansBold,
  'FuturaPro-Medium': JostMedium,
  'FuturaPro-Bold': JostBold,
  'OpenSans-ExtraBold': OpenSansExtraBold,
  'OpenSans-Italic': OpenSansItalic,
  RobotoMono,
  FontAwesome,
  IonIcons,
  SimpleLineIcons,
}

/**
 * Empty, because all the imported fonts are in the first group here. The web variant puts six of
 * them in this group. Both variants must export the same two names, so that one import works for
 * either.
 */
export const laterFonts = {}
