import { Colors } from './colors'
import { type FontName, fontFamily } from './fonts'
import { Scaling } from './scaling'

/** A named size grows with the screen. A number is used as it is. */
type FontSize = keyof typeof Scaling.fontSizes | number

export const plain = createTextStyle('OpenSans')
export const semibold = createTextStyle('OpenSans-SemiBold')
export const bold = createTextStyle('OpenSans-Bold')
export const extrabold = createTextStyle('OpenSans-ExtraBold')

function createTextStyle(font: FontName) {
  return (size: FontSize, color = Colors.whiteColor) => ({
    fontFamily: fontFamily(font),
    fontSize: typeof size === 'number' ? size : Scaling.fontSizes[size],
    color,
  })
}
