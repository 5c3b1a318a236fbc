import FontAwesome from '../../../assets/fonts/FontAwesome.woff2'
import IonIcons from '../../../assets/fonts/IonIcons.woff2'
import JostBold from '../../../assets/fonts/Jost-Bold.woff2'
import JostMedium from '../../../assets/fonts/Jost-Medium.woff2'
import OpenSansBold from '../../../assets/fonts/OpenSans-Bold.woff2'
import OpenSansExtraBold from '../../../assets/fonts/OpenSans-ExtraBold.woff2'
import OpenSansItalic from '../../../assets/fonts/OpenSans-Italic.woff2'
import OpenSansLight from '../../../assets/fonts/OpenSans-Light.woff2'
import OpenSans from '../../../assets/fonts/OpenSans-Regular.woff2'
import OpenSansSemiBold from '../../../assets/fonts/OpenSans-SemiBold.woff2'
import RobotoMono from '../../../assets/fonts/RobotoMono-Regular.woff2'
import SimpleLineIcons from '../../../assets/fonts/SimpleLineIcons.woff2'

/** Fonts that the first text waits for. Fonts that the app doesn't use have no file. */
export const firstFonts = {
  OpenSans,
  'OpenSans-Light': OpenSansLight,
  'OpenSans-SemiBold': OpenSansSemiBold,
  'OpenSans-Bold': OpenSansBold,
  'FuturaPro-Medium': JostMedium,
  'FuturaPro-Bold': JostBold,
}

/**
 * Fonts that the first screen doesn't wait for. Browsers leave text blank until its font has
 * loaded.
 */
export const laterFonts = {
  'OpenSans-ExtraBold': OpenSansExtraBold,
  'OpenSans-Italic': OpenSansItalic,
  RobotoMono,
  FontAwesome,
  IonIcons,
  SimpleLineIcons,
}
