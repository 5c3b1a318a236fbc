import { LegendList, type LegendListRef } from '@legendapp/list/react-native'
import { loadEarlierMessages } from 'app/actions/messaging'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { ChannelEntry } from 'app/models/chat/ChannelEntry'
import { getSid } from 'app/models/chat/channelEntries'
import type { ChatMessage as ChatMessageRecord } from 'app/models/chat/Messaging'
import { TextButton } from 'app/ui/components/TextButton'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { linkButton, screenStyles } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { useEffect, useMemo, useRef } from 'react'
import { Platform, StyleSheet, Text, View } from 'react-native'
import { ChatMessage, TypingRow } from './ChatMessage'
import { type Company, describeMessage, getMessageKey } from './describeMessage'
import { moveByArrows } from './moveByArrows'
import { getChatZone } from './selectors'

const logger = getLogger('app.ui.screens.messaging.ChatRoom')

interface ConversationProps {
  entry: ChannelEntry
  /** Who looks at it when that is not the driver. */
  reader?: string
}

/** The messages of a channel, the newest at the bottom. */
export function Conversation({ entry, reader }: ConversationProps) {
  const { channelMessages, channelMembers, authors, typingMembers, hasEarlierMessages } = entry
  const ownIdentity = useAppSelector(state => reader ?? state.user?.remoteId ?? null)
  const timezone = useAppSelector(getChatZone)
  const list = useRef<LegendListRef>(null)

  const oldestFirst = useMemo(() => channelMessages.toReversed(), [channelMessages])
  const company = useMemo<Company>(
    () => ({ authors, channelMembers, ownIdentity, timezone }),
    [authors, channelMembers, ownIdentity, timezone],
  )
  const typists = typingMembers
    .map(typist => channelMembers.find(({ identity }) => identity === typist))
    .filter(member => member && member.identity !== ownIdentity)

  // Whoever sends a message wants to see it, wherever they were reading.
  const newest = channelMessages.at(0)
  const written = newest?.sendStatus === 'unsent' ? getMessageKey(newest) : null
  useEffect(() => {
    if (written) void list.current?.scrollToEnd({ animated: true })
  }, [written])

  return (
    <LegendList
      ref={list}
      {...(Platform.OS === 'web' ? moveByArrows : keepKeyboard)}
      role="region"
      aria-label="Messages"
      tabIndex={0}
      data={oldestFirst}
      extraData={company}
      keyExtractor={getMessageKey}
      renderItem={renderMessage}
      recycleItems
      estimatedItemSize={100 * scaleFactor}
      initialScrollAtEnd
      alignItemsAtEnd
      maintainScrollAtEnd
      maintainVisibleContentPosition
      style={styles.list}
      ListHeaderComponent={
        hasEarlierMessages ? <EarlierMessages channelSid={getSid(entry)} /> : null
      }
      ListEmptyComponent={<Text style={screenStyles.centeredText}>No Messages</Text>}
      ListFooterComponent={
        <View style={styles.end}>
          {typists.map(person => (
            <TypingRow key={person!.identity} person={person!} />
          ))}
        </View>
      }
    />
  )
}

const keepKeyboard = {
  keyboardShouldPersistTaps: 'handled',
  keyboardDismissMode: 'interactive',
} as const

interface RenderedItem {
  data: readonly ChatMessageRecord[]
  index: number
  extraData: Company
}

const renderMessage = ({ data, index, extraData }: RenderedItem) => (
  <ChatMessage {...describeMessage(data, index, extraData)} />
)

function EarlierMessages({ channelSid }: { channelSid: string }) {
  const dispatch = useAppDispatch()
  const { prompt, showNotice } = useNotice()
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
        // On the way to the field the Tab key would scroll up to it; arrow keys lead here.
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
