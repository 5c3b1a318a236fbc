/*
 * Draws the parts of a template that hold no answer: boxes, which can contain other elements, and
 * plain text. A box is shown or hidden by comparing its attributes with the form's current values,
 * and values frozen during typing take precedence over these. Colors, words and sizes from the
 * template fall back to defaults when they are missing.
 */
import { FormContext, getFormValues } from 'app/core/forms'
import { isViewHidden } from 'app/models/forms/shownFields'
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import { useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles, commonSizes, Scaling, scaleFactor } from 'app/ui/theme'
import { type ReactNode, use } from 'react'
import {
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { TypingContext } from './PagedFormContext'
import { getColor, pickWord } from './templateValues'

interface TaskFormViewProps {
  attributes: FormElement<'View'>['attributes']
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Shows a box of the template, unless the answers hide it. */
export function TaskFormView({ attributes, style, children }: TaskFormViewProps) {
  const form = use(FormContext)?.name ?? ''
  // Boxes must not appear or disappear while the driver is typing.
  const typing = use(TypingContext)
  // The selector returns a boolean, so an edit elsewhere in the form renders the box again only if
  // its visibility flips.
  const isHidden = useAppSelector(state => {
    const { hideOnTruthyFieldValue, hideOnFalseyFieldValue } = attributes
    // Most of the work is skipped for a box without conditions, which never needs the form's
    // values.
    if (!hideOnTruthyFieldValue && !hideOnFalseyFieldValue) return false
    const values = getFormValues(state, form)
    // The value from the time of focus wins over the live one. If notes was null at focus and is
    // now "a", the box still sees null, until the blur sets typing to null.
    return isViewHidden(attributes, typing ? { ...values, ...typing } : values)
  })
  // Must stay below the hooks. The children unmount with the box, so their inputs and views leave
  // the shared maps.
  if (isHidden) return null

  const { backgroundColor, borderColor, borderWidth, flushWithOtherElements: isFlush } = attributes
  // A flush box uses this margin in both directions and ignores the margins of the template.
  const margin = 2 * commonSizes.size3
  // Anything but 'row', including null, gives a column.
  const isRow = pickWord(attributes.direction, ['row'], undefined) !== undefined
  return (
    <View
      style={[
        isRow ? styles.row : styles.column,
        {
          backgroundColor: getColor(backgroundColor, Colors.transparentColor),
          borderColor: getColor(borderColor, Colors.transparentColor),
          borderWidth: borderWidth ?? commonSizes.size1,
          marginHorizontal: isFlush ? margin : scale(attributes.marginHorizontal),
          marginVertical: isFlush ? margin : scale(attributes.marginVertical),
          paddingHorizontal: scale(attributes.paddingHorizontal),
          paddingVertical: scale(attributes.paddingVertical ?? 4),
        },
        style,
      ]}
    >
      {children}
    </View>
  )
}

interface TaskFormTextProps {
  attributes: FormElement<'Text'>['attributes']
  style?: StyleProp<TextStyle>
}

/**
 * The template's colors and alignment come last and override the caller's style, whereas in
 * TaskFormView the caller's style comes last and wins.
 */
export function TaskFormText({ attributes, style }: TaskFormTextProps) {
  const { value, color, backgroundColor, align } = attributes
  return (
    <Text
      style={[
        styles.text,
        style,
        {
          color: getColor(color, Colors.whiteColor),
          backgroundColor: getColor(backgroundColor, Colors.transparentColor),
          textAlign: pickWord(align, ['center', 'right'], 'left'),
        },
      ]}
    >
      {value}
    </Text>
  )
}

/**
 * A missing size counts as 0. With a scaleFactor of 1.5, a size of 8 gives 12, and the default
 * vertical padding of 4 gives 6.
 */
const scale = (size: number | null) => (size ?? 0) * scaleFactor

const styles = StyleSheet.create({
  column: { alignSelf: 'stretch', gap: 12 * scaleFactor },
  row: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'flex-end',
    gap: 12 * scaleFactor,
  },
  text: { ...CommonStyles.openSansFont, fontSize: Scaling.fontSizes.smallText },
})
