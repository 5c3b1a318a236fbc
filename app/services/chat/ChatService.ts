import { limitTime } from 'app/core/async/limitTime'
import { Emitter } from 'app/core/Emitter'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { ChatError } from 'app/models/ChatError'
import type { ChannelEntry } from 'app/models/chat/ChannelEntry'
import {
  ChatChannel,
  ChatChannelMember,
  ChatMessage,
  type ChatMessageAttributes,
  ChatMessageAuthor,
  type TwilioChannel,
  type TwilioMember,
  type TwilioMessage,
} from 'app/models/chat/Messaging'
import { messagePageSize } from 'app/models/chat/messagingConstants'
import type { User } from 'app/models/ModelRegistry'
import type { BackendConnection } from 'app/services/backend/types'
import { TOKEN_PREFIX } from './backend/protocol'
import type {
  ChatClient,
  ChatConnectionState,
  ChatEvents,
  ChatListener,
  MemberWithUser,
  MessagePage,
  MessageRange,
} from './types'

const logger = getLogger('app.services.chat')

/** In milliseconds. What never ends would hold up whoever waits for it, such as a log-out. */
const CALL_LIMIT = 15_000
const LOGOUT_LIMIT = 2000

/** What a channel entry is made of. */
export interface ChannelData {
  channel: TwilioChannel
  members: readonly MemberWithUser[]
  page: MessagePage
  authors: readonly ChatMessageAuthor[]
}

/** The driver's chat, whichever server runs it. */
export class ChatService extends Emitter<ChatEvents> {
  declare emit: Emitter<ChatEvents>['emit']

  /** Messages can be sent. */
  isOnline = false
  connectionState: ChatConnectionState | null = null
  private client: ChatClient | null = null
  private loginNumber = 0
  private lastSpoken: SpokenMessage = {}

  constructor(private readonly connection: BackendConnection) {
    super()
  }

  /** The driver is logged in, or the log-in is still under way. */
  get initialized() {
    return this.client !== null
  }

  /** False when the carrier does not grant messaging. */
  enableChat(isEnabled: boolean) {
    if (!isEnabled) this.setConnectionState('disabled')
    else if (this.connectionState === 'disabled') this.setConnectionState('disconnected')
  }

  /** In place of an earlier log-in. What becomes of it is told by events. */
  async login(user: User, token: string) {
    const isOurs = token.startsWith(TOKEN_PREFIX)
    if (!isOurs && this.client?.retry?.(token)) return
    const ending = this.logout()
    const { loginNumber } = this
    await ending
    logger.debug(`logging in to the chat, user=${user.remoteId}`)
    // The provider's client is large, and few builds ever need it.
    const { openClient } = await (isOurs
      ? import('./backend/BackendChatClient')
      : import('./twilio/TwilioChatClient'))
    // Meanwhile came a log-out, or another log-in.
    if (loginNumber !== this.loginNumber) return
    let client: ChatClient | null = null
    const isCurrent = () => client === null || client === this.client
    const listener: ChatListener = {
      emit: (event, value) => isCurrent() && this.emit(event, value),
      setConnectionState: state => isCurrent() && this.setConnectionState(state),
    }
    client = openClient({ token, listener, connection: this.connection })
    this.client = client
  }

  async renew(token: string) {
    if (this.client) this.client.updateToken(token)
    else this.emit('tokenUpdateFailure', undefined)
  }

  async logout() {
    const { client } = this
    this.client = null
    this.loginNumber++
    this.lastSpoken = {}
    if (this.connectionState !== 'disabled') this.setConnectionState('disconnected')
    if (!client) return
    await limitTime(client.close(), LOGOUT_LIMIT).catch(error =>
      logger.debug(`the chat does not end, error=${describeError(error)}`),
    )
  }

  sendMessage(channelSid: string, text: string, attributes: ChatMessageAttributes) {
    return this.ask(client => client.sendMessage(channelSid, text, attributes))
  }

