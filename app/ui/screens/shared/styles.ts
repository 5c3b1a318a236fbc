import { Colors, CommonStyles, plain, scaleFactor } from 'app/ui/theme'
import { StyleSheet } from 'react-native'

const text = plain('normalText')

/** Keeps lines readable on wide screens. */
export const maxColumnWidth = 420 * scaleFactor
export const columnPadding = 14 * scaleFactor

const column = {
  width: '100%',
  maxWidth: maxColumnWidth,
  alignSelf: 'center',
  padding: columnPadding,
  gap: 12 * scaleFactor,
} as const

/** Styles that screens with texts and fields share. */
export const screenStyles = StyleSheet.create({
  /** For scrolling content. */
  column,
  /** For lists from which the driver picks something. */
  list: { ...column, gap: 8 * scaleFactor },
  text,
  centeredText: { ...text, textAlign: 'center' },
  hint: plain('normalText', Colors.offWhiteColor),
})

/** Makes a `TextButton` look like a link, and tall enough for a thumb. */
export const linkButton = {
  textStyle: [CommonStyles.sansBold, CommonStyles.clickableText],
  paddingVertical: 12 * scaleFactor,
  paddingHorizontal: 0,
}
