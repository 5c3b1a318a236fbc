/*
 * Shows the current question in a modal with a warning sign, and is visible as long as question
 * isn't null. The parent owns that state, so each button calls onClose to clear it.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent } from 'app/ui/components/PromptContent'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'
import type { Question } from './TripControls'

interface QuestionPromptProps {
  question: Question | null
  onClose: () => void
}

/** Asks the driver a question. Only its buttons close the prompt. */
export function QuestionPrompt({ question, onClose }: QuestionPromptProps) {
  // A hidden prompt still renders, so null becomes an empty object and all four values are
  // undefined.
  const { text, title, isSerious, answers } = question ?? {}
  // Closes before running the action, so a question that onYes asks isn't cleared by this onClose.
  // Without answers, the button says "OK" and only closes.
  const answer = () => {
    onClose()
    return answers?.onYes()
  }
  return (
    <ModalProxy visible={question !== null} aria-label={title ?? text}>
      <PromptContent
        buttons={[
          ...(answers ? [{ text: answers.no, onPress: onClose }] : []),
          { text: answers?.yes ?? 'OK', onPress: answer },
        ]}
      >
        <FontAwesomeIcon
          name="warning"
          size={Math.round(32 * scaleFactor)}
          color={isSerious ? drivingViolation : drivingWarning}
        />
        {title && (
          <Text style={[CommonStyles.sansBold, CommonStyles.errorModalText, styles.text]}>
            {title}
          </Text>
        )}
        <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText, styles.text]}>
          {text}
        </Text>
      </PromptContent>
    </ModalProxy>
  )
}

const { drivingViolation, drivingWarning } = Colors.dutyStatusColors

const styles = StyleSheet.create({ text: { marginTop: 12 * scaleFactor } })
