/*
 * Builds one sheet of named styles from the theme's colors, fonts and sizes, once, when the module
 * loads. A few shared pieces come first and are spread into the entries that need them. Sizes
 * multiplied by scaleFactor follow that factor, while plain numbers such as the margins of the
 * modal block stay the same at any scale. Font families are looked up during loading too, so a
 * font without a name for the platform stops the import and not a later screen.
 */
import { StyleSheet } from 'react-native'
import { Colors } from './colors'
import { type FontName, fontFamily } from './fonts'
import { fontSizes, navBarHeight, Scaling, scaleFactor } from './scaling'

/**
 * The text input's border color is also used for the carrier block, so a change to it shows in
 * both places.
 */
const { textInputColors, listItemColors } = Colors

/**
 * Returns an object instead of a name, so that it can be spread into a larger style or be an entry
 * by itself. For 'OpenSans-Bold', it is { fontFamily: 'OpenSans-Bold' }.
 */
const face = (name: FontName) => ({ fontFamily: fontFamily(name) })

/**
 * Shared by the carrier's address and DOT number. `as const` keeps 'left' as a literal type. As a
 * plain string, it wouldn't fit the type of textAlign.
 */
const carrierText = { textAlign: 'left', fontSize: fontSizes.smallerText10 } as const
/**
 * The title and the subtitle of a header differ only in the font size that each one adds.
 */
const headerText = { color: Colors.whiteColor, textAlign: 'center' } as const
/**
 * Used for the width and the height of both image and icon buttons, so they take up the same
 * square. At a scaleFactor of 1.5, each side is 42.
 */
const navButtonSize = 28 * scaleFactor
/**
 * An input's style without its font. The sheet offers it with OpenSans and, as
 * textInputTextStyleNoFont, on its own for inputs that get their font separately.
 */
const inputText = {
  flex: 1,
  // Otherwise, browsers don't shrink an input below its default width.
  minWidth: 0,
  fontSize: Scaling.fontSizes.normalText,
  padding: 4 * scaleFactor,
  color: textInputColors.text,
} as const

/**
 * Where a piece is spread, the order matters, because later properties win: carrierDotNoStyle
 * takes 'left' from carrierText and then replaces it with 'right'. navHeader and
 * textInputViewStyle set a minimum height, so taller content can still stretch them.
 * containerBGImage is positioned absolutely and fills its parent without moving the other
 * children. Entries with one property, such as goldColor or sansBold, can be combined with another
 * style and leave the rest of it alone. The enabled and disabled input fonts are the same now, but
 * have separate entries.
 */
