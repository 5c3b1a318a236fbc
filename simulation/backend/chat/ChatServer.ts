/*
 * Holds the state of the chat and tells people's phones about changes. Channels and members live
 * in the database, while messages, typing timers, presence and news feeds are kept in memory, with
 * messages also appended to storage. Changes are put as events into the feeds of the people
 * concerned, from which their requests pick them up. Listeners on the server itself get `change`
 * and `message` instead. Channel rows are replaced rather than modified, so a row that a caller
 * holds can be out of date.
 */
import { assert } from 'app/core/assert'
import { Emitter } from 'app/core/Emitter'
import type { ChatMessageAttributes, TwilioUser } from 'app/models/messaging/Messaging'
import { type News, TYPING_TIME } from 'app/services/chat/backend/protocol'
import type { MessageRange } from 'app/services/chat/types'
import type { Database } from '../Database'
import { now } from '../resolvers'
import type { ChannelMemberRow, ChannelRow, ChatMessageRow } from '../tables'
import { describeChannel, describeMember, describeMessage } from './describe'
import { NewsFeed } from './NewsFeed'
import { Presence } from './Presence'
import { DISPATCHER, findPerson, SYSTEM } from './people'

type NewsEvent = News['events'][number]

/** The channels with their messages and members. Call `load` before anything else. */
export class ChatServer extends Emitter<{ change: undefined; message: ChatMessageRow }> {
  /**
   * Calls back both when a person comes online and when the leaving time has run out, so others
   * hear of either.
   */
  readonly presence = new Presence(identity => this.announcePerson(identity, 'online'))
  private readonly feeds = new Map<string, NewsFeed>()
  /**
   * Lists by channel ID, in ascending order of index. `getNextIndex` and `read` rely on the last
   * item being the newest.
   */
  private readonly messages = new Map<string, ChatMessageRow[]>()
  /** Messages to which their phones gave an ID. */
  private readonly sent = new Map<string, ChatMessageRow>()
  /**
   * The running timers by channel and person. Somebody is typing exactly as long as there is an
   * entry.
   */
  private readonly typing = new Map<string, ReturnType<typeof setTimeout>>()
  private loading: Promise<void> | undefined

  constructor(readonly db: Database) {
    super()
  }

  /** If true, the dispatcher doesn't read and answer automatically. */
  get isDispatcherQuiet() {
    return this.db.dispatchers.get(DISPATCHER)?.is_quiet ?? false
  }
  set isDispatcherQuiet(is_quiet) {
    this.db.dispatchers.save({ id: DISPATCHER, is_quiet })
    this.emit('change', undefined)
  }

  load() {
    // Concurrent and later callers share the first promise, so the stored messages are read and
    // kept once.
    this.loading ??= this.loadMessages()
    return this.loading
  }

  getFeed(identity: string) {
    // Creates the feed on first use, so events are also collected for people who haven't asked for
    // news yet.
    const feed = this.feeds.get(identity) ?? new NewsFeed()
    this.feeds.set(identity, feed)
    return feed
  }

  getChannelsOf(identity: string) {
    return this.db.channels.filter(channel => findMember(channel, identity) !== undefined)
  }

  getPerson(identity: string): TwilioUser | undefined {
    const person = findPerson(this.db, identity)
    // The person's own fields come last, so the dispatcher's fixed `online: true` overrides the
    // tracked presence. Drivers have no such field and keep the tracked value.
    return person && { online: this.presence.has(identity), ...person }
  }

  /** Returns true for people of the same carrier or of a shared channel. */
  isKnownTo(identity: string, other: string) {
    const { drivers } = this.db
    // Without the null check below, two drivers without a carrier would count as colleagues.
    const carrier = drivers.get(other)?.carrier_id
    return (
      identity === SYSTEM ||
      identity === DISPATCHER ||
      (carrier != null && drivers.get(identity)?.carrier_id === carrier) ||
      this.getChannelsOf(other).some(channel => findMember(channel, identity))
    )
  }

  /** Returns the messages oldest first. */
  getMessages(channelId: string): readonly ChatMessageRow[] {
    return this.messages.get(channelId) ?? []
  }

