import FontAwesome from '../../../assets/fonts/FontAwesome.ttf'
import IonIcons from '../../../assets/fonts/IonIcons.ttf'
import JostMedium from '../../../assets/fonts/Jost-Medium.ttf'
import OpenSansBold from '../../../assets/fonts/OpenSans-Bold.ttf'
import OpenSansExtraBold from '../../../assets/fonts/OpenSans-ExtraBold.ttf'
import OpenSans from '../../../assets/fonts/OpenSans-Regular.ttf'
import OpenSansSemiBold from '../../../assets/fonts/OpenSans-SemiBold.ttf'
import RobotoMono from '../../../assets/fonts/RobotoMono-Regular.ttf'
import SimpleLineIcons from '../../../assets/fonts/SimpleLineIcons.ttf'

/** The first text waits for these. */
export const firstFonts = {
  OpenSans,
  'OpenSans-SemiBold': OpenSansSemiBold,
  'OpenSans-Bold': OpenSansBold,
  'OpenSans-ExtraBold': OpenSansExtraBold,
  'FuturaPro-Medium': JostMedium,
  RobotoMono,
  FontAwesome,
  IonIcons,
  SimpleLineIcons,
}

export const laterFonts = {}
