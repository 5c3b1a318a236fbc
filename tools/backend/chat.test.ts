/*
 * Runs the chat protocol against a BackendServer, once by direct calls and once over HTTP, with
 * the same test bodies for both. A test logs drivers in through the ordinary backend client, then
 * talks to the chat paths with a small phone object that remembers how far it has read the news.
 * Changes come either from another phone or from the server's office object, and the test checks
 * which events the next listen call returns. Since listening moves the phone's cursor forward, the
 * order of listen calls decides what a later expectation sees. Two further tests cover a restart
 * on the same folder and a mock connection that fails during a held request.
 */
import { SystemInfo } from 'app/core/SystemInfo'
import { BackendError } from 'app/models/BackendError'
import { files } from 'app/platform/files'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import type { ChatOperations, News } from 'app/services/chat/backend/protocol'
import type { MessageRange } from 'app/services/chat/types'
import { BackendServer } from 'simulation/backend/BackendServer'
import { createMockBackend } from 'simulation/backend/createMockBackend'
import { fetchFrom } from 'simulation/backend/fetchFrom'
import { demoDriver } from 'simulation/backend/seed'
import { runTimersUntil, startClock } from 'simulation/testing/clock'
import { afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { listen } from './listen'

/**
 * The path begins with a slash and has no host, so the same request can go to a server object or
 * be appended to a real URL.
 */
type Fetch = (path: string, init: RequestInit) => Promise<Response>

/**
 * Nothing is looked up under this host. The client needs a base URL to build its requests, and
 * logIn cuts it off again.
 */
const apiUrl = 'http://backend.invalid'
const coDriver = 'codriver@korvanta.example'
/**
 * Each call gives a different path, so servers share data only where a test passes the same folder
 * twice, as the restart test does.
 */
const newFolder = () => `${files.temporary}/${crypto.randomUUID()}`

beforeAll(() => SystemInfo.initialize())

/**
 * Each form returns the server itself, for changing its data directly, a way to send requests to
 * it, and a function that ends it. The server inside the app has no listener to close, so its
 * function does nothing.
 */
const forms: Record<string, () => Promise<[BackendServer, Fetch, () => Promise<void>]>> = {
  'inside the app': async () => {
    const server = new BackendServer(newFolder())
    await server.initialize()
    return [server, (path, init) => fetchFrom(server, path, init), async () => {}]
  },
  'over HTTP': async () => {
    const { backend, url, close } = await listen({ folder: newFolder() })
    return [backend, (path, init) => fetch(url + path, init), close]
  },
}

describe.each(Object.entries(forms))('the chat server %s', (_name, start) => {
  let server: BackendServer
  let send: Fetch
  let close: () => Promise<void>

  beforeEach(async () => {
    ;[server, send, close] = await start()
    // An automatic answer would add events of its own and break the exact event lists below. The
    // test of those answers switches this off again.
    await server.office.setDispatcher({ is_quiet: true })
  })
  afterEach(() => close())

  /** Logs a driver in on a new phone. */
  async function logIn(email = demoDriver.email) {
    const backend = createHttpBackend({
      apiUrl,
      operationsPerSecond: Infinity,
      fetch: (url, init = {}) => send(String(url).slice(apiUrl.length), init),
    })
    const install = await backend.createAppInstall('com.example', 'Phone')
    const login = await backend.login(install, email, demoDriver.password)
    const token = await backend.renewTwilioAccessToken(login.accessToken, { services: ['chat'] })
    const phone = createPhone(send, token)
    // This first call has no cursor yet, so it brings the channels the driver is in. It also moves
    // the cursor past them, and tests then start with later news.
    const { events } = await phone.listen()
    // The first channel is the one that the driver shares with the dispatcher alone.
    const channels = events.flatMap(({ event, value }) =>
      event === 'channelJoined' ? [value.sid] : [],
    )
    return { ...phone, ...login, token, channel: channels[0], channels }
  }

  test("a message reaches all phones of the channel's members, and no others", async () => {
    // The logins run one after another. The phone and the tablet belong to the same driver, and
    // the other driver comes last, so both devices have one piece of news to clear first.
    const [phone, tablet, other] = [await logIn(), await logIn(), await logIn(coDriver)]
    // This news is that the other driver is online.
    for (const each of [phone, tablet]) await each.listen(false)
    // Both requests start before the message is sent, to show that it reaches phones that are
    // already waiting. Awaiting them here would block, because the news they wait for comes from
    // the send below.
    const heard = Promise.all([phone.listen(), tablet.listen()])
    const { channel } = phone
    const attributes = { message_id: 'a', app_install_id: 'i' }
    const { index } = await phone.ask('send', { channel, text: 'At the gate', attributes })
    const message = { index, body: 'At the gate', author: phone.id, attributes }
    for (const { events } of await heard)
      expect(events).toMatchObject([{ event: 'messageAdded', value: message }])
    // With false the server answers at once, so an empty list proves that there is no news. A held
    // request would keep waiting instead.
    expect((await other.listen(false)).events).toEqual([])
    // The response was lost, so the message is sent again.
    expect(await phone.ask('send', { channel, text: 'At the gate', attributes })).toEqual({ index })
    expect((await tablet.listen(false)).events).toEqual([])
  })

  test('members see who is typing, who has read messages and who is online', async () => {
    const [dana, marcus] = [await logIn(), await logIn(coDriver)]
    const channel = dana.channels[1]
    // Clears the news about the other driver's login, so that the list below begins with typing.
    await dana.listen(false)
    await marcus.ask('type', { channel, isTyping: true })
    // No request says that typing has stopped. Sending the message ends it, and typingEnded is
    // expected before messageAdded.
    await marcus.ask('send', { channel, text: 'Empty', attributes: {} })
    await marcus.ask('read', { channel, index: 'all' })
    const { events } = await dana.listen()
    // The new message gets index 7 in this seeded channel, and reading 'all' moves the member's
    // read position to that same index.
    const [member, index] = [{ identity: marcus.id, channel: { sid: channel } }, 7]
    expect(events).toMatchObject([
      { event: 'typingStarted', value: member },
      { event: 'typingEnded', value: member },
      { event: 'messageAdded', value: { index } },
      { event: 'memberUpdated', value: { member: { ...member, lastConsumedMessageIndex: index } } },
    ])
    // Dana and Marcus are online through the logins above, while Priya hasn't logged in during
    // this test.
    const { members } = await dana.ask('members', { channel })
    expect(members.map(({ user }) => [user.attributes?.first_name, user.online])).toEqual([
      ['Ruth', true],
      ['Dana', true],
      ['Marcus', true],
      ['Priya', false],
    ])
  })

  test("requests that can't succeed later are refused for good", async () => {
    const [phone, other] = [await logIn(), await logIn(coDriver)]
    const { channel } = phone
    const send = { channel, text: 'Hi', attributes: {} }
    // Uses post, because ask throws on a status other than 200. The requests run in parallel, but
    // Promise.all keeps the statuses in the order of the list.
    const statuses = (from: typeof phone, requests: [string, object][]) =>
      Promise.all(requests.map(async ([name, input]) => (await from.post(name, input)).status))

    // The channel belongs to the first driver and the dispatcher, so the other driver gets the
    // same 404 for it as for an identity that doesn't exist.
    const foreign: [string, object][] = [
      ['join', { channel }],
      ['channel', { channel }],
      ['members', { channel }],
      ['messages', { channel, count: 1 }],
      ['send', send],
      ['type', { channel, isTyping: true }],
      ['read', { channel, index: 0 }],
      ['user', { identity: 'nobody' }],
    ]
    expect(await statuses(other, foreign)).toEqual(foreign.map(() => 404))
    // The letter takes two bytes in UTF-8, so 16,000 of them make 32,000 bytes and are refused as
    // too large with 413. An empty text, attributes that aren't an object and a negative index are
    // invalid input, hence 422.
    const bad: [string, object][] = [
      ['send', { ...send, text: 'ł'.repeat(16_000) }],
      ['send', { ...send, text: '' }],
      ['send', { ...send, attributes: 'none' }],
      ['read', { channel, index: -1 }],
    ]
    expect(await statuses(phone, bad)).toEqual([413, 422, 422, 422])

    // Sets the expiry of the stored tokens to the present, so the request that follows carries an
    // expired token and gets 401 instead of an answer about the channel.
    for (const token of server.db.chatTokens.all())
      server.db.chatTokens.save({ ...token, expires_at: new Date().toISOString() })
    expect(await statuses(phone, [['send', send]])).toEqual([401])
  })

  test('a long channel is loaded in pages', async () => {
    const { ask, channels } = await logIn()
    const channel = channels[2]
    // Reduces a page to its first index, its last index and whether there are messages before and
    // after it.
    const read = async (range: MessageRange) => {
      const { items, hasEarlier, hasLater } = await ask('messages', { channel, ...range })
      return [items[0]?.index, items.at(-1)?.index, hasEarlier, hasLater]
    }
    // Without bounds the page holds the newest messages: 30 ending at 99 start at 70. Both bounds
    // are inclusive. Up to 20 there are only 21 messages, so that page begins at 0, and 30
    // messages from 40 end at 69. With both bounds the range 40 to 42 yields three messages,
    // although 30 are allowed.
    expect(await read({ count: 30 })).toEqual([70, 99, true, false])
    expect(await read({ count: 30, upTo: 20 })).toEqual([0, 20, false, true])
    expect(await read({ count: 30, from: 40 })).toEqual([40, 69, true, true])
    expect(await read({ count: 30, from: 40, upTo: 42 })).toEqual([40, 42, true, true])
  })

  test('phones are notified when the office adds or removes members, or a channel', async () => {
    const { office } = server
    const phone = await logIn(coDriver)
    const { id } = await office.createChannel({ name: 'Omaha', driver_emails: [demoDriver.email] })
    // Written before the driver is added, to show that a new member can also load earlier
    // messages.
    await office.writeMessage({ channel: id, text: 'Pick up at 07:00' })
    await office.addMember({ channel: id, driver_email: coDriver })
    const joined = await phone.listen()
    expect(joined.events[0]).toMatchObject({ event: 'channelJoined', value: { sid: id } })
    const { items } = await phone.ask('messages', { channel: id, count: 9 })
    expect(items).toMatchObject([{ author: 'dispatcher', body: 'Pick up at 07:00' }])

    await office.removeMember({ channel: id, driver_email: coDriver })
    // Goes out after the driver has left. The list below must match in length too, so an event for
    // this message would fail the test.
    await office.writeMessage({ channel: id, text: 'Only for Dana' })
    const left = await phone.listen()
    expect(left.events).toMatchObject([{ event: 'channelLeft', value: { sid: id } }])
    // The driver has to be a member again to be told that the channel is removed. Both changes
    // happen before the next listen call, so only the last event is compared.
    await office.addMember({ channel: id, driver_email: coDriver })
    await office.removeChannel({ channel: id })
    const { events } = await phone.listen()
    expect(events.at(-1)).toMatchObject({ event: 'channelRemoved', value: { sid: id } })
  })

  test('the dispatcher reads, types and answers automatically', async () => {
    await server.office.setDispatcher({ is_quiet: false })
    const { ask, listen, channel } = await logIn()
    // The login is finished by now. From here on, runTimersUntil moves the timers along while a
    // listen call waits.
    startClock(new Date().toISOString())
    await ask('send', { channel, text: 'Flat tire on I-35', attributes: {} })
    const seen: string[] = []
    // The events may be spread over several answers, so they are collected until five have come.
    // The first is the phone's own message and the last is the dispatcher's answer.
    while (seen.length < 5) {
      const { events } = await runTimersUntil(listen())
      seen.push(...events.map(({ event }) => event))
    }
    expect(seen).toEqual([
      'messageAdded',
      'memberUpdated',
      'typingStarted',
      'typingEnded',
      'messageAdded',
    ])
    const { items } = await ask('messages', { channel, count: 1 })
    expect(items).toMatchObject([{ author: 'dispatcher' }])
  })
})

test('channels continue after a restart, even if the last write was cut off', async () => {
  const folder = newFolder()
  // Each call opens a new server on the same folder, which stands for a restart.
  const start = async () => {
    const server = new BackendServer(folder)
    await server.initialize()
    return server
  }
  const place = { driver_email: demoDriver.email }
  const { office } = await start()
  const { index } = await office.writeMessage({ ...place, text: 'Dock 4' })
  // The dispatcher has read up to the first message only. The last expectation checks that this
  // position survives the restarts and isn't moved by the second message.
  await office.readMessages(place)
  // Leaves a record that breaks off inside its text, as a write that was interrupted would.
  await files.append(`${folder}/chatMessages.jsonl`, '\n{"id":"7","text":"Do')

  const restarted = await start()
  // The broken record takes no number: the next message directly follows the last complete one.
  expect(await restarted.office.writeMessage({ ...place, text: 'Dock 5' })).toEqual({
    index: index + 1,
  })
  // A third start reads what the second one wrote after the broken record, which shows that the
  // new message wasn't joined to the damaged line.
  const [channel] = await (await start()).office.getChannels({ count: 2 })
  expect(channel!.messages.map(({ text }) => text)).toEqual(['Dock 4', 'Dock 5'])
  expect(channel!.members[0]).toMatchObject({ identity: 'dispatcher', read_index: index })
})

test('the mock network also cuts requests that are waiting for news', async () => {
  const backend = createMockBackend({ apiUrl })
  // Removes the artificial waiting times, so the failure below comes from the switch and not from
  // a slow answer.
  backend.delays = { long: 0, medium: 0, short: 0 }
  await backend.initialize({ reset: true })
  const install = await backend.createAppInstall('com.example', 'Phone')
  const login = await backend.login(install, demoDriver.email, demoDriver.password)
  const token = await backend.renewTwilioAccessToken(login.accessToken, { services: ['chat'] })
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  const ask = (cursor: string | null) =>
    backend.post('/v1/chat/news', { headers, body: JSON.stringify({ cursor, mayBeHeld: true }) })

  const { cursor } = (await ask(null)).json as News
  // Isn't awaited, because the cursor is already up to date and the request stays open until
  // something happens.
  const held = ask(cursor)
  // Waits one turn of the event loop, so that the request is under way before the connection
  // fails. Setting the flag at once would only test a request that starts offline.
  setImmediate(() => {
    backend.simulateConnectionFailed = true
  })
  await expect(held).rejects.toMatchObject({ code: BackendError.ConnectionFailed })
})

/** Sends requests as a phone does. */
function createPhone(send: Fetch, token: string) {
  // Resolves for any status, so that tests can compare refusals. ask builds on it for requests
  // that should succeed.
  const post = (name: string, input: object) =>
    send(`/v1/chat/${name}`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      body: JSON.stringify(input),
    })
  const ask = async <N extends keyof ChatOperations>(name: N, input: ChatOperations[N][0]) => {
    const answer = await post(name, input)
    // Reads the body as text before parsing it, so that a refusal can be reported with its content
    // even if that isn't JSON.
    const body = await new Response(answer.body).text()
    if (answer.status !== 200) throw new Error(`${answer.status}: ${body}`)
    return JSON.parse(body) as ChatOperations[N][1]
  }
  // Belongs to one phone and starts as null, which asks for news from the beginning. Calls of
  // listen shouldn't overlap, since two requests with the same cursor can return the same events.
  let cursor: string | null = null
  /** Returns what has happened since the previous call. */
  const listen = async (mayBeHeld = true) => {
    const news: News = await ask('news', { cursor, mayBeHeld })
    cursor = news.cursor
    return news
  }
  return { post, ask, listen }
}
