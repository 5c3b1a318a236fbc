/*
 * Turns calls of the chat into requests to the backend's own chat server and checks the answers.
 * `openClient` shares one `ChatRequests` between the client and a `NewsReader`, so a token
 * replaced through the reader also applies to later calls. The reader asks for news from its
 * creation on, and it alone reports to the listener. Closing stops the reader and cancels the
 * calls in progress.
 */
import type { ChatMessageAttributes } from 'app/models/messaging/Messaging'
import { type Field, flag, integer, list, object } from 'app/services/backend/selection'
import { channel, member, messageFields, user } from '../fields'
import type { ChatClient, MessageRange, OpenClient } from '../types'
import { ChatRequests } from './ChatRequests'
import { NewsReader } from './NewsReader'
import { type ChatOperations, TYPING_TIME } from './protocol'

/** Connects to the backend's own chat. */
export const openClient: OpenClient = ({ token, listener, connection }) => {
  const requests = new ChatRequests(connection, token)
  return new BackendChatClient(requests, new NewsReader(requests, listener))
}

const nothing = object({})
const members = object({ members: list({ member, user }) })
/**
 * An invalid message is logged and left out, but an invalid `hasEarlier` or `hasLater` fails the
 * whole page.
 */
const page = object({ items: list(messageFields), hasEarlier: flag, hasLater: flag })

class BackendChatClient implements ChatClient {
  private readonly end = new AbortController()
  /**
   * The latest typing indicator that was sent. Sending one for each key press would delay the
   * message on a slow connection.
   */
  private lastSign: { channel: string | null; time: number } = { channel: null, time: 0 }

  constructor(
    private readonly requests: ChatRequests,
    private readonly news: NewsReader,
  ) {}

  updateToken(token: string) {
    this.news.updateToken(token)
  }

  async close() {
    this.news.close()
    this.end.abort()
  }

  async join(channel: string) {
    await this.ask('join', { channel }, nothing)
  }

  getChannel(sid: string) {
    return this.ask('channel', { channel: sid }, channel)
  }

  async getMembers(channel: string) {
    return (await this.ask('members', { channel }, members)).members
  }

  getUser(identity: string) {
    return this.ask('user', { identity }, user)
  }

  getMessages(channel: string, range: MessageRange) {
    // `JSON.stringify` drops an `upTo` that is undefined, so the server then gets no upper limit.
    return this.ask('messages', { channel, ...range }, page)
  }

  async sendMessage(channel: string, text: string, attributes: ChatMessageAttributes) {
    const { index } = await this.ask(
      'send',
      { channel, text, attributes },
      object({ index: integer }),
    )
    return index
  }

  async setTyping(channel: string, isTyping: boolean) {
    const { lastSign } = this
    // The sign is repeated once half of `TYPING_TIME` has passed. If that were 10,000 ms, a key
    // press after 4,000 ms would send nothing, but one after 5,000 ms would.
    const isKnown =
      lastSign.channel === channel && performance.now() - lastSign.time < TYPING_TIME / 2
    if (isTyping && isKnown) return
    // Set before the request is sent, so that key presses in the meantime send nothing. After a
    // stop, null lets the next key press send at once.
    this.lastSign = { channel: isTyping ? channel : null, time: performance.now() }
    await this.ask('type', { channel, isTyping }, nothing)
  }

  async setReadIndex(channel: string, index: number | null) {
    await this.ask('read', { channel, index }, nothing)
  }

  async setAllRead(channel: string) {
    await this.ask('read', { channel, index: 'all' }, nothing)
  }

  private ask<O extends keyof ChatOperations, T>(
    operation: O,
    input: ChatOperations[O][0],
    expected: Field<T>,
  ) {
    return this.requests.ask(operation, input, expected, { signal: this.end.signal })
  }
}
