import {
  Client,
  type ClientOptions,
  type ConnectionState,
  type Conversation,
  type JSONObject,
} from '@twilio/conversations'
import { limitTime } from 'app/core/async/limitTime'
import { sleep } from 'app/core/async/sleep'
import type { ChatMessageAttributes } from 'app/models/messaging/Messaging'
import type {
  ChatClient,
  ChatConnectionState,
  ChatListener,
  MessageRange,
  OpenClient,
} from '../types'
import { toChannel, toMember, toMessage, toReasons, toUser } from './convert'
import { getPage } from './getPage'
import { toChatError } from './toChatError'

export const openClient: OpenClient = ({ token, listener }) => {
  const options: ClientOptions = {
    // Without this, the client copies the options, and its socket can't be reached through them.
    disableDeepClone: true,
    // Otherwise, a browser would keep the channels after the logout, and later show stale ones.
    Sync: { enableSessionStorage: false },
  }
  const client = new Client(token, options)
  if (!options.twilsockClient) throw new Error('the client of the chat provider has no socket')
  return new TwilioChatClient(client, options.twilsockClient, listener)
}

type Socket = Pick<
  NonNullable<ClientOptions['twilsockClient']>,
  'state' | 'disconnect' | 'updateToken'
>

/** In milliseconds. The client itself gives up after 30 seconds, but doesn't always report it. */
const TOKEN_LIMIT = 35_000

/** The provider's chat. Its client reconnects automatically if the connection is lost. */
export class TwilioChatClient implements ChatClient {
  private readonly joined = new Map<string, Conversation>()
  private hasConnected = false
  private isReady = false
  /** True until the outcome of the login has been reported. */
  private isAwaited = true

  constructor(
    private readonly client: Client,
    private readonly socket: Socket,
    private readonly listener: ChatListener,
  ) {
    this.listenToConnection()
    this.listenToChannels()
    this.listenToPeople()
  }

  retry(token: string) {
    // A client that fails once it's connected doesn't retry.
    if (this.hasConnected || this.socket.state === 'disconnected') return false
    this.isAwaited = true
    this.socket.updateToken(token).catch(() => {})
    return true
  }

  // Don't use the client's own method. It waits for the login first, and would open a closed
  // socket.
  updateToken(token: string) {
    limitTime(this.socket.updateToken(token), TOKEN_LIMIT).then(
      () => this.listener.emit('tokenUpdateSuccess', undefined),
      () => this.listener.emit('tokenUpdateFailure', undefined),
    )
  }

  // Don't use the client's `shutdown`. It waits for the login, which may never end, and then
  // reconnects.
  async close() {
    this.client.removeAllListeners()
    do {
      // Right after a rejection, the socket ignores this. Repeat it until the socket is closed.
      this.socket.disconnect().catch(() => {})
      await sleep(1)
    } while (this.socket.state !== 'disconnected')
  }

  async join(channelSid: string) {
    await this.in(channelSid, conversation => conversation.join())
  }

  getChannel(channelSid: string) {
    return this.in(channelSid, async conversation => toChannel(conversation))
  }

  getMembers(channelSid: string) {
    return this.in(channelSid, async conversation => {
      const participants = await conversation.getParticipants()
      const members = participants.map(toMember).filter(member => member !== null)
      return Promise.all(
        members.map(async member => {
          const { identity } = member
          const user = await this.client.getUser(identity).then(toUser, () => ({ identity }))
          return { member, user }
        }),
      )
    })
  }

  getUser(identity: string) {
    return this.ask(async () => toUser(await this.client.getUser(identity)))
  }

  getMessages(channelSid: string, range: MessageRange) {
    return this.in(channelSid, conversation => getPage(conversation, range))
  }

  sendMessage(channelSid: string, text: string, attributes: ChatMessageAttributes) {
    return this.in(channelSid, conversation =>
      conversation.sendMessage(text, attributes as JSONObject),
    )
  }

  /** Only sends the start of typing, because the typing indicator disappears automatically. */
  async setTyping(channelSid: string, isTyping: boolean) {
    if (isTyping) await this.in(channelSid, conversation => conversation.typing())
  }

