import FontAwesome from '../../../assets/fonts/FontAwesome.woff2'
import IonIcons from '../../../assets/fonts/IonIcons.woff2'
import JostMedium from '../../../assets/fonts/Jost-Medium.woff2'
import OpenSansBold from '../../../assets/fonts/OpenSans-Bold.woff2'
import OpenSansExtraBold from '../../../assets/fonts/OpenSans-ExtraBold.woff2'
import OpenSans from '../../../assets/fonts/OpenSans-Regular.woff2'
import OpenSansSemiBold from '../../../assets/fonts/OpenSans-SemiBold.woff2'
import RobotoMono from '../../../assets/fonts/RobotoMono-Regular.woff2'
import SimpleLineIcons from '../../../assets/fonts/SimpleLineIcons.woff2'

/** The first text waits for these. */
export const firstFonts = {
  OpenSans,
  'OpenSans-SemiBold': OpenSansSemiBold,
  'OpenSans-Bold': OpenSansBold,
  'OpenSans-ExtraBold': OpenSansExtraBold,
  'FuturaPro-Medium': JostMedium,
  RobotoMono,
}

/** A browser leaves icons blank until their font is there, so nobody has to wait for these. */
export const laterFonts = { FontAwesome, IonIcons, SimpleLineIcons }
