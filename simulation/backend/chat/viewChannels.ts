/*
 * Turns the chat server's stored channels into the entries that the app's chat models use, seen
 * from the dispatcher's side. Each channel is handled on its own: its latest messages give the
 * authors, the newest index and the unread flag, while its member list gives the members and who
 * is typing.
 */
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import {
  ChatChannel,
  ChatChannelMember,
  ChatMessage,
  ChatMessageAuthor,
} from 'app/models/messaging/Messaging'
import type { ChannelRow } from '../tables'
import { type ChatServer, findMember } from './ChatServer'
import { describeMember, describeMessage } from './describe'
import { DISPATCHER } from './people'

/** Returns the channels as the dispatcher's phone would show them, with their latest messages. */
export const viewChannels = (chat: ChatServer): ChannelEntry[] =>
  chat.db.channels.all().map(channel => viewChannel(chat, channel))

function viewChannel(chat: ChatServer, channel: ChannelRow): ChannelEntry {
  // The authors and the unread flag come from these 100 rows alone, so somebody who wrote only
  // before them isn't among the authors.
  const messages = chat.getMessages(channel.id).slice(-100)
  // With -1, for a dispatcher who isn't a member or has no read index, even a message with index 0
  // counts as new.
  const readIndex = findMember(channel, DISPATCHER)?.read_index ?? -1
  const people = [...new Set(messages.map(({ author }) => author))]
    .map(author => chat.getPerson(author))
    .filter(person => person !== undefined)
  return {
    chatChannel: new ChatChannel({ twilioSid: channel.id, friendlyName: channel.name }),
    channelMembers: channel.members.flatMap(member => {
      const person = chat.getPerson(member.identity)
      return person ? [ChatChannelMember.fromTwilio(describeMember(channel, member), person)] : []
    }),
    authors: people.map(person => ChatMessageAuthor.fromTwilio(person)),
    channelMessages: messages
      .map(row =>
        ChatMessage.fromTwilio({ ...describeMessage(row), timestamp: new Date(row.sent_at) }),
      )
      .reverse(),
    completeUpTo: messages.at(-1)?.index ?? -1,
    typingMembers: channel.members
      .map(({ identity }) => identity)
      .filter(identity => chat.isTyping(channel, identity)),
    receivedNewMessages: messages.some(
      ({ author, index }) => author !== DISPATCHER && index > readIndex,
    ),
    hasEarlierMessages: false,
    lastConsumedMessageIndex: readIndex,
  }
}
