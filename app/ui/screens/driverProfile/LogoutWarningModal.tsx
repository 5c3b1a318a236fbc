/*
 * Shows a warning with an icon, a text and either two buttons or a single OK. It keeps no state:
 * the parent controls the visibility and must hide the dialog in its button handlers.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent } from 'app/ui/components/PromptContent'
import { Spacer } from 'app/ui/components/Spacer'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import type { ReactElement } from 'react'
import { StyleSheet, Text } from 'react-native'

/**
 * Both handlers are required, even where OK is the only button and onCancel can't be called.
 */
interface LogoutWarningModalProps {
  visible: boolean
  mainText: string
  icon?: ReactElement
  continueButtonText?: string
  cancelButtonText?: string
  /** If false, "OK" is the only button. */
  showCancelButton?: boolean
  onContinue: PressAction
  onCancel: PressAction
}

/**
 * Created once, because it doesn't depend on any props. It is the default for the icon.
 */
const warningIcon = (
  <FontAwesomeIcon name="warning" size={Math.round(32 * scaleFactor)} color={Colors.redColor} />
)

/**
 * Without a cancel button, OK calls onContinue and both button texts are ignored. The main text
 * also serves as the label for screen readers.
 */
export function LogoutWarningModal({
  visible,
  mainText,
  icon = warningIcon,
  continueButtonText = 'CONTINUE',
  cancelButtonText = 'CANCEL',
  showCancelButton = true,
  onContinue,
  onCancel,
}: LogoutWarningModalProps) {
  return (
    <ModalProxy visible={visible} aria-label={mainText}>
      <PromptContent
        buttons={
          showCancelButton
            ? [
                // As in all other prompts, CANCEL comes first. A hurried press must not lose a log.
                { text: cancelButtonText, onPress: onCancel },
                { text: continueButtonText, onPress: onContinue },
              ]
            : [{ text: 'OK', onPress: onContinue }]
        }
      >
        {icon}
        <Spacer height={10 * scaleFactor} />
        <Text style={styles.text}>{mainText}</Text>
      </PromptContent>
    </ModalProxy>
  )
}

/**
 * The alignment comes last, so it wins over any alignment in the shared styles.
 */
const styles = StyleSheet.create({
  text: { ...CommonStyles.openSansFont, ...CommonStyles.errorModalText, textAlign: 'center' },
})
