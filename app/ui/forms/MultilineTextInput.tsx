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

/** A text field of several lines, which the return key leaves. */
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
      // Browsers begin a new line unless somebody listens for the key.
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