  /** Returns the oldest messages of the range if it has a start, and the latest ones otherwise. */
  getPage(channelId: string, { count, from, upTo = Infinity }: MessageRange) {
    const messages = this.getMessages(channelId)
    // With messages 0 to 9 and a count of 3, no limits give 7 to 9, `from` 2 gives 2 to 4, and
    // `upTo` 5 alone gives 3 to 5.
    const inRange = messages.filter(({ index }) => index >= (from ?? 0) && index <= upTo)
    const items = from === undefined ? inRange.slice(-count) : inRange.slice(0, count)
    // An empty page falls back to the limits of the range. With messages 0 to 9 and `from` 20,
    // `first` is 20 and `last` is Infinity, so there are earlier messages but no later ones.
    const first = items[0]?.index ?? from ?? 0
    const last = items.at(-1)?.index ?? upTo
    return {
      items: items.map(describeMessage),
      hasEarlier: messages.some(({ index }) => index < first),
      hasLater: messages.some(({ index }) => index > last),
    }
  }

  /** Adds a message, unless its author has already sent one with the same ID. */
  write(channel: ChannelRow, author: string, text: string, attributes: ChatMessageAttributes = {}) {
    const message: ChatMessageRow = {
      id: crypto.randomUUID(),
      channel_id: channel.id,
      index: this.getNextIndex(channel.id),
      author,
      text,
      sent_at: now(),
      attributes,
    }
    // A phone that repeats a request gets the row of its first attempt, without a second event.
    // Messages without an ID are never put into `sent`, so they are added each time.
    const known = this.sent.get(nameSent(message))
    if (known) return known
    this.keep(message)
    this.db.append('chatMessages', [message])
    // Ends the typing before the message is announced, so phones get `typingEnded` first. This
    // does nothing for authors who aren't members, such as the system.
    this.setTyping(channel, author, false)
    // The author is notified too, because the same person may use several phones.
    this.notifyMembers(channel, { event: 'messageAdded', value: describeMessage(message) })
    this.emit('message', message)
    return message
  }

  isTyping({ id }: ChannelRow, identity: string) {
    return this.typing.has(`${id}:${identity}`)
  }

  setTyping({ id }: ChannelRow, identity: string, isTyping: boolean) {
    const key = `${id}:${identity}`
    const wasTyping = this.typing.has(key)
    // Stops the old timer first. Otherwise it would end a typing state that has just been renewed.
    clearTimeout(this.typing.get(key))
    this.typing.delete(key)
    // Reads the row again, because the timer may fire after the channel or the member was removed.
    // The entry is then gone already and nobody needs to be notified.
    const channel = this.db.channels.get(id)
    const member = channel && findMember(channel, identity)
    if (!member) return
    if (isTyping) {
      const end = () => this.setTyping(channel, identity, false)
      this.typing.set(key, setTimeout(end, TYPING_TIME))
    }
    // Renewing only extends the time. Phones hear of the start and the end, not of each
    // repetition.
    if (isTyping === wasTyping) return
    const event = isTyping ? 'typingStarted' : 'typingEnded'
    this.notifyMembers(channel, { event, value: describeMember(channel, member) }, identity)
  }

  /** Marks messages as read. Null marks all of them as unread. */
  read({ id }: ChannelRow, identity: string, index: number | null | 'all') {
    const channel = this.db.channels.get(id)
    const member = channel && findMember(channel, identity)
    if (!member) return
    const newest = this.getMessages(id).at(-1)?.index ?? null
    const isNone = index === null || newest === null
    // If the newest index is 7, "all" and 12 both give 7, while 3 gives 3 even if the member had
    // read further. A channel without messages gives null.
    const read_index = isNone ? null : Math.min(index === 'all' ? newest : index, newest)
    if (read_index === member.read_index) return
    const reader = { ...member, read_index }
    const members = channel.members.map(other => (other === member ? reader : other))
    const changed = this.db.channels.save({ ...channel, members })
    const updateReasons = ['lastConsumedMessageIndex']
    // The reader's phones get the channel with its new read position, then all members, including
    // the reader, get the changed member.
    this.notify(identity, {
      event: 'channelUpdated',
      value: { channel: describeChannel(changed, identity), updateReasons },
    })
    this.notifyMembers(changed, {
      event: 'memberUpdated',
      value: { member: describeMember(changed, reader), updateReasons },
    })
  }

  createChannel(name: string, identities: readonly string[], uniqueName: string | null = null) {
    const channel = this.db.channels.save({
      id: this.db.createId(),
      created_at: now(),
      name,
      unique_name: uniqueName,
      members: [],
    })
    // Each step passes on the row saved by the one before. Adding to the first row again would
    // overwrite the members added since.
    return identities.reduce((row, identity) => this.addMember(row, identity), channel)
  }