export const CommonStyles = StyleSheet.create({
  container: { flex: 1, backgroundColor: Colors.backgroundColor },
  iconContainer: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center' },
  horizontalContainer: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  verticalContainer: { flexDirection: 'column', alignItems: 'center', justifyContent: 'center' },
  overlappingContainer: {
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.transparentColor,
  },
  containerBGImage: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    // Otherwise, the picture keeps its own size.
    width: '100%',
    height: '100%',
    resizeMode: 'cover',
  },
  mainText: { alignSelf: 'stretch', paddingVertical: 5, paddingHorizontal: 14 },

  headerView: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  headerTitleText: { ...headerText, fontSize: Scaling.fontSizes.headerTitleText },
  headerTitleSubText: { ...headerText, fontSize: Scaling.fontSizes.headerTitleSubText },
  navHeader: {
    alignSelf: 'stretch',
    backgroundColor: Colors.backgroundColor,
    minHeight: navBarHeight,
  },
  navHeaderItem: {},
  navHeaderTitleView: {
    flexShrink: 1,
    flexDirection: 'column',
    alignItems: 'center',
    justifyContent: 'space-around',
  },
  navButtonImage: {
    width: navButtonSize,
    height: navButtonSize,
    margin: 2 * scaleFactor,
    resizeMode: 'contain',
  },
  navButtonTextIcon: {
    width: navButtonSize,
    height: navButtonSize,
    alignItems: 'center',
    justifyContent: 'center',
  },

  textInputViewStyle: {
    backgroundColor: textInputColors.background,
    borderColor: textInputColors.border,
    borderWidth: scaleFactor,
    borderRadius: 3 * scaleFactor,
    minHeight: 38 * scaleFactor,
    paddingHorizontal: 6 * scaleFactor,
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
  },
  textInputTextStyle: { ...inputText, ...face('OpenSans') },
  textInputTextStyleNoFont: inputText,
  textInputTextFontStyle: face('OpenSans'),
  textInputTextFontStyleDisabled: face('OpenSans'),

  carrierBlockStyle: {
    backgroundColor: listItemColors.background,
    borderColor: textInputColors.border,
    borderWidth: 1,
    borderRadius: 3,
    alignSelf: 'stretch',
    paddingHorizontal: 6,
    paddingVertical: 8,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
  },
  carrierNameStyle: {
    textAlign: 'left',
    fontSize: fontSizes.normalText,
    ...face('OpenSans-Bold'),
  },
  carrierDotNoStyle: { ...carrierText, textAlign: 'right', ...face('OpenSans') },
  carrierAddressStyle: { ...carrierText, ...face('OpenSans') },

  clickableText: {
    fontSize: Scaling.fontSizes.normalText,
    color: Colors.goldColor,
    textAlign: 'left',
  },
  welcome: { fontSize: 20, textAlign: 'center', margin: 10 },
  instructions: { textAlign: 'center', color: Colors.textColor, marginBottom: 5 },
  errorText: {
    backgroundColor: Colors.transparentColor,
    color: Colors.errorTextColor,
    fontSize: Scaling.fontSizes.normalText,
    textAlign: 'left',
  },

  errorModalText: {
    color: Colors.whiteColor,
    fontSize: Scaling.fontSizes.normalText,
    textAlign: 'left',
    paddingHorizontal: 20 * scaleFactor,
  },
  errorModalClickableText: {
    color: Colors.goldColor,
    fontSize: Scaling.fontSizes.largeText,
    textAlign: 'center',
  },
  modalContainer: {
    flex: 1,
    flexDirection: 'column',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.modalSemiTransBGColor,
  },
  modalContentBlock: {
    backgroundColor: Colors.backgroundColor,
    borderRadius: 15,
    marginHorizontal: 20,
    paddingTop: 18,
    paddingBottom: 14,
    alignSelf: 'stretch',
    alignItems: 'center',
  },
  modalContentBlockFullScreen: {
    backgroundColor: Colors.backgroundColor,
    flex: 1,
    margin: 0,
    alignSelf: 'stretch',
    alignItems: 'center',
  },

  smallIconImage: { width: 16, height: 16, margin: 2, resizeMode: 'contain' },
  maneuverIconImage: { width: 56, height: 56, margin: 2, resizeMode: 'contain' },
  formIconImage: { width: 100, height: 100, margin: 0, resizeMode: 'cover' },
  reportIconImage: { width: 42, height: 36, margin: 0, resizeMode: 'contain' },

  transparentBG: { backgroundColor: Colors.transparentColor },
  goldBackground: { backgroundColor: Colors.goldColor },
  goldColor: { color: Colors.goldColor },
  darkBackground: { backgroundColor: Colors.backgroundColor },
  darkGrayColor: { color: Colors.darkGrayColor },

  openSansFont: face('OpenSans'),
  sansLight: face('OpenSans-Light'),
  sansBold: face('OpenSans-Bold'),
  sansSemibold: face('OpenSans-SemiBold'),
  sansExtrabold: face('OpenSans-ExtraBold'),
  sansItalic: face('OpenSans-Italic'),
  sansBoldItalic: face('OpenSans-BoldItalic'),
  sansExtraboldItalic: face('OpenSans-ExtraBold-Italic'),
  futuraBold: face('FuturaPro-Bold'),
  futuraCondensedLight: face('FuturaPro-Condensed-Light'),
  futuraExtraBold: face('FuturaPro-ExtraBold'),
  futuraMedium: face('FuturaPro-Medium'),
  futuraBook: face('FuturaPro-Book'),
  futuraMediumObl: face('FuturaPro-Medium-Oblique'),
  futuraBookObl: face('FuturaPro-Book-Oblique'),
  robotoMono: face('RobotoMono'),
  robotoMonoItalic: face('RobotoMono-Italic'),
  robotoMonoThin: face('RobotoMono-Thin'),
  robotoMonoThinItalic: face('RobotoMono-Thin-Italic'),
  robotoMonoLight: face('RobotoMono-Light'),
  robotoMonoLightItalic: face('RobotoMono-Light-Italic'),
  robotoMonoMedium: face('RobotoMono-Medium'),
  robotoMonoMediumItalic: face('RobotoMono-Medium-Italic'),
  robotoMonoBold: face('RobotoMono-Bold'),
  robotoMonoBoldItalic: face('RobotoMono-Bold-Italic'),
})
