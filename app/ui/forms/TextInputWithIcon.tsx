import { useRef } from 'react'
import type { TextInput } from 'react-native'
import { type FieldControlProps, useFocusHandle } from './fields'
import { TextField, type TextFieldProps } from './TextField'

export type TextInputWithIconProps = TextFieldProps & FieldControlProps

/**
 * Shows a text field with one line. The return key keeps the focus, so `onSubmitEditing` can move
 * it.
 */
export function TextInputWithIcon({ ref, ...props }: TextInputWithIconProps) {
  const input = useRef<TextInput>(null)
  useFocusHandle(ref, 'TextInputWithIcon', 'focusing input', input)
  return <TextField blurOnSubmit={false} {...props} input={input} />
}
