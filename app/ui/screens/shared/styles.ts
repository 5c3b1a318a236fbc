import { Colors, CommonStyles, plain, scaleFactor } from 'app/ui/theme'
import { StyleSheet } from 'react-native'

const text = plain('normalText')

/** Wide screens keep lines that can be read. */
export const maxColumnWidth = 420 * scaleFactor
export const columnPadding = 14 * scaleFactor

const column = {
  width: '100%',
  maxWidth: maxColumnWidth,
  alignSelf: 'center',
  padding: columnPadding,
  gap: 12 * scaleFactor,
} as const

/** What screens of texts and fields have in common. */
export const screenStyles = StyleSheet.create({
  /** Of the scrolled content. */
  column,
  /** Of a list from which the driver picks. */
  list: { ...column, gap: 8 * scaleFactor },
  text,
  centeredText: { ...text, textAlign: 'center' },
  hint: plain('normalText', Colors.offWhiteColor),
})

/** A `TextButton` that leads elsewhere, tall enough for a thumb. */
export const linkButton = {
  textStyle: [CommonStyles.sansBold, CommonStyles.clickableText],
  paddingVertical: 12 * scaleFactor,
  paddingHorizontal: 0,
}
