/*
 * Shows one channel with its title, messages and text field, or a notice if the channel isn't in
 * the store. The parts select their own state, so that a new message doesn't re-render the field.
 * While messages are shown, a timer reports them as read. The composer turns changes of the text
 * into typing reports and passes sent texts to the store's actions.
 */
import { sendMessage, setAllMessagesConsumed, setTypingStatus } from 'app/actions/messaging'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { findEntry } from 'app/models/messaging/channelEntries'
import { AboveKeyboard } from 'app/ui/components/AboveKeyboard'
import { SimpleLineIcon } from 'app/ui/components/GlyphIcons'
import { backButton } from 'app/ui/components/headerButtons'
import { ScreenFrame } from 'app/ui/components/Screen'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { useLeaveWithoutMessaging } from 'app/ui/screens/shared/useLeaveWithoutMessaging'
import { Colors, scaleFactor, semibold } from 'app/ui/theme'
import { useEffect, useRef } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { ChatInputToolbar } from './ChatInputToolbar'
import { Conversation } from './Conversation'
import { RoomTitle } from './RoomTitle'
import { countNewlySeen } from './selectors'

const logger = getLogger('app.ui.screens.messaging.ChatRoom')

interface ChatRoomProps {
  channelSid: string
  onBack: () => unknown
  onGotoDashboard: () => unknown
}

/** Shows the messages of a channel, and a field for answering. */
export function ChatRoom({ channelSid, onBack, onGotoDashboard }: ChatRoomProps) {
  // Selects just the members and not the entry, which changes with each message. Undefined means
  // that the channel wasn't found, and leads to the notice below.
  const members = useAppSelector(
    state => findEntry(state.messages.chatChannels, channelSid)?.channelMembers,
  )
  useLeaveWithoutMessaging(onGotoDashboard)
  return (
    <ScreenFrame header={{ left: backButton(onBack), title: <RoomTitle members={members} /> }}>
      {members ? (
        <AboveKeyboard>
          <Messages channelSid={channelSid} />
          <Composer channelSid={channelSid} />
        </AboveKeyboard>
      ) : (
        <View style={styles.missing}>
          <SimpleLineIcon name="speech" size={64 * scaleFactor} color={Colors.offWhiteColor} />
          <Text style={screenStyles.centeredText}>
            Cannot find the message channel. Messaging may be offline.
          </Text>
        </View>
      )}
    </ScreenFrame>
  )
}

/** Shows the messages. When a new one arrives, only this part of the screen re-renders. */
function Messages({ channelSid }: { channelSid: string }) {
  // Selected anew here, because the entry can be gone before the parent has re-rendered. Nothing
  // is drawn then.
  const entry = useAppSelector(state => findEntry(state.messages.chatChannels, channelSid))
  useReadMark(channelSid)
  return entry && <Conversation entry={entry} />
}

/** Reports to the office which messages the driver has seen. */
function useReadMark(channelSid: string) {
  const dispatch = useAppDispatch()
  const newlySeen = useAppSelector(state => countNewlySeen(state, channelSid))
  // With 2 newly seen messages, reports go out after 0.2 seconds, then 10.2, 20.2 and so on. Once
  // the count changes, the effect starts over: at 0 it stays quiet, at 3 it reports again after
  // 200 ms.
  useEffect(() => {
    if (newlySeen === 0) return
    const tell = () => {
      dispatch(setAllMessagesConsumed(channelSid))
      // Repeat this until the report has arrived.
      timer = setTimeout(tell, 10_000)
    }
    // Let the messages render first.
    let timer = setTimeout(tell, 200)
    // Reads the variable when the cleanup runs, so it stops the latest timer and not just the
    // first one. Without it, reports would go on after leaving the room.
    return () => clearTimeout(timer)
  }, [dispatch, channelSid, newlySeen])
}

function Composer({ channelSid }: { channelSid: string }) {
  const dispatch = useAppDispatch()
  const isOnline = useAppSelector(state => state.messages.isOnline)
  // A ref, because nothing on the screen depends on it and a change needn't re-render.
  const isTyping = useRef(false)

  const reportTyping = (text: string) => {
    // Text is reported as typing on each change, but an empty field only once. Typing "A", "At"
    // and then clearing the field dispatches true, true, false. Clearing it again dispatches
    // nothing.
    if (text || isTyping.current) dispatch(setTypingStatus(channelSid, text !== ''))
    isTyping.current = text !== ''
  }
  const send = async (text: string) => {
    try {
      await dispatch(sendMessage(channelSid, { text }))
    } catch (error) {
      logger.debug(`send message error: ${describeError(error)}`)
      // The toolbar puts the text back into the field only if this promise rejects, so the error
      // has to be passed on after logging.
      throw error
    }
  }
  // Being offline locks the toolbar but keeps it mounted, so a half-written text is still there
  // when the connection returns.
  return (
    <>
      {!isOnline && (
        <Text role="status" style={styles.offline}>
          You are not connected to the messaging service.
        </Text>
      )}
      <ChatInputToolbar disabled={!isOnline} onChangeText={reportTyping} onSend={send} />
    </>
  )
}

const styles = StyleSheet.create({
  offline: {
    ...semibold('smallText', Colors.darkGrayColor),
    backgroundColor: Colors.yellowColor,
    textAlign: 'center',
    padding: 4 * scaleFactor,
  },
  missing: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10 * scaleFactor,
    padding: 14 * scaleFactor,
  },
})
