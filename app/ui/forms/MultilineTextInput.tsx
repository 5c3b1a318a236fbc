import { fontSizes, scaleFactor } from 'app/ui/theme'
import { useRef } from 'react'
import { Keyboard, StyleSheet, type TextInput } from 'react-native'
import { type FieldControlProps, useFocusHandle } from './fields'
import { TextField, type TextFieldProps } from './TextField'

export interface MultilineTextInputProps
  extends Omit<TextFieldProps, 'icon' | 'onIconPress'>,
    FieldControlProps {
  height?: number
}

/** Shows a text field with several lines. The return key leaves the field. */
export function MultilineTextInput({
  height = 80 * scaleFactor,
  viewStyle,
  textStyle,
  ref,
  ...props
}: MultilineTextInputProps) {
  const input = useRef<TextInput>(null)
  useFocusHandle(ref, 'MultilineTextInput', 'focusing multiline input', input)
  return (
    <TextField
      multiline
      blurOnSubmit
      // Without a submit handler, browsers insert a line break when the return key is pressed.
      onSubmitEditing={Keyboard.dismiss}
      changeStyleIfDisabled={false}
      {...props}
      input={input}
      viewStyle={[styles.frame, viewStyle, { height }]}
      textStyle={[styles.text, textStyle]}
    />
  )
}

const styles = StyleSheet.create({
  frame: { alignItems: 'flex-start' },
  text: {
    alignSelf: 'stretch',
    textAlignVertical: 'top',
    fontSize: fontSizes.smallText * scaleFactor,
  },
})
