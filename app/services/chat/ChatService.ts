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

/** In milliseconds. A call that never ended would block what waits for it, such as a logout. */
const CALL_LIMIT = 15_000

/** The data that a channel entry is created from. */
interface ChannelData {
  channel: TwilioChannel
  members: readonly MemberWithUser[]
  page: MessagePage
}

/** Lasts from login to logout. Events of earlier sessions are ignored. */
interface Session {
  user: User
  isOurs: boolean
  /** Null while the client's code is loading. */
  client: ChatClient | null
  /** The calls in progress. They are rejected on logout. */
  calls: Set<Deferred<never>>
}

/** The driver's chat, which the backend or a provider runs. */
export class ChatService extends Emitter<ChatEvents> {
  connectionState: ChatConnectionState = 'disconnected'
  private session: Session | null = null

  constructor(private readonly connection: BackendConnection) {
    super()
  }

  /** True if messages can be sent. */
  get isOnline() {
    return this.connectionState === 'connected'
  }

  /** Public, because code that can't get a token reports it here as a failed login. */
  override emit<E extends keyof ChatEvents>(event: E, value: ChatEvents[E]) {
    super.emit(event, value)
  }

  /** Turns the chat on, or off if the carrier doesn't allow messaging. */
  enableChat(isEnabled: boolean) {
    if (!isEnabled) {
      this.endSession()
      this.setConnectionState('disabled')
    } else if (this.connectionState === 'disabled') {
      this.setConnectionState('disconnected')
    }
  }

  /** Logs in, in place of any earlier login. Events report the outcome. */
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

  /** Doesn't wait for the server, which may never respond. */
  async logout() {
    this.endSession()
    if (this.connectionState !== 'disabled') this.setConnectionState('disconnected')
  }

  sendMessage(channelSid: string, text: string, attributes: ChatMessageAttributes) {
    return this.ask(client => client.sendMessage(channelSid, text, attributes))
  }

  /** Returns the messages up to and including the index, or the newest ones. */
  getEarlierMessagePage(channelSid: string, index: number | null) {
    return this.getMessages(channelSid, { count: messagePageSize, upTo: index ?? undefined })
  }

  async getMessages(channelSid: string, range: MessageRange): Promise<MessagePage> {
    const page = await this.ask(client => client.getMessages(channelSid, range))
    // Leave out messages outside of the range. A caller that continues after the last message might
    // never finish otherwise.
    const { from = 0, upTo = Infinity } = range
    const items = page.items.filter(({ index }) => index >= from && index <= upTo)
    return { ...page, items }
  }

  /** Returns the messages newest first. */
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

  /** Returns everything about a channel, with its newest messages. */
  async getChannelData({ sid }: TwilioChannel): Promise<ChannelData> {
    const [channel, members, page] = await Promise.all([
      this.ask(client => client.getChannel(sid)),
      this.ask(client => client.getMembers(sid)),
      this.getEarlierMessagePage(sid, null),
    ])
    // Keep the requested ID. With another one, the channel would be requested again and again.
    return { channel: { ...channel, sid }, members, page }
  }

  /** Leaves out the authors of the messages, because they have to be requested separately. */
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

/** Loads the provider's client on demand, because it is large and few drivers need it. */
async function loadProvider() {
  const { openClient } = await limitTime(import('./twilio/TwilioChatClient'), CALL_LIMIT)
  return openClient
}