  removeChannel(channel: ChannelRow) {
    this.db.channels.delete(channel.id)
    this.messages.delete(channel.id)
    // Goes through the members of the given row, since the database no longer has the channel.
    for (const { identity } of channel.members) {
      this.notify(identity, { event: 'channelRemoved', value: describeChannel(channel, identity) })
    }
    this.emit('change', undefined)
  }

  addMember(channel: ChannelRow, identity: string): ChannelRow {
    // Adding somebody twice changes nothing and sends no events.
    if (findMember(channel, identity)) return channel
    const person = this.getPerson(identity)
    assert(person, `there is nobody called ${identity}`)
    const member = { id: this.db.createId(), identity, read_index: null }
    // The present members are notified from the old row, which doesn't include the newcomer. They
    // get the person before the membership that refers to it. The newcomer gets the whole channel
    // below.
    this.notifyMembers(channel, { event: 'userSubscribed', value: person })
    this.notifyMembers(channel, { event: 'memberJoined', value: describeMember(channel, member) })
    const joined = this.db.channels.save({ ...channel, members: [...channel.members, member] })
    for (const event of this.describeArrival(joined, identity)) this.notify(identity, event)
    this.emit('change', undefined)
    return joined
  }

  removeMember(channel: ChannelRow, identity: string) {
    const member = findMember(channel, identity)
    if (!member) return
    // Has to happen while the person is still a member, because `setTyping` sends no `typingEnded`
    // for anybody else.
    this.setTyping(channel, identity, false)
    const members = channel.members.filter(other => other !== member)
    const left = this.db.channels.save({ ...channel, members })
    this.notify(identity, { event: 'channelLeft', value: describeChannel(channel, identity) })
    this.notifyMembers(left, { event: 'memberLeft', value: describeMember(channel, member) })
  }

  /** Returns the news for a phone that doesn't know the channel yet. */
  describeArrival(channel: ChannelRow, identity: string): NewsEvent[] {
    const others = channel.members.filter(member => member.identity !== identity)
    return [
      { event: 'channelJoined', value: describeChannel(channel, identity) },
      ...others.flatMap((other): NewsEvent[] => {
        const person = this.getPerson(other.identity)
        return person ? [{ event: 'userSubscribed', value: person }] : []
      }),
    ]
  }

  /** Notifies everyone who shares a channel with this person. */
  announcePerson(identity: string, reason: 'online' | 'attributes') {
    const user = this.getPerson(identity)
    if (!user) return
    const channels = this.getChannelsOf(identity)
    // A set, so that somebody who shares several channels with this person gets one event instead
    // of one per channel.
    const others = new Set(channels.flatMap(({ members }) => members.map(each => each.identity)))
    others.delete(identity)
    for (const other of others) {
      this.notify(other, { event: 'userUpdated', value: { user, updateReasons: [reason] } })
    }
    this.emit('change', undefined)
  }

  private notifyMembers({ members }: ChannelRow, event: NewsEvent, except?: string) {
    for (const { identity } of members) if (identity !== except) this.notify(identity, event)
    this.emit('change', undefined)
  }

  private notify(identity: string, event: NewsEvent) {
    this.getFeed(identity).add(event)
  }

  private async loadMessages() {
    for (const row of (await this.db.readAppended('chatMessages')) as ChatMessageRow[]) {
      // If writing a message failed, it may have been stored anyway, and then a second time.
      if (row.index >= this.getNextIndex(row.channel_id)) this.keep(row)
    }
  }

  private getNextIndex(channelId: string) {
    // An empty channel gives -1 + 1 = 0, and one whose newest message is 4 gives 5.
    return (this.getMessages(channelId).at(-1)?.index ?? -1) + 1
  }

  private keep(message: ChatMessageRow) {
    const messages = this.messages.get(message.channel_id) ?? []
    messages.push(message)
    this.messages.set(message.channel_id, messages)
    // Loading passes through here as well, so a repeated message is recognized even after a
    // restart.
    if (message.attributes.message_id) this.sent.set(nameSent(message), message)
  }
}

export const findMember = (
  { members }: ChannelRow,
  identity: string,
): ChannelMemberRow | undefined => members.find(member => member.identity === identity)

/**
 * Includes channel and author, so equal IDs from two phones of different people don't clash.
 */
const nameSent = ({ channel_id, author, attributes }: ChatMessageRow) =>
  `${channel_id} ${author} ${attributes.message_id}`
