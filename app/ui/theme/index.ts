export { Colors } from './colors'
export { CommonStyles } from './commonStyles'
export { FontMap, type FontName, fontFamily } from './fonts'
export {
  commonSizes,
  fontSizes,
  navBarHeight,
  Scaling,
  scaleFactor,
  scaleValue,
  screenSmallerDim,
} from './scaling'
export { bold, extrabold, plain, semibold } from './textStyles'
