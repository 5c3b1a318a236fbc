/*
 * Builds a prompt from an icon, a title and an optional bulleted list, with one or two buttons,
 * and shows it in a modal. It keeps no state: the caller controls `visible` and has to change it
 * in the handlers if the prompt should close.
 */
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import type { ReactElement } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { FontAwesomeIcon } from './GlyphIcons'
import { ModalProxy } from './Modal'
import { PromptContent } from './PromptContent'
import { Spacer } from './Spacer'

export interface WarningModalProps {
  visible: boolean
  /**
   * Shown as text and also passed to the modal as its accessible name.
   */
  titleText: string
  onContinue: PressAction
  /** If missing, there is only the continue button. */
  onCancel?: PressAction
  icon?: ReactElement
  issues?: readonly string[]
  continueButtonText?: string
  cancelButtonText?: string
}

/**
 * Created once when the module loads, and shared by the modals that pass no icon.
 */
const warningIcon = (
  <FontAwesomeIcon name="warning" size={Math.round(40 * scaleFactor)} color={Colors.yellowColor} />
)

export function WarningModal({
  visible,
  titleText,
  onContinue,
  onCancel,
  icon = warningIcon,
  issues = [],
  continueButtonText = 'CONTINUE',
  cancelButtonText = 'CANCEL',
}: WarningModalProps) {
  // Spreading an empty array adds no entry, so without onCancel the continue button is the only
  // one. Otherwise, cancel goes before continue.
  return (
    <ModalProxy visible={visible} aria-label={titleText}>
      <PromptContent
        buttons={[
          ...(onCancel ? [{ text: cancelButtonText, onPress: onCancel }] : []),
          { text: continueButtonText, onPress: onContinue },
        ]}
      >
        {icon}
        <Spacer height={10 * scaleFactor} />
        <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>{titleText}</Text>
        {issues.length > 0 && (
          <View style={styles.issues}>
            {issues.map((issue, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two issues can read the same
              <View key={index} style={styles.issue}>
                <Text style={[CommonStyles.sansBold, styles.text]}>{'•'}</Text>
                <Text style={[CommonStyles.openSansFont, styles.text, styles.issueText]}>
                  {issue}
                </Text>
              </View>
            ))}
          </View>
        )}
      </PromptContent>
    </ModalProxy>
  )
}

/**
 * The flexible issue text takes the width beside the bullet, so wrapped lines stay aligned to the
 * right of it.
 */
const styles = StyleSheet.create({
  text: { color: Colors.whiteColor, fontSize: Scaling.fontSizes.normalText },
  issues: {
    alignSelf: 'stretch',
    marginTop: 10 * scaleFactor,
    paddingHorizontal: 20 * scaleFactor,
    gap: 4 * scaleFactor,
  },
  issue: { flexDirection: 'row', gap: 6 * scaleFactor },
  issueText: { flex: 1 },
})
