import { pointer } from 'app/platform/pointer'
import { type IconElement, recolorIcon } from 'app/ui/components/Icons'
import { RoundIconButton } from 'app/ui/components/RoundIconButton'
import { FieldTitle } from 'app/ui/components/TitledBlock'
import { TouchableWithoutFeedback } from 'app/ui/components/Touchables'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { type RefObject, use, useState } from 'react'
import {
  type StyleProp,
  TextInput,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { type FieldControlProps, getMarkColor } from './fields'

// Loaded with this module: a press that began before wouldn't count.
const { whenReleased } = pointer

export interface TextFieldProps extends TextInputProps, Omit<FieldControlProps, 'ref'> {
  /** Stands at the right end. */
  icon?: IconElement
  /** Makes a round button of the icon. */
  onIconPress?: PressAction
  /** What a screen reader calls that button. */
  iconLabel?: string
  iconDisabled?: boolean
  iconColor?: string
  /** Without a background while it is not editable. */
  changeStyleIfDisabled?: boolean
  viewStyle?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/** What the text controls have in common: a frame with the platform's text input in it. */
export function TextField({
  input,
  field,
  icon,
  onIconPress,
  iconLabel = 'Find',
  iconDisabled,
  iconColor = Colors.offWhiteColor,
  errorColor,
  warningColor,
  changeStyleIfDisabled = true,
  viewStyle,
  textStyle,
  editable = true,
  placeholder = 'Enter text here',
  onChangeText,
  onFocus,
  onBlur,
  ...inputProps
}: TextFieldProps & { input: RefObject<TextInput | null> }) {
  const title = use(FieldTitle)
  const [typed, setTyped] = useState('')
  const isDisabled = !editable || field?.submitting === true
  const markColor = getMarkColor({ field, errorColor, warningColor })
  const textColor = field?.active ? undefined : markColor

  return (
    <View
      style={[
        CommonStyles.textInputViewStyle,
        markColor && { borderColor: markColor },
        viewStyle,
        !editable && changeStyleIfDisabled && CommonStyles.transparentBG,
      ]}
    >
      <TextInput
        aria-label={title || placeholder}
        aria-invalid={field?.touched && Boolean(field.error)}
        returnKeyType="done"
        autoCapitalize="none"
        selectTextOnFocus={inputProps.secureTextEntry}
        value={field && (Number.isNaN(field.value) ? typed : String(field.value ?? ''))}
        {...inputProps}
        ref={input}
        placeholder={placeholder}
        placeholderTextColor={textColor ?? Colors.textInputColors.placeholderText}
        editable={!isDisabled}
        disableFullscreenUI
        onChangeText={text => {
          setTyped(text)
          field?.onChange(text)
          onChangeText?.(text)
        }}
        onFocus={event => {
          field?.onFocus()
          onFocus?.(event)
        }}
        onBlur={event => {
          // It may bring up errors, which move what lies below them.
          if (field) whenReleased(field.onBlur)
          onBlur?.(event)
        }}
        style={[
          CommonStyles.textInputTextStyle,
          textStyle,
          textColor && { color: textColor },
          // Whatever lies around a field that can't be edited gets its touches.
          !editable && { pointerEvents: 'none' },
        ]}
      />
      {icon && onIconPress && (
        <RoundIconButton
          icon={icon}
          size={20 * scaleFactor}
          onPress={onIconPress}
          disabled={iconDisabled}
          aria-label={iconLabel}
        />
      )}
      {icon && !onIconPress && (
        <TouchableWithoutFeedback
          onPress={() => input.current?.focus()}
          disabled={isDisabled}
          accessible={false}
          tabIndex={-1}
          aria-hidden
          style={CommonStyles.iconContainer}
        >
          {recolorIcon(icon, textColor ?? iconColor)}
        </TouchableWithoutFeedback>
      )}
    </View>
  )
}
