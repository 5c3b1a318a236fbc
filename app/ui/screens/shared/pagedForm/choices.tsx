/*
 * Shows the controls that answer a field by choice: a switch, checkboxes and several pickers. Each
 * takes its field, lock state and report callback from useTaskFormField, and the shared inputs
 * write the choice to the field before report passes it on. The three pickers differ only in where
 * their options come from and share one private component for the rest.
 */
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import { coerce } from 'app/models/forms/TripWorkflowForm'
import { createStatePicker, TimezoneOptions } from 'app/models/profile/ProfileOptions'
import { IonIcon } from 'app/ui/components/GlyphIcons'
import { TouchableWithoutFeedback } from 'app/ui/components/Touchables'
import { Checkbox } from 'app/ui/forms/Checkbox'
import { type PickerOption, PickerWithIcon } from 'app/ui/forms/PickerWithIcon'
import { Switch } from 'app/ui/forms/Switch'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { use } from 'react'
import { StyleSheet, Text } from 'react-native'
import { PagedFormContext } from './PagedFormContext'
import { controlHeight, controlStyles } from './styles'
import { useTaskFormField } from './TaskFormField'
import { getColor } from './templateValues'

/**
 * The tag selects the attribute type, so each control can read only what its own element offers.
 */
interface ElementProps<Tag extends FormElement['tagName']> {
  attributes: FormElement<Tag>['attributes']
}

/** Asks a question. The driver can touch anywhere on its row to answer. */
export function TaskFormSwitch({ attributes }: ElementProps<'Switch'>) {
  // There are two ways to answer. The inner Switch writes the field itself and only needs report,
  // while a touch on the row has to do both. The row is hidden from keyboard and screen reader,
  // which then meet one control instead of two.
  const { field, isLocked, report } = useTaskFormField<boolean>(attributes)
  const { text, selectedColor, unselectedColor, thumbColor, onColor, offColor } = attributes
  // An unanswered field counts as off, so the first touch on the row answers true.
  const isOn = Boolean(field.value)
  const color = getColor(isOn ? selectedColor : unselectedColor, Colors.whiteColor)
  const thumb = getColor(thumbColor, Colors.whiteColor)
  return (
    <TouchableWithoutFeedback
      onPress={() => {
        // The field is written first, because report expects a change that is already in the
        // field.
        field.onChange(!isOn)
        report(!isOn)
      }}
      disabled={isLocked || field.submitting}
      accessible={false}
      tabIndex={-1}
      role="none"
      style={styles.switch}
    >
      <Text style={[styles.text, { color }]}>{text}</Text>
      <Switch
        field={field}
        aria-label={text ?? attributes.name}
        disabled={isLocked}
        onValueChange={report}
        trackColor={{
          false: getColor(offColor, Colors.circleFadeColor),
          true: getColor(onColor, Colors.greenColor),
        }}
        thumbColor={thumb}
        {...{ activeThumbColor: thumb }}
      />
    </TouchableWithoutFeedback>
  )
}

/** Shows one of the checkboxes that answer a field, or the only one. */
export function TaskFormCheckbox({ attributes }: ElementProps<'Checkbox'>) {
  const { field, isLocked, report } = useTaskFormField(attributes)
  const { name, text, value, selectedColor, unselectedColor } = attributes
  // A field that the form does not list has an empty type. If the conversion below yields null or
  // undefined, a 'bool' checkbox stands for false, and one of another type keeps the template's
  // value as it is.
  const type = use(PagedFormContext).fieldTypes.get(name) ?? ''
  // Convert the value to the field's type, because the form can fill in a number instead of text.
  const selectedValue = coerce(value, type) ?? (type === 'bool' ? false : value)
  return (
    <Checkbox
      field={field as never}
      text={text ?? ''}
      selectedValue={selectedValue as string | number | boolean}
      selectedColor={selectedColor ? getColor(selectedColor, Colors.whiteColor) : undefined}
      unselectedColor={unselectedColor ? getColor(unselectedColor, Colors.whiteColor) : undefined}
      disabled={isLocked}
      onValueChange={report}
    />
  )
}

/**
 * Children other than Picker.Item are dropped. For example, two items and one other element give
 * two options, in the template's order.
 */
export const TaskFormPicker = ({ attributes }: ElementProps<'Picker'>) => (
  <OptionPicker
    attributes={attributes}
    options={attributes.items.flatMap(item =>
      item.tagName === 'Picker.Item' ? [item.attributes] : [],
    )}
  />
)

/**
 * The options are built anew on each render from the template's placeholder and country, and a
 * null country is passed as undefined.
 */
export const TaskFormStatePicker = ({ attributes }: ElementProps<'StatePicker'>) => (
  <OptionPicker
    attributes={attributes}
    options={createStatePicker(
      attributes.placeHolder ?? 'Select state',
      attributes.country ?? undefined,
    )}
  />
)

/**
 * The list is fixed, so the template has no influence on the options.
 */
export const TaskFormTimezonePicker = ({ attributes }: ElementProps<'TimezonePicker'>) => (
  <OptionPicker attributes={attributes} options={TimezoneOptions} />
)

/**
 * Asks only for the attributes that useTaskFormField reads, so that elements of different tags
 * fit.
 */
interface OptionPickerProps {
  attributes: { name: string; displayMode: string | null }
  options: readonly PickerOption[]
}

/**
 * A locked picker still shows its value but cannot be opened.
 */
function OptionPicker({ attributes, options }: OptionPickerProps) {
  const { field, isLocked, report } = useTaskFormField(attributes)
  return (
    <PickerWithIcon
      field={field}
      icon={<IonIcon name="ios-arrow-down" size={14 * scaleFactor} />}
      itemValues={options}
      enabled={!isLocked}
      onValueChange={report}
      viewStyle={controlStyles.control}
    />
  )
}

/**
 * The minimum height keeps a switch row at least as tall as the other controls, and longer text
 * can make it grow.
 */
const styles = StyleSheet.create({
  switch: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12 * scaleFactor,
    minHeight: controlHeight,
  },
  text: {
    ...CommonStyles.openSansFont,
    flex: 1,
    fontSize: Scaling.fontSizes.normalText,
  },
})
