/*
 * Shows a modal question with a cancel and a confirm button. It holds no state: the parent decides
 * with visible whether it is shown, and the buttons do nothing but call the parent's handlers, so
 * the parent has to change visible after an answer.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent } from 'app/ui/components/PromptContent'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'

interface DefectsWarningProps {
  visible: boolean
  onCancel: () => void
  onConfirm: PressAction
}

/**
 * Serves both as the visible heading and as the modal's label for screen readers, so the two
 * cannot drift apart.
 */
const title = 'Confirm This Operation'

/** Warns the driver that the reported defects may prevent the next trip. */
export const DefectsWarning = ({ visible, onCancel, onConfirm }: DefectsWarningProps) => (
  <ModalProxy visible={visible} aria-label={title}>
    <PromptContent
      buttons={[
        { text: 'CANCEL', onPress: onCancel },
        { text: 'CONFIRM', onPress: onConfirm },
      ]}
    >
      <FontAwesomeIcon
        name="warning"
        size={Math.round(40 * scaleFactor)}
        color={Colors.dutyStatusColors.drivingViolation}
      />
      <Text style={[CommonStyles.sansBold, CommonStyles.errorModalText, styles.title]}>
        {title}
      </Text>
      <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>
        <Text style={CommonStyles.sansBold}>Warning:</Text> You have added several issues that may{' '}
        <Text style={CommonStyles.sansBold}>
          stop you from operating your vehicle until your vehicle{' '}
        </Text>
        is cleared by your carrier or a mechanic.{'\n\n'}Please contact your fleet soon or get in
        contact with a mechanic to fix the issues you have reported. You can also have them report
        the defects as fixed on this app when they are done.
      </Text>
    </PromptContent>
  </ModalProxy>
)

/**
 * Adds only the vertical margins; the rest of the heading's look comes from the shared styles
 * before it in the array.
 */
const styles = StyleSheet.create({ title: { marginVertical: 10 * scaleFactor } })
