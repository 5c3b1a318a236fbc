/*
 * Draws one row of a channel list: an unread mark, the author's avatar, the sender, a shortened
 * text and the message's age. The row's content comes from `entry`, while the store supplies the
 * user, who is needed to count unread messages and to recognise the user's own ones. A channel
 * without messages gets a placeholder but can still be pressed.
 */
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import { getSid } from 'app/models/messaging/channelEntries'
import type { ChatMessage } from 'app/models/messaging/Messaging'
import { checkUnreadMessagesForChannel } from 'app/reducers/messages'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useAppSelector } from 'app/ui/hooks/store'
import { bold, Colors, plain, scaleFactor } from 'app/ui/theme'
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { ChatAvatar } from './ChatAvatar'
import { isSystemMessage } from './describeMessage'
import { MessageAge } from './MessageAge'
import { getPersonName, getRoleLabel, type Person } from './people'

interface ChannelRowProps {
  entry: ChannelEntry
  /**
   * Receives the channel's sid, so a list can give the same function to all its rows. With a new
   * function on every render, `memo` could not skip unchanged rows.
   */
  onPress: (channelSid: string) => unknown
}

/** Shows a channel's newest message. */
export const ChannelRow = memo(function ChannelRow({ entry, onPress }: ChannelRowProps) {
  const { channelMessages, authors } = entry
  const user = useAppSelector(state => state.user)
  // The newest message comes first in the list. In an empty channel this is undefined, which
  // selects the placeholder below.
  const message = channelMessages.at(0)
  const author = authors.find(({ identity }) => identity === message?.authorIdentity)
  const isUnread = checkUnreadMessagesForChannel(entry, user) > 0
  return (
    <TouchableOpacity onPress={() => onPress(getSid(entry))} style={styles.row}>
      {message ? (
        <>
          <View
            {...(isUnread && { role: 'img', 'aria-label': 'Unread' })}
            style={[styles.mark, isUnread && styles.unread]}
          />
          <ChatAvatar person={author} initials={isSystemMessage(message) ? 'SM' : undefined} />
          <View style={styles.texts}>
            <Text numberOfLines={2} style={styles.sender}>
              {describeSender(message, author, user?.remoteId)}
            </Text>
            <Text numberOfLines={2} style={styles.text}>
              {message.text?.replace(/[\t\n\r]/g, ' ').trim()}
            </Text>
          </View>
          <MessageAge message={message} style={styles.age} />
        </>
      ) : (
        <Text style={styles.text}>No Messages</Text>
      )}
    </TouchableOpacity>
  )
})

/**
 * The order of the checks matters. System messages are recognised before the author is looked at,
 * so they never appear as "Unknown User". The user's own name gives way to "Me", and without a
 * known `ownIdentity` the name and role are shown instead.
 */
function describeSender(message: ChatMessage, author?: Person, ownIdentity?: string | null) {
  if (isSystemMessage(message)) return 'System Message'
  if (!author) return 'Unknown User'
  if (author.identity === ownIdentity) return 'Me'
  return `${getPersonName(author)} (${getRoleLabel(author.role)})`
}

/**
 * The mark keeps its size when it has no colour, so the texts of read and unread rows line up.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8 * scaleFactor,
    minHeight: 64 * scaleFactor,
    padding: 10 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  mark: { width: 6 * scaleFactor, height: 6 * scaleFactor, borderRadius: 3 * scaleFactor },
  unread: { backgroundColor: Colors.dutyStatusColors.onDuty },
  texts: { flex: 1, gap: 2 * scaleFactor },
  sender: bold('normalText'),
  text: plain('normalText'),
  age: {
    ...plain('smallText', Colors.offWhiteColor),
    minWidth: 64 * scaleFactor,
    maxWidth: 76 * scaleFactor,
    textAlign: 'right',
  },
})
