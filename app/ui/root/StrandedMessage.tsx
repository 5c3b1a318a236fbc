import { discardMessage } from 'app/actions/messaging'
import { findFormPhoto } from 'app/actions/tripWorkflow/photoFiles'
import type { ChatMessage } from 'app/models/messaging/Messaging'
import { clipboard } from 'app/platform/clipboard'
import { shareFile } from 'app/platform/share'
import { describeFailure } from 'app/ui/components/describeFailure'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent } from 'app/ui/components/PromptContent'
import { usePhoto } from 'app/ui/components/usePhoto'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { CommonStyles, scaleFactor, screenSmallerDim } from 'app/ui/theme'
import { useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'

/**
 * Shows the driver a message or photo that couldn't be delivered, once the truck has stopped. After
 * a logout, no other driver sees it.
 */
export function StrandedMessage() {
  const message = useAppSelector(({ messages, user }) =>
    messages.unsentMessages.find(({ sendStatus }) => user?.isLoggedIn && sendStatus === 'stranded'),
  )
  // Show each message as a separate prompt, so that a double tap doesn't dismiss the next one
  // unread.
  return message && <Note key={message.id} message={message} />
}

function Note({ message }: { message: ChatMessage }) {
  const { image } = message
  const text = message.text ?? ''
  const dispatch = useAppDispatch()
  const isMoving = useIsMoving()
  const path = useFormPhoto(image)
  const { photo } = usePhoto(path, photoBox)
  const [failure, setFailure] = useState<string>()

  const share = async () => {
    const subject = text.replace('\n', ', ')
    try {
      await shareFile({ path: path!, type: 'image/jpeg', title: 'Share Photo', subject })
    } catch (error) {
      setFailure(describeFailure(error))
    }
  }

  const title = describeReason(message, path !== null)
  const buttons = [
    ...(image ? [] : [{ text: 'COPY TEXT', onPress: () => clipboard.copy(text) }]),
    ...(path ? [{ text: 'SHARE', onPress: share }] : []),
    // Discarding the message also deletes the phone's only copy of the photo.
    { text: path ? 'DELETE' : 'DISMISS', onPress: () => dispatch(discardMessage(message)) },
  ]
  return (
    <>
      <ModalProxy visible={!isMoving && failure === undefined} aria-label={title}>
        <PromptContent buttons={buttons}>
          <Text style={[CommonStyles.sansSemibold, CommonStyles.errorModalText, styles.title]}>
            {title}
          </Text>
          <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>{text}</Text>
          {photo && <View style={styles.photo}>{photo}</View>}
        </PromptContent>
      </ModalProxy>
      <ErrorModal
        visible={failure !== undefined}
        errorText={failure}
        onButtonPress={() => setFailure(undefined)}
      />
    </>
  )
}

function describeReason({ chatChannelSid, image }: ChatMessage, hasPhoto: boolean) {
  if (chatChannelSid) return 'This message was not sent, because its chat no longer exists:'
  if (!image) return 'This form was not submitted because you are no longer on its trip:'
  const request = hasPhoto ? 'save it with SHARE and send it' : 'send it'
  return `Your carrier's office did not get the photo of this form. Please ${request} as a document:`
}

/** Returns the path of the photo, or null until it is known that the phone still has it. */
function useFormPhoto(image: string | null) {
  const [path, setPath] = useState<string | null>(null)
  useEffect(() => {
    if (image) findFormPhoto(image).then(setPath, () => {})
  }, [image])
  return path
}

const photoBox = { width: 0.65 * screenSmallerDim, height: screenSmallerDim }

const styles = StyleSheet.create({
  title: { marginBottom: 10 * scaleFactor },
  photo: { marginTop: 10 * scaleFactor },
})
