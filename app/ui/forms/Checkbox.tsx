/*
 * Turns a press on a row into a form value: `selectedValue` when it gets checked, null when it
 * gets unchecked. The new value goes to the field, if there is one, and then to onValueChange. The
 * tick isn't stored here but derived from the value on each render, so boxes that share a field
 * but have different selected values act as alternatives.
 */
import { IonIcon } from 'app/ui/components/GlyphIcons'
import { TouchableWithoutFeedback } from 'app/ui/components/Touchables'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { Children, cloneElement, type ReactElement, type ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { type FieldControlProps, getMarkColor } from './fields'

type CheckboxValue = boolean | string | number | null

export interface CheckboxProps extends Omit<FieldControlProps, 'ref'> {
  text?: string
  /** Replaces the text, and gets its color. */
  children?: ReactNode
  /** The field's value while the box is checked. */
  selectedValue?: CheckboxValue
  /** Used if there is no field, or if it has no value. */
  value?: CheckboxValue
  onValueChange?: (value: CheckboxValue) => void
  selectedColor?: string
  unselectedColor?: string
  disabled?: boolean
}

/** Shows a row that can be checked. */
export function Checkbox(props: CheckboxProps) {
  const { field, text = '', children, selectedValue = true, value = null, onValueChange } = props
  const { selectedColor = Colors.whiteColor, unselectedColor, disabled = false } = props
  // Only null and undefined fall back to `value`. A field value of false is kept, and leaves a box
  // with the default selected value of true unticked.
  const isTicked = (field?.value ?? value) === selectedValue
  const color = isTicked ? selectedColor : (unselectedColor ?? Colors.whiteColor)
  const markColor = getMarkColor(props)

  return (
    <TouchableWithoutFeedback
      role="checkbox"
      aria-checked={isTicked}
      disabled={disabled || field?.submitting}
      onPress={() => {
        // Unchecking gives null, not false, so a handler that tests for false would miss it.
        const newValue = isTicked ? null : selectedValue
        field?.onChange(newValue)
        onValueChange?.(newValue)
      }}
      style={[
        styles.row,
        markColor && { borderColor: markColor },
        disabled && CommonStyles.transparentBG,
      ]}
    >
      <View style={styles.label}>
        {children ? (
          Children.map(children, child => recolor(child, color))
        ) : (
          <Text style={[CommonStyles.openSansFont, styles.text, { color }]}>{text}</Text>
        )}
      </View>
      {isTicked ? (
        <IonIcon name="md-checkbox" size={12.5 * scaleFactor} color={selectedColor} />
      ) : (
        <View style={[styles.box, { borderColor: unselectedColor ?? Colors.offWhiteColor }]} />
      )}
    </TouchableWithoutFeedback>
  )
}

/**
 * The added color comes last in the style array, so it wins over the child's own. Children have to
 * be elements that accept a style: a plain string has no props to read and would throw.
 */
function recolor(child: ReactNode, color: string) {
  const element = child as ReactElement<{ style?: unknown }>
  return cloneElement(element, { style: [element.props.style, { color }] })
}

/**
 * The row has a border in every state, so a mark changes only its color and not the layout.
 */
const styles = StyleSheet.create({
  row: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 48 * scaleFactor,
    paddingHorizontal: 10 * scaleFactor,
    paddingVertical: 6 * scaleFactor,
    borderWidth: scaleFactor,
    borderColor: Colors.textInputColors.border,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.textInputColors.background,
  },
  label: { flex: 1 },
  text: { fontSize: Scaling.fontSizes.normalText },
  box: { width: 10 * scaleFactor, height: 10 * scaleFactor, borderWidth: 1 },
})
