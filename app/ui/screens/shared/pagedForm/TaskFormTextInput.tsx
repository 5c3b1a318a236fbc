/*
 * Shows a single-line or multiline text input for a template field and moves the focus from one
 * input to the next. Each input registers its handle in a map shared through the paged form's
 * context, and the submit key uses that map to find where to go. Edits reach the field while the
 * driver types, but the paged form hears of them only when the input loses focus.
 */
import { findNextInput } from 'app/models/forms/shownFields'
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import { iOSfoldToAscii } from 'app/models/forms/validators'
import type { FieldHandle } from 'app/ui/forms/fields'
import { MultilineTextInput } from 'app/ui/forms/MultilineTextInput'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { CommonStyles, scaleValue } from 'app/ui/theme'
import { use, useEffect, useRef } from 'react'
import { Keyboard, StyleSheet, Text } from 'react-native'
import { PagedFormContext } from './PagedFormContext'
import { controlHeight, controlStyles } from './styles'
import { useTaskFormField } from './TaskFormField'
import { pickWord } from './templateValues'

export function TaskFormTextInput({ element }: { element: FormElement<'TextInput'> }) {
  const { name, placeholder, lines, keyboardType, returnKeyType } = element.attributes
  const { textInputs, handles, onTyping } = use(PagedFormContext)
  const { field, isLocked, report } = useTaskFormField(element.attributes, {
    normalize: iOSfoldToAscii,
  })
  const input = useRef<FieldHandle>(null)
  // Holds the value from the latest focus, so that onBlur can tell whether the visit changed
  // anything.
  const before = useRef(field.value)
  useEffect(() => {
    // A locked input stays out of the map, so the submit key passes over it.
    if (isLocked) return
    // The key is the element object, not its name. The ref is already set, because React attaches
    // refs before it runs effects.
    handles.set(element, input.current!)
    return () => {
      handles.delete(element)
    }
  }, [handles, element, isLocked])

  // Only sets the default key: the last of three inputs gets 'done' and the others 'next', unless
  // the template picks a listed key.
  const isLast = element === textInputs.at(-1)
  const props = {
    ref: input,
    field,
    editable: !isLocked,
    changeStyleIfDisabled: true,
    // A locked field must not ask for input.
    placeholder: placeholder ?? (isLocked ? '' : undefined),
    keyboardType: pickWord(keyboardType, keyboardTypes, undefined),
    returnKeyType: pickWord(returnKeyType, returnKeyTypes, isLast ? 'done' : 'next'),
    onFocus: () => {
      before.current = field.value
      // TaskFormView judges its boxes by this value until the blur, so a box that depends on this
      // field does not come or go at each keystroke.
      onTyping({ [name]: field.value })
    },
    onBlur: () => {
      onTyping(null)
      // Changing "12" to "123" and back to "12" before leaving reports nothing.
      if (field.value !== before.current) report(field.value)
    },
    onSubmitEditing: () => {
      // Inputs that are hidden or locked have no handle, so the test leaves them out.
      const next = findNextInput(textInputs, element, other => handles.has(other))
      if (next) handles.get(next)!.focus()
      else Keyboard.dismiss()
    },
  }
  // Missing answers are reported for all fields together.
  const error = field.touched && field.error !== 'Required.' && field.error
  return (
    <>
      {lines && lines > 1 ? (
        <MultilineTextInput
          {...props}
          blurOnSubmit={false}
          height={Math.max(scaleValue(8 + 18 * lines), controlHeight)}
        />
      ) : (
        <TextInputWithIcon {...props} viewStyle={controlStyles.control} />
      )}
      {error && <Text style={styles.error}>{error}</Text>}
    </>
  )
}

const keyboardTypes = [
  'default',
  'numeric',
  'number-pad',
  'decimal-pad',
  'phone-pad',
  'email-address',
  'url',
] as const
const returnKeyTypes = ['done', 'go', 'next', 'search', 'send'] as const

const styles = StyleSheet.create({
  error: { ...CommonStyles.errorText, ...CommonStyles.openSansFont },
})
