import type {
  ChatMessageAttributes,
  TwilioChannel,
  TwilioMember,
  TwilioMessage,
  TwilioUser,
} from 'app/models/messaging/Messaging'
import type { BackendConnection } from 'app/services/backend/types'
import type { Written } from './backend/protocol'

export type ChatConnectionState =
  | 'connecting'
  | 'connected'
  | 'disconnected'
  | 'denied'
  | 'disabled'

/** The events of the chat, with the provider's types of objects. */
export interface ChatEvents {
  tokenWillExpire: undefined
  loginSuccess: undefined
  loginFailure: undefined
  tokenUpdateSuccess: undefined
  tokenUpdateFailure: undefined
  connectionStateChanged: undefined
  userSubscribed: TwilioUser
  userUpdated: Update<'user', TwilioUser>
  channelRemoved: TwilioChannel
  channelLeft: TwilioChannel
  channelInvited: TwilioChannel
  /** Also sent after a login, for each channel that the driver is in. */
  channelJoined: TwilioChannel
  channelUpdated: Update<'channel', TwilioChannel>
  memberJoined: TwilioMember
  memberLeft: TwilioMember
  memberUpdated: Update<'member', TwilioMember>
  messageAdded: TwilioMessage
  typingStarted: TwilioMember
  typingEnded: TwilioMember
}

type Update<Name extends string, T> = Readonly<Record<Name, T>> & {
  /** The names of the fields that changed. */
  updateReasons: readonly string[]
}

/** A login to a chat server. All calls reject with a `ChatError`. */
export interface ChatClient {
  /** Retries the login with a new token. Returns false if that requires a new client. */
  retry?(token: string): boolean
  /** Events report the outcome. */
  updateToken(token: string): void
  /** Logs out. The client sends no more events. */
  close(): Promise<void>

  join(channelSid: string): Promise<void>
  getChannel(channelSid: string): Promise<TwilioChannel>
  getMembers(channelSid: string): Promise<readonly MemberWithUser[]>
  getUser(identity: string): Promise<TwilioUser>
  getMessages(channelSid: string, range: MessageRange): Promise<MessagePage>
  /** Returns the index of the message. */
  sendMessage(channelSid: string, text: string, attributes: ChatMessageAttributes): Promise<number>
  setTyping(channelSid: string, isTyping: boolean): Promise<void>
  /** Null means that no message is read. */
  setReadIndex(channelSid: string, index: number | null): Promise<void>
  setAllRead(channelSid: string): Promise<void>
}

/** Receives the events of a client. */
export interface ChatListener {
  /** `ChatService` checks the value, and converts text from JSON to dates. */
  emit<E extends keyof ChatEvents>(event: E, value: ChatEvents[E] | Written<ChatEvents[E]>): void
  setConnectionState(state: ChatConnectionState): void
}

export interface MemberWithUser {
  member: TwilioMember
  user: TwilioUser
}

/** Includes both ends. Without any end, the range has the newest messages. */
export interface MessageRange {
  count: number
  upTo?: number
  from?: number
}

export interface MessagePage {
  /** Oldest first. */
  items: readonly TwilioMessage[]
  hasEarlier: boolean
  hasLater: boolean
}

/** Logs in with a token. The listener is notified of the outcome. */
export type OpenClient = (options: {
  token: string
  listener: ChatListener
  connection: BackendConnection
}) => ChatClient
