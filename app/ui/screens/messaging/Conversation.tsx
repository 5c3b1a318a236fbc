/*
 * Turns a channel entry into what the message list needs: the messages with the oldest first, the
 * facts shared by all rows, and a header and footer. The header can offer to load earlier
 * messages, and the footer shows who is typing. Loading only dispatches an action, and the added
 * messages come back through the entry.
 */
import { loadEarlierMessages } from 'app/actions/messaging'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import { getSid } from 'app/models/messaging/channelEntries'
import { TextButton } from 'app/ui/components/TextButton'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { linkButton, screenStyles } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { useMemo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { TypingRow } from './ChatMessage'
import type { Company } from './describeMessage'
import { MessageList } from './MessageList'
import { getChatZone } from './selectors'

/**
 * The same logger name as in ChatRoom, so the entries of both appear under it.
 */
const logger = getLogger('app.ui.screens.messaging.ChatRoom')

interface ConversationProps {
  entry: ChannelEntry
  /** The identity of the reader, if that isn't the driver. */
  reader?: string
}

/** Shows the messages of a channel, with the newest at the bottom. */
export function Conversation({ entry, reader }: ConversationProps) {
  const { channelMessages, channelMembers, authors, typingMembers, hasEarlierMessages } = entry
  // A given reader takes precedence over the signed-in user. The result is null if there is
  // neither.
  const ownIdentity = useAppSelector(state => reader ?? state.user?.remoteId ?? null)
  const timezone = useAppSelector(getChatZone)

  // The entry holds the newest message first. This makes a reversed copy, since the array in the
  // store must not be changed, and makes it again only when the messages change.
  const oldestFirst = useMemo(() => channelMessages.toReversed(), [channelMessages])
  // The memoized rows compare this object by reference. A new one on each render would re-render
  // all of them, even when only someone's typing has changed.
  const company = useMemo<Company>(
    () => ({ authors, channelMembers, ownIdentity, timezone }),
    [authors, channelMembers, ownIdentity, timezone],
  )
  // Typing members are given by identity and looked up among the members. Identities without a
  // member are dropped, and so is the reader, who needn't see their own typing. The remaining ones
  // are defined, which the assertions below rely on.
  const typists = typingMembers
    .map(typist => channelMembers.find(({ identity }) => identity === typist))
    .filter(member => member && member.identity !== ownIdentity)

  return (
    <MessageList
      oldestFirst={oldestFirst}
      company={company}
      header={
        <>
          {hasEarlierMessages && <EarlierMessages channelSid={getSid(entry)} />}
          {oldestFirst.length === 0 && <Text style={screenStyles.centeredText}>No Messages</Text>}
        </>
      }
      footer={
        <View style={styles.end}>
          {typists.map(person => (
            <TypingRow key={person!.identity} person={person!} />
          ))}
        </View>
      }
    />
  )
}

function EarlierMessages({ channelSid }: { channelSid: string }) {
  const dispatch = useAppDispatch()
  const { prompt, showNotice } = useNotice()
  // Handles the failure itself, so the returned promise resolves even then. The error goes to the
  // log, and the driver gets a general text.
  const load = () =>
    dispatch(loadEarlierMessages(channelSid)).catch(error => {
      logger.debug(
        `Failed to load earlier messages in channel with sid ${channelSid}: ${describeError(error)}`,
      )
      showNotice({ text: 'Unable to load earlier messages. Please try again later.' })
    })
  return (
    <>
      <TextButton
        text="LOAD EARLIER MESSAGES"
        // The Tab key would scroll up to this button on its way to the text field. The arrow keys
        // lead here instead.
        tabIndex={-1}
        textStyle={[linkButton.textStyle, styles.centered]}
        paddingVertical={linkButton.paddingVertical}
        onPress={load}
      />
      {prompt}
    </>
  )
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  centered: { textAlign: 'center' },
  end: { paddingBottom: 14 * scaleFactor },
})
