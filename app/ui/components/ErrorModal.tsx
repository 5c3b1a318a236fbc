/*
 * Shows an icon, a message and a single button in a modal. It holds no state: the caller controls
 * visible, and should clear it in onButtonPress to close the prompt.
 */
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import type { ReactElement } from 'react'
import { Text } from 'react-native'
import { FontAwesomeIcon } from './GlyphIcons'
import { ModalProxy } from './Modal'
import { PromptContent } from './PromptContent'
import { Spacer } from './Spacer'

export interface ErrorModalProps {
  icon?: ReactElement
  errorText?: string
  buttonText?: string
  visible?: boolean
  onButtonPress?: PressAction
}

/**
 * Created once and shared by the modals that pass no icon. The size is rounded to a whole number:
 * a scale factor of 1.1 gives 35.2, so 35.
 */
const errorIcon = (
  <FontAwesomeIcon
    name="warning"
    size={Math.round(32 * scaleFactor)}
    color={Colors.errorTextColor}
  />
)

/** Shows a prompt that only closes with its button. */
export function ErrorModal({
  icon = errorIcon,
  errorText = 'ERROR',
  buttonText = 'DISMISS',
  visible,
  onButtonPress,
}: ErrorModalProps) {
  // The message also serves as the modal's label for screen readers.
  return (
    <ModalProxy visible={visible} aria-label={errorText}>
      <PromptContent buttons={[{ text: buttonText, onPress: onButtonPress }]}>
        {icon}
        <Spacer height={20 * scaleFactor} />
        <Text style={[CommonStyles.sansSemibold, CommonStyles.errorModalText]}>{errorText}</Text>
      </PromptContent>
    </ModalProxy>
  )
}
