import { useRef } from 'react'
import type { TextInput } from 'react-native'
import { type FieldControlProps, useFocusHandle } from './fields'
import { TextField, type TextFieldProps } from './TextField'

export type TextInputWithIconProps = TextFieldProps & FieldControlProps

/** A text field of one line. The return key leaves the focus to whoever listens to it. */
export function TextInputWithIcon({ ref, ...props }: TextInputWithIconProps) {
  const input = useRef<TextInput>(null)
  useFocusHandle(ref, 'TextInputWithIcon', 'focusing input', input)
  return <TextField blurOnSubmit={false} {...props} input={input} />
}
