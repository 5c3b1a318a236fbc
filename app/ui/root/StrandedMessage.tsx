import { discardMessage } from 'app/actions/messaging'
import { clipboard } from 'app/platform/clipboard'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent } from 'app/ui/components/PromptContent'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'

/**
 * Gives the driver a text back that has nowhere to go, once the truck stands. Nobody else sees it after
 * the log-out.
 */
export function StrandedMessage() {
  const dispatch = useAppDispatch()
  const message = useAppSelector(({ messages, user }) =>
    messages.unsentMessages.find(({ sendStatus }) => user?.isLoggedIn && sendStatus === 'stranded'),
  )
  const isMoving = useIsMoving()
  const text = message?.text ?? ''
  const title = message?.chatChannelSid
    ? 'This message was not sent, because its chat no longer exists:'
    : message?.image
      ? "Your carrier's office did not get the photo of this form. Please send it as a document:"
      : 'This form was not handed in, because you are no longer on its trip:'
  const dismiss = {
    text: 'DISMISS',
    onPress: () => message && dispatch(discardMessage(message)),
  }
  const copy = { text: 'COPY TEXT', onPress: () => clipboard.copy(text) }
  const buttons = message?.image ? [dismiss] : [copy, dismiss]
  return (
    <ModalProxy visible={message !== undefined && !isMoving} aria-label={title}>
      <PromptContent buttons={buttons}>
        <Text style={[CommonStyles.sansSemibold, CommonStyles.errorModalText, styles.title]}>
          {title}
        </Text>
        <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>{text}</Text>
      </PromptContent>
    </ModalProxy>
  )
}

const styles = StyleSheet.create({ title: { marginBottom: 10 * scaleFactor } })
