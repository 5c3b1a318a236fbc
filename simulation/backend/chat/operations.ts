/*
 * Answers the requests that phones send to the chat. `answerChat` checks the token and the name of
 * the operation, then the operation reads its fields from the JSON body and works on ChatServer in
 * the name of the token's driver. Whatever the phone got wrong is thrown as a ChatRefusal with a
 * status. The `news` operation differs in that it can be held open until something happens, and it
 * keeps the driver online meanwhile.
 */
import {
  type Answer,
  type Fields,
  flag,
  integer,
  json,
  object,
  optional,
  record,
  text,
} from 'app/services/backend/selection'
import {
  type ChatOperations,
  HOLDING_TIME,
  MESSAGE_LIMIT,
  type News,
} from 'app/services/chat/backend/protocol'
import type { ServerRequest } from '../BackendServer'
import type { ChatTokenRow } from '../tables'
import { findToken, getTimeLeft } from './access'
import { type ChatServer, findMember } from './ChatServer'
import { describeChannel, describeMember } from './describe'

/** An error that a retry can't fix. */
export class ChatRefusal extends Error {
  constructor(
    readonly status: 401 | 404 | 413 | 422,
    message: string,
  ) {
    super(message)
  }
}

/** Does what a phone requests from the chat. Doesn't save the changes. */
export async function answerChat(chat: ChatServer, name: string, request: ServerRequest) {
  await chat.load()
  const token = findToken(chat, request.headers.get('Authorization'))
  // The token is checked before the name, so callers without one don't learn which operations
  // exist.
  if (!token) throw new ChatRefusal(401, 'the token is unknown or has expired')
  // Checks own properties only. Otherwise a name such as "toString" would find a function
  // inherited from Object.
  if (!Object.hasOwn(operations, name)) throw new ChatRefusal(404, `there is no ${name}`)
  const caller = { chat, token, identity: token.driver_id, signal: request.signal }
  return operations[name as keyof ChatOperations](request.body, caller)
}

interface Caller {
  chat: ChatServer
  token: ChatTokenRow
  identity: string
  signal?: AbortSignal
}

type Operations = {
  [Name in keyof ChatOperations]: (
    body: Uint8Array,
    caller: Caller,
  ) => ChatOperations[Name][1] | Promise<ChatOperations[Name][1]>
}

/**
 * Lets the operations below write `{ channel }` for a text field of that name.
 */
const channel = text

const operations: Operations = {
  news: operation({ ...optional({ cursor: text }), mayBeHeld: flag }, (input, caller) =>
    caller.chat.presence.during(caller.identity, () => getNews(input, caller)),
  ),

  join: operation({ channel }, (input, caller) => {
    // Joining doesn't add anybody. It only confirms that the driver is a member already, and is
    // refused otherwise.
    findChannel(input, caller)
    return {}
  }),

  channel: operation({ channel }, (input, caller) =>
    describeChannel(findChannel(input, caller), caller.identity),
  ),

  members: operation({ channel }, (input, caller) => {
    const row = findChannel(input, caller)
    // Leaves out members whose account no longer exists, since a phone needs the user along with
    // the member.
    const members = row.members.flatMap(member => {
      const user = caller.chat.getPerson(member.identity)
      return user ? [{ member: describeMember(row, member), user }] : []
    })
    return { members }
  }),

  user: operation({ identity: text }, ({ identity }, { chat, identity: own }) => {
    const person = chat.getPerson(identity)
    // People whom the caller may not see get the same refusal as people who don't exist, so the
    // answer doesn't reveal them.
    if (!person || !chat.isKnownTo(identity, own))
      throw new ChatRefusal(404, 'there is no such user')
    return person
  }),

  messages: operation(
    { channel, count: integer, ...optional({ from: integer, upTo: integer }) },
    (input, caller) => {
      const { id } = findChannel(input, caller)
      const { count, from, upTo } = input
      // Raises a count of 0 to 1, because `slice(-0)` in `getPage` would return the whole range,
      // and lowers 5000 to 1000. Null limits become undefined, which is what `getPage` tests for.
      return caller.chat.getPage(id, {
        count: Math.min(Math.max(count, 1), 1000),
        from: from ?? undefined,
        upTo: upTo ?? undefined,
      })
    },
  ),

  send: operation({ channel, text, attributes: record }, (input, caller) => {
    // Counts bytes in UTF-8 rather than characters: the text "é" with empty attributes has 2 + 2 =
    // 4.
    const size = new TextEncoder().encode(input.text + JSON.stringify(input.attributes)).length
    if (size > MESSAGE_LIMIT) throw new ChatRefusal(413, 'the message is too long')
    if (!input.text) throw new ChatRefusal(422, 'the message is empty')
    const { chat, identity } = caller
    const { index } = chat.write(findChannel(input, caller), identity, input.text, input.attributes)
    return { index }
  }),

  type: operation({ channel, isTyping: flag }, (input, caller) => {
    caller.chat.setTyping(findChannel(input, caller), caller.identity, input.isTyping)
    return {}
  }),

  read: operation({ channel, index: json }, (input, caller) => {
    const { index } = input
    // The field accepts any JSON, so -1, 1.5 and "3" have to be refused here. An index beyond the
    // newest message passes, because ChatServer lowers it.
    if (index !== null && index !== 'all' && !isIndex(index))
      throw new ChatRefusal(422, 'there is no such index')
    caller.chat.read(findChannel(input, caller), caller.identity, index)
    return {}
  }),
}

async function getNews(
  { cursor, mayBeHeld }: { cursor: string | null; mayBeHeld: boolean },
  { chat, identity, token, signal }: Caller,
): Promise<News> {
  const feed = chat.getFeed(identity)
  // An unknown or missing cursor gives null rather than an empty list, so such a phone isn't kept
  // waiting.
  const isUpToDate = feed.getAfter(cursor)?.length === 0
  // Waits no longer than the token is valid, so a request isn't held beyond its own permission.
  if (isUpToDate && mayBeHeld)
    await feed.waitForNext(Math.min(HOLDING_TIME, getTimeLeft(token)), signal)
  // Asks again, since events may have arrived during the wait. After a timeout the list is empty,
  // and null means that the phone has to start anew with all its channels.
  const events = feed.getAfter(cursor)
  const describeAll = () =>
    chat.getChannelsOf(identity).flatMap(row => chat.describeArrival(row, identity))
  return {
    cursor: feed.cursor,
    isAnew: !events,
    events: events ?? describeAll(),
    tokenExpiresIn: Math.floor(getTimeLeft(token) / 1000),
  }
}

function operation<F extends Fields, Output>(
  fields: F,
  answer: (input: Answer<F>, caller: Caller) => Output,
) {
  return (body: Uint8Array, caller: Caller) => answer(readInput(fields, body), caller)
}

function readInput<F extends Fields>(fields: F, body: Uint8Array) {
  try {
    return object(fields).read(JSON.parse(new TextDecoder().decode(body)), 'input')
  } catch (error) {
    // Invalid JSON and wrong fields both end up here, before the operation has changed anything.
    throw new ChatRefusal(422, (error as Error).message)
  }
}

function findChannel({ channel: id }: { channel: string }, { chat, identity }: Caller) {
  const row = chat.db.channels.get(id)
  // A channel of other people is refused just like one that doesn't exist.
  if (!row || !findMember(row, identity)) throw new ChatRefusal(404, 'there is no such channel')
  return row
}

const isIndex = (value: unknown): value is number => Number.isInteger(value) && Number(value) >= 0