  /** The messages up to the index, this one included, or the newest ones. */
  getEarlierMessagePage(channelSid: string, index: number | null) {
    return this.getMessages(channelSid, { count: messagePageSize, upTo: index ?? undefined })
  }

  getMessages(channelSid: string, range: MessageRange) {
    return this.ask(client => client.getMessages(channelSid, range))
  }

  /** The messages come newest first. */
  convertMessagePage({ items, hasEarlier }: MessagePage) {
    return {
      convertedMessages: items.map(item => this.convertMessage(item)).reverse(),
      hasEarlierMessages: hasEarlier,
    }
  }

  convertMessage(message: TwilioMessage) {
    return ChatMessage.fromTwilio(message)
  }

  async convertMessageAuthor(identity: string) {
    return ChatMessageAuthor.fromTwilio(await this.ask(client => client.getUser(identity)))
  }

  async convertMember(member: TwilioMember) {
    const user = await this.ask(client => client.getUser(member.identity))
    return ChatChannelMember.fromTwilio(member, user)
  }

  /** Everything about a channel, with its newest messages. */
  async getChannelData({ sid }: TwilioChannel): Promise<ChannelData> {
    const [channel, members, page] = await Promise.all([
      this.ask(client => client.getChannel(sid)),
      this.ask(client => client.getMembers(sid)),
      this.getEarlierMessagePage(sid, null),
    ])
    const identities = [...new Set(page.items.map(message => message.author))]
    const authors = await Promise.all(
      identities.map(identity => {
        const member = members.find(({ user }) => user.identity === identity)
        return member
          ? ChatMessageAuthor.fromTwilio(member.user)
          : this.convertMessageAuthor(identity).catch(() => null)
      }),
    )
    return { channel, members, page, authors: authors.filter(author => author !== null) }
  }

  convertChannelData({ channel, members, page, authors }: ChannelData): ChannelEntry {
    const { convertedMessages, hasEarlierMessages } = this.convertMessagePage(page)
    return {
      chatChannel: ChatChannel.fromTwilio(channel),
      channelMembers: members.map(({ member, user }) => ChatChannelMember.fromTwilio(member, user)),
      authors,
      channelMessages: convertedMessages,
      typingMembers: [],
      receivedNewMessages: false,
      hasEarlierMessages,
      lastConsumedMessageIndex: channel.lastConsumedMessageIndex ?? null,
    }
  }

  joinChannel({ sid }: TwilioChannel) {
    return this.ask(client => client.join(sid))
  }

  setTypingStatus(channelSid: string, isTyping: boolean) {
    return this.ask(client => client.setTyping(channelSid, isTyping))
  }

  setLastConsumedMessageIndex(channelSid: string, index: number) {
    return this.ask(client => client.setReadIndex(channelSid, index))
  }

  setAllMessagesConsumed(channelSid: string) {
    return this.ask(client => client.setAllRead(channelSid))
  }

  setNoMessagesConsumed(channelSid: string) {
    return this.ask(client => client.setReadIndex(channelSid, null))
  }

  /** Keeps whose message was spoken last and when; gives what it kept before. */
  updateLastIncomingMessageAuthorInfo(identity?: string | null, time?: Temporal.Instant | null) {
    const previous = this.lastSpoken
    this.lastSpoken = { lastIncomingMessageAuthor: identity, lastAuthorMessageTime: time }
    return previous
  }

  private async ask<T>(work: (client: ChatClient) => Promise<T>): Promise<T> {
    const { client } = this
    if (!client) throw new ChatError(ChatError.ConnectionFailed)
    return limitTime(work(client), CALL_LIMIT)
  }

  private setConnectionState(state: ChatConnectionState) {
    if (state === this.connectionState) return
    this.connectionState = state
    this.isOnline = state === 'connected'
    this.emit('connectionStateChanged', undefined)
  }
}

interface SpokenMessage {
  lastIncomingMessageAuthor?: string | null
  lastAuthorMessageTime?: Temporal.Instant | null
}
