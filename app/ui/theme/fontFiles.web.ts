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

/** The first text waits for these. A face that nothing draws with has no file. */
export const firstFonts = {
  OpenSans,
  'OpenSans-Light': OpenSansLight,
  'OpenSans-SemiBold': OpenSansSemiBold,
  'OpenSans-Bold': OpenSansBold,
  'FuturaPro-Medium': JostMedium,
  'FuturaPro-Bold': JostBold,
}

/** A browser leaves text blank until its font is there, so the first screen needn't wait for these. */
export const laterFonts = {
  'OpenSans-ExtraBold': OpenSansExtraBold,
  'OpenSans-Italic': OpenSansItalic,
  RobotoMono,
  FontAwesome,
  IonIcons,
  SimpleLineIcons,
}
