/*
 * Shows a warning that quotes the picked time, with buttons supplied by the caller. The modal is
 * visible whenever it is rendered, so the caller opens and closes it by mounting and unmounting
 * it.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent, type PromptContentProps } from 'app/ui/components/PromptContent'
import { Spacer } from 'app/ui/components/Spacer'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { Text } from 'react-native'

interface PickedTimePromptProps extends Pick<PromptContentProps, 'buttons'> {
  /**
   * The time as the driver should read it, without parentheses. They are added here, and
   * `explanation` follows them directly, so it needs its own leading space: '2:30 am' and ' is too
   * early.' give "(2:30 am) is too early."
   */
  picked: string
  /** Continues the sentence "The time you selected (2:30 am)". */
  explanation: string
}

/** Explains why the app doesn't simply use the picked time. */
export const PickedTimePrompt = ({ picked, explanation, buttons }: PickedTimePromptProps) => (
  <ModalProxy visible aria-label={`The time you selected (${picked})${explanation}`}>
    <PromptContent buttons={buttons}>
      <FontAwesomeIcon
        name="warning"
        size={Math.round(40 * scaleFactor)}
        color={Colors.yellowColor}
      />
      <Spacer height={10 * scaleFactor} />
      <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>
        The time you selected <Text style={CommonStyles.sansBold}>({picked})</Text>
        {explanation}
      </Text>
    </PromptContent>
  </ModalProxy>
)
