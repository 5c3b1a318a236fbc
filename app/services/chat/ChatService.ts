import { createDeferred, type Deferred } from 'app/core/async/Deferred'
import { limitTime } from 'app/core/async/limitTime'
import { Emitter } from 'app/core/Emitter'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { ChatError } from 'app/models/ChatError'
import type { User } from 'app/models/ModelRegistry'
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import {
  ChatChannel,
  ChatChannelMember,
  ChatMessage,
  type ChatMessageAttributes,
  ChatMessageAuthor,
  type TwilioChannel,
  type TwilioMember,
  type TwilioMessage,
} from 'app/models/messaging/Messaging'
import { messagePageSize } from 'app/models/messaging/messagingConstants'
import type { BackendConnection } from 'app/services/backend/types'
import { openClient as openBackendClient } from './backend/BackendChatClient'
import { TOKEN_PREFIX } from './backend/protocol'
import { eventValues } from './fields'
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

/** What a channel entry is made of. */
interface ChannelData {
  channel: TwilioChannel
  members: readonly MemberWithUser[]
  page: MessagePage
}

/** From a log-in to its log-out; nothing of an earlier one is heard. */
interface Session {
  user: User
  isOurs: boolean
  /** Null while its code loads. */
  client: ChatClient | null
  /** Fail at the log-out. */
  calls: Set<Deferred<never>>
}

/** The driver's chat, whichever server runs it. */
export class ChatService extends Emitter<ChatEvents> {
  connectionState: ChatConnectionState = 'disconnected'
  private session: Session | null = null

  constructor(private readonly connection: BackendConnection) {
    super()
  }

  /** Messages can be sent. */
  get isOnline() {
    return this.connectionState === 'connected'
  }

  /** Also for those who fail to get a token for the log-in. */
  override emit<E extends keyof ChatEvents>(event: E, value: ChatEvents[E]) {
    super.emit(event, value)
  }

  /** False when the carrier does not grant messaging. */
  enableChat(isEnabled: boolean) {
    if (!isEnabled) {
      this.endSession()
      this.setConnectionState('disabled')
    } else if (this.connectionState === 'disabled') {
      this.setConnectionState('disconnected')
    }
  }

  /** In place of an earlier log-in. What becomes of it is told by events. */
  async login(user: User, token: string) {
    const isOurs = token.startsWith(TOKEN_PREFIX)
    const { session: earlier } = this
    if (earlier?.user.id === user.id && earlier.isOurs === isOurs && earlier.client?.retry?.(token))
      return
    this.endSession()
    const session: Session = { user, isOurs, client: null, calls: new Set() }
    this.session = session
    this.setConnectionState('connecting')
    logger.debug(`logging in to the chat, user=${user.remoteId}`)
    try {
      const openClient = isOurs ? openBackendClient : await loadProvider()
      if (session !== this.session) return
      const listener = this.createListener(session)
      session.client = openClient({ token, listener, connection: this.connection })
    } catch (error) {
      if (session !== this.session) return
      logger.warn(`the chat cannot be opened, error=${describeError(error)}`)
      this.setConnectionState('disconnected')
      this.emit('loginFailure', undefined)
    }
  }

  async renew(token: string) {
    if (this.session?.client) this.session.client.updateToken(token)
    else this.emit('tokenUpdateFailure', undefined)
  }

  /** Does not wait for the server, which may be silent. */
  async logout() {
    this.endSession()
    if (this.connectionState !== 'disabled') this.setConnectionState('disconnected')
  }

  sendMessage(channelSid: string, text: string, attributes: ChatMessageAttributes) {
    return this.ask(client => client.sendMessage(channelSid, text, attributes))
  }

  /** The messages up to the index, this one included, or the newest ones. */
  getEarlierMessagePage(channelSid: string, index: number | null) {
    return this.getMessages(channelSid, { count: messagePageSize, upTo: index ?? undefined })
  }

  async getMessages(channelSid: string, range: MessageRange): Promise<MessagePage> {
    const page = await this.ask(client => client.getMessages(channelSid, range))
    // Whoever reads on from the last one would never come to an end with others.
    const { from = 0, upTo = Infinity } = range
    const items = page.items.filter(({ index }) => index >= from && index <= upTo)
    return { ...page, items }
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
    // Under another id it would be asked for again and again.
    return { channel: { ...channel, sid }, members, page }
  }

  /** Without the authors: who wrote the messages is to be asked for. */
  convertChannelData({ channel, members, page }: ChannelData): ChannelEntry {
    const { convertedMessages, hasEarlierMessages } = this.convertMessagePage(page)
    return {
      chatChannel: ChatChannel.fromTwilio(channel),
      channelMembers: members.map(({ member, user }) => ChatChannelMember.fromTwilio(member, user)),
      authors: [],
      channelMessages: convertedMessages,
      completeUpTo: convertedMessages[0]?.index ?? -1,
      typingMembers: [],
      receivedNewMessages:
        channel.lastConsumedMessageIndex == null &&
        page.items.some(({ author }) => author !== this.session?.user.remoteId),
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

  private createListener(session: Session): ChatListener {
    return {
      emit: (event, value) => {
        if (session !== this.session) return
        try {
          this.emit(event, eventValues[event].read(value, event))
        } catch (error) {
          logger.warn(`left out what the chat told, event=${event} error=${describeError(error)}`)
        }
      },
      setConnectionState: state => {
        if (session === this.session) this.setConnectionState(state)
      },
    }
  }

  private endSession() {
    const { session } = this
    this.session = null
    if (!session) return
    for (const call of session.calls) call.reject(new ChatError(ChatError.ConnectionFailed))
    session.client
      ?.close()
      .catch(error => logger.debug(`the chat does not end, error=${describeError(error)}`))
  }

  private async ask<T>(work: (client: ChatClient) => Promise<T>): Promise<T> {
    const { session } = this
    if (!session?.client) throw new ChatError(ChatError.ConnectionFailed)
    const end = createDeferred<never>()
    session.calls.add(end)
    try {
      return await limitTime(Promise.race([work(session.client), end.promise]), CALL_LIMIT)
    } catch (error) {
      if (error instanceof ChatError) throw error
      throw new ChatError(ChatError.ConnectionFailed, { cause: error })
    } finally {
      session.calls.delete(end)
    }
  }

  private setConnectionState(state: ChatConnectionState) {
    if (state === this.connectionState) return
    this.connectionState = state
    this.emit('connectionStateChanged', undefined)
  }
}

/** Large, and few ever need it. */
async function loadProvider() {
  const { openClient } = await limitTime(import('./twilio/TwilioChatClient'), CALL_LIMIT)
  return openClient
}
