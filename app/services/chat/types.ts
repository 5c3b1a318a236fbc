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

/** What the chat tells, in the objects of the provider. */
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
  /** Also of each channel that the driver is in, after a log-in. */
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

/** One log-in to a chat server. A failure is a `ChatError`. */
export interface ChatClient {
  /** Goes on trying to log in, with this token. False: only another client can. */
  retry?(token: string): boolean
  /** Later outcomes are events. */
  updateToken(token: string): void
  /** Nothing is heard of this log-in from now on. */
  close(): Promise<void>

  join(channelSid: string): Promise<void>
  getChannel(channelSid: string): Promise<TwilioChannel>
  getMembers(channelSid: string): Promise<readonly MemberWithUser[]>
  getUser(identity: string): Promise<TwilioUser>
  getMessages(channelSid: string, range: MessageRange): Promise<MessagePage>
  /** Gives the index of the message. */
  sendMessage(channelSid: string, text: string, attributes: ChatMessageAttributes): Promise<number>
  setTyping(channelSid: string, isTyping: boolean): Promise<void>
  /** Null: nothing is read. */
  setReadIndex(channelSid: string, index: number | null): Promise<void>
  setAllRead(channelSid: string): Promise<void>
}

/** How a client tells what happens. */
export interface ChatListener {
  /** `ChatService` looks at the value, and makes dates of the texts in JSON. */
  emit<E extends keyof ChatEvents>(event: E, value: ChatEvents[E] | Written<ChatEvents[E]>): void
  setConnectionState(state: ChatConnectionState): void
}

export interface MemberWithUser {
  member: TwilioMember
  user: TwilioUser
}

/** The newest ones when neither end is given; both ends are included. */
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

/** Opens a log-in with a token; whether it succeeds is told to the listener. */
export type OpenClient = (options: {
  token: string
  listener: ChatListener
  connection: BackendConnection
}) => ChatClient