  async setReadIndex(channelSid: string, index: number | null) {
    await this.in(channelSid, conversation => conversation.updateLastReadMessageIndex(index))
  }

  async setAllRead(channelSid: string) {
    await this.in(channelSid, conversation => conversation.setAllMessagesRead())
  }

  private in<T>(channelSid: string, work: (conversation: Conversation) => Promise<T>) {
    return this.ask(async () =>
      work(this.joined.get(channelSid) ?? (await this.client.getConversationBySid(channelSid))),
    )
  }

  private async ask<T>(work: () => Promise<T>) {
    try {
      return await work()
    } catch (error) {
      throw toChatError(error)
    }
  }

  private listenToConnection() {
    const { client, listener } = this
    client.on('initialized', () => {
      this.isReady = true
      this.isAwaited = false
      this.reportState(client.connectionState)
      listener.emit('loginSuccess', undefined)
    })
    client.on('initFailed', () => this.fail())
    client.on('connectionError', () => this.fail())
    client.on('connectionStateChanged', state => this.changeState(state))
    client.on('tokenAboutToExpire', () => listener.emit('tokenWillExpire', undefined))
    client.on('tokenExpired', () => listener.emit('tokenWillExpire', undefined))
  }

  private listenToChannels() {
    const { client, listener } = this
    client.on('conversationJoined', it => {
      this.joined.set(it.sid, it)
      listener.emit('channelJoined', toChannel(it))
    })
    client.on('conversationLeft', it => {
      this.joined.delete(it.sid)
      listener.emit('channelLeft', toChannel(it))
    })
    client.on('conversationRemoved', it => {
      this.joined.delete(it.sid)
      listener.emit('channelRemoved', toChannel(it))
    })
    client.on('conversationUpdated', ({ conversation, updateReasons }) =>
      listener.emit('channelUpdated', {
        channel: toChannel(conversation),
        updateReasons: toReasons(updateReasons),
      }),
    )
    client.on('messageAdded', it => listener.emit('messageAdded', toMessage(it)))
  }

  private listenToPeople() {
    const { client, listener } = this
    const memberEvents = {
      participantJoined: 'memberJoined',
      participantLeft: 'memberLeft',
      typingStarted: 'typingStarted',
      typingEnded: 'typingEnded',
    } as const
    for (const name of Object.keys(memberEvents) as (keyof typeof memberEvents)[]) {
      client.on(name, participant => {
        const member = toMember(participant)
        if (member) listener.emit(memberEvents[name], member)
      })
    }
    client.on('participantUpdated', ({ participant, updateReasons }) => {
      const member = toMember(participant)
      if (member)
        listener.emit('memberUpdated', { member, updateReasons: toReasons(updateReasons) })
    })
    client.on('userSubscribed', it => listener.emit('userSubscribed', toUser(it)))
    client.on('userUpdated', ({ user, updateReasons }) =>
      listener.emit('userUpdated', { user: toUser(user), updateReasons: toReasons(updateReasons) }),
    )
  }

  private changeState(state: ConnectionState) {
    const isBack = state === 'connected' && this.isReady
    if (state === 'connected') this.hasConnected = true
    this.reportState(state)
    // The driver may have missed events, so announce the channels again to load them.
    if (isBack)
      for (const it of this.joined.values()) this.listener.emit('channelJoined', toChannel(it))
  }

  /** Messages can only be sent after the login, which takes longer than connecting. */
  private reportState(state: ConnectionState) {
    const isLoggingIn = state === 'connected' && !this.isReady
    this.listener.setConnectionState(isLoggingIn ? 'connecting' : connectionStates[state])
  }

  private fail() {
    if (!this.isAwaited) return
    this.isAwaited = false
    if (this.hasConnected) this.listener.setConnectionState('disconnected')
    this.listener.emit('loginFailure', undefined)
  }
}

const connectionStates: Record<ConnectionState, ChatConnectionState> = {
  unknown: 'disconnected',
  connecting: 'connecting',
  connected: 'connected',
  disconnecting: 'disconnected',
  disconnected: 'disconnected',
  retrying: 'disconnected',
  error: 'disconnected',
  denied: 'denied',
}
