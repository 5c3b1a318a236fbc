import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import type { ReactElement } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { FontAwesomeIcon } from './GlyphIcons'
import { ModalProxy } from './Modal'
import { PromptButtons } from './PromptButtons'
import { Spacer } from './Spacer'

export interface WarningModalProps {
  visible: boolean
  titleText: string
  onContinue: PressAction
  /** Without it there is only the continue button. */
  onCancel?: PressAction
  icon?: ReactElement
  issues?: readonly string[]
  continueButtonText?: string
  cancelButtonText?: string
}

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
  return (
    <ModalProxy visible={visible} aria-label={titleText}>
      {icon}
      <Spacer height={10 * scaleFactor} />
      <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>{titleText}</Text>
      {issues.length > 0 && (
        <ScrollView style={styles.issues} contentContainerStyle={styles.issueList}>
          {issues.map((issue, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two issues can read the same
            <View key={index} style={styles.issue}>
              <Text style={[CommonStyles.sansBold, styles.text]}>{'•'}</Text>
              <Text style={[CommonStyles.openSansFont, styles.text, styles.issueText]}>
                {issue}
              </Text>
            </View>
          ))}
        </ScrollView>
      )}
      <Spacer height={20 * scaleFactor} />
      <PromptButtons
        buttons={[
          ...(onCancel ? [{ text: cancelButtonText, onPress: onCancel }] : []),
          { text: continueButtonText, onPress: onContinue },
        ]}
      />
    </ModalProxy>
  )
}

const styles = StyleSheet.create({
  text: { color: Colors.whiteColor, fontSize: Scaling.fontSizes.normalText },
  issues: { alignSelf: 'stretch', flexGrow: 0, marginTop: 10 * scaleFactor },
  issueList: { paddingHorizontal: 20 * scaleFactor, gap: 4 * scaleFactor },
  issue: { flexDirection: 'row', gap: 6 * scaleFactor },
  issueText: { flex: 1 },
})
