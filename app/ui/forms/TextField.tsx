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

// Load this with the module, because it misses presses that started before it was loaded.
const { whenReleased } = pointer

export interface TextFieldProps extends TextInputProps, Omit<FieldControlProps, 'ref'> {
  /** Shown at the right end. */
  icon?: IconElement
  /** Turns the icon into a round button. */
  onIconPress?: PressAction
  /** The name of the icon button for screen readers. */
  iconLabel?: string
  iconDisabled?: boolean
  iconColor?: string
  /** Removes the background while the field isn't editable. */
  changeStyleIfDisabled?: boolean
  viewStyle?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/** Shows a frame with the platform's text input. All text controls use it. */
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
          // Leaving the field may show errors, which move the controls below them. Wait until the
          // press ends.
          if (field) whenReleased(field.onBlur)
          onBlur?.(event)
        }}
        style={[
          CommonStyles.textInputTextStyle,
          textStyle,
          textColor && { color: textColor },
          // Touches on a field that isn't editable go to the view around it.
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
