/*
 * Tests ChatService together with a BackendServer, both through an in-process network and over a
 * socket that can be cut. The start function logs a driver in and records what the service reports
 * in arrays, which the tests poll until the expected entries appear. Between those steps a test
 * changes data through the server's office, cuts the line, or installs a fault for certain paths
 * and later stops it. Exact comparisons of the arrays reveal duplicates, lost messages and
 * needless state changes. Log warnings of the chat are collected for the whole file and cleared
 * before each test.
 */
import { configureCategories, formatRecord, type LogRecord } from 'app/core/logging'
import { SystemInfo } from 'app/core/SystemInfo'
import { ChatError } from 'app/models/ChatError'
import { User } from 'app/models/ModelRegistry'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import type { News } from 'app/services/chat/backend/protocol'
import { ChatService } from 'app/services/chat/ChatService'
import type { ChatEvents } from 'app/services/chat/types'
import { BackendServer } from 'simulation/backend/BackendServer'
import { SwitchedNetwork } from 'simulation/backend/SwitchedNetwork'
import { demoDriver } from 'simulation/backend/seed'
import { createDataFolder } from 'simulation/testing/application'
import { corruptResponse, hang, loseResponse } from 'simulation/testing/faults'
import { beforeAll, beforeEach, describe, expect, onTestFinished, test } from 'vitest'
import { listen } from './listen'
import { openConnection } from './openConnection'

/**
 * Faults on this path hit the delivery of events and leave other chat requests alone.
 */
const NEWS = '/v1/chat/news'
const driver_email = demoDriver.email

/**
 * The log handler is installed once and keeps adding to this array, which is why it is emptied in
 * place before each test.
 */
const warnings: string[] = []
beforeAll(async () => {
  await SystemInfo.initialize()
  const handle = (record: LogRecord) => warnings.push(formatRecord(record))
  configureCategories({ 'app.services.chat': { level: 'WARN', handlers: [{ handle }] } })
})
beforeEach(() => {
  warnings.length = 0
})

/**
 * What a test needs to know about a connection. Without a fetch of its own, a form relies on the
 * client's default and reaches the server through apiUrl.
 */
interface Line {
  server: BackendServer
  apiUrl: string
  fetch?: typeof fetch
  setCut(isCut: boolean): void
}

const forms: Record<string, () => Promise<Line>> = {
  'inside the app': async () => {
    const server = new BackendServer(createDataFolder())
    await server.initialize()
    const apiUrl = 'http://backend.invalid'
    // Stands between the client and the server object, so that the connection can fail while the
    // server keeps running and accepts changes from the office.
    const network = new SwitchedNetwork()
    return {
      server,
      apiUrl,
      fetch: (url, init = {}) => network.fetch(server, String(url).slice(apiUrl.length), init),
      setCut: isCut => {
        network.isOff = isCut
      },
    }
  },
  'over a socket': async () => {
    const { backend, url, close } = await listen({ folder: createDataFolder() })
    // The form is opened from within a test, so its cleanup can be tied to that test and also
    // happens when an expectation fails.
    onTestFinished(close)
    const connection = await openConnection(url)
    onTestFinished(connection.close)
    return {
      server: backend,
      apiUrl: connection.url,
      // The two switches have opposite meanings: cut is true when online is false.
      setCut: isCut => connection.setOnline(!isCut),
    }
  },
}

describe.each(Object.entries(forms))('the chat %s', (_name, open) => {
  /** Logs the demo driver's phone in to the chat. */
  async function start() {
    // What remains in options is the URL and, inside the app, the fetch function. Both go to the
    // client unchanged.
    const { server, setCut, ...options } = await open()
    await server.office.setDispatcher({ is_quiet: true })
    const connection = createHttpBackend({ ...options, operationsPerSecond: Infinity })
    const install = await connection.createAppInstall('com.example', 'Phone')
    const { id, accessToken } = await connection.login(install, driver_email, demoDriver.password)
    // Each call requests another chat token with the same access token, so tests can renew without
    // logging in again.
    const getToken = () => connection.renewTwilioAccessToken(accessToken, { services: ['chat'] })

    const chat = new ChatService(connection)
    onTestFinished(() => chat.logout())
    const heard: string[] = []
    // Turns an event into a short text and adds it to heard, so a test can compare the order of
    // different events in one list.
    const on = <E extends keyof ChatEvents>(event: E, describe: (value: ChatEvents[E]) => string) =>
      chat.addListener(event, value => heard.push(describe(value)))
    // Records the state that the service has when the event is heard, not the event's name.
    on('connectionStateChanged', () => chat.connectionState)
    for (const event of [
      'loginSuccess',
      'loginFailure',
      'tokenWillExpire',
      'tokenUpdateSuccess',
      'tokenUpdateFailure',
    ] as const)
      on(event, () => event)
    const texts: string[] = []
    chat.addListener('messageAdded', ({ body }) => texts.push(body))
    // Keeps repeated ids, so a channel that is announced twice shows up twice.
    const joined: string[] = []
    chat.addListener('channelJoined', ({ sid }) => joined.push(sid))

    const user = new User({ id: 1, remoteId: id })
    await chat.login(user, await getToken())
    // The channels arrive as news and may come after login has resolved, so the first id isn't
    // available until then.
    await expect.poll(() => joined.length).toBeGreaterThan(0)
    // Taking the entries out also empties the array that the listeners write to, and tests see
    // just what happens after the login.
    expect(heard.splice(0)).toEqual(['connecting', 'connected', 'loginSuccess'])
    const write = (text: string) => server.office.writeMessage({ driver_email, text })
    return {
      server,
      setCut,
      chat,
      heard,
      texts,
      channel: joined[0],
      joined,
      getToken,
      user,
      write,
    }
  }

  test('messages from the office arrive once and in order, even if the connection is lost', async () => {
    const { server, setCut, chat, heard, texts, write } = await start()
    await write('Dock 4 is open')
    await expect.poll(() => texts).toEqual(['Dock 4 is open'])

    setCut(true)
    // The service has to notice the loss first. Otherwise the next messages might be written while
    // the phone still counts as connected.
    await expect.poll(() => chat.isOnline).toBe(false)
    await write('Call me')
    await write('Thanks')
    setCut(false)
    // One message had arrived before the cut, so the first entry is skipped. A message delivered
    // twice would make the rest too long and fail the comparison.
    await expect.poll(() => texts.slice(1)).toEqual(['Call me', 'Thanks'])
    // The service reconnects by itself, without a second loginSuccess.
    expect(heard).toEqual(['disconnected', 'connected'])

    const stopFault = loseResponse(server, NEWS)
    // The first message still arrives, because a request is already waiting for it.
    await write('OK')
    // The server sends this news, but the answer is lost. The phone must get it again from its old
    // position once the fault has stopped.
    await write('Lost on the way')
    await expect.poll(() => chat.isOnline).toBe(false)
    stopFault()
    await expect.poll(() => texts.slice(3)).toEqual(['OK', 'Lost on the way'])
    await write('Later')
    await expect.poll(() => texts.slice(5)).toEqual(['Later'])
    // A lost connection is an expected state, so it leaves no warning in the log.
    expect(warnings).toEqual([])
  })

  test('invalid news causes one warning, and no message is lost', async () => {
    const { server, heard, texts, write } = await start()
    // Two faults, used one after the other. The first puts a copy of a message without an index
    // before the real events, and the second replaces the cursor with null.
    const spoil = [
      (news: News) => {
        const withoutIndex = { ...news.events[0].value, index: undefined } as never
        return { events: [{ event: 'messageAdded', value: withoutIndex }, ...news.events] }
      },
      () => ({ cursor: null }),
    ]
    // News without events is left alone, so it doesn't use up a fault. Once both are spent, shift
    // returns undefined, and Object.assign then changes nothing.
    const stopFault = corruptResponse(
      server,
      NEWS,
      news => news.events.length > 0 && Object.assign(news, spoil.shift()?.(news)),
    )
    const all = ['By the request that is held already', 'First', 'Second', 'Third']
    // Waiting for each message before writing the next keeps them in separate answers, so each
    // fault meets news of its own: 'First' gets the missing index and 'Second' the null cursor.
    for (const text of all) {
      await write(text)
      await expect.poll(() => texts.at(-1)).toBe(text)
    }
    stopFault()
    expect(texts).toEqual(all)
    // Invalid news counts neither as a lost connection nor as a new login.
    expect(heard).toEqual([])
    // One warning for each of the two faults.
    expect(warnings).toHaveLength(2)
  })

  test('a phone that has missed too much news loads all channels again', async () => {
    const { server, texts, write, chat, joined } = await start()
    const { id } = await server.office.createChannel({
      name: 'Yard',
      driver_emails: [driver_email],
    })
    await expect.poll(() => joined).toContain(id)
    // The list includes the new channel. Emptying it lets the test see which channels are
    // announced again.
    const known = joined.splice(0)

    // Hides the removal: news with anything other than messages loses its events and gets a cursor
    // that this server didn't issue. News with messages alone passes, so 'Call me' can end the
    // waiting request.
    const stopFault = corruptResponse(
      server,
      NEWS,
      news =>
        news.events.some(({ event }: News['events'][number]) => event !== 'messageAdded') &&
        Object.assign(news, { cursor: 'of another server', events: [] }),
    )
    // A request that is already waiting for news isn't affected yet, so it has to end first.
    await write('Call me')
    await expect.poll(() => texts).toHaveLength(1)
    await server.office.removeChannel({ channel: id })
    stopFault()
    // The news doesn't say that a channel is gone, but loading the channel shows it.
    await expect.poll(() => joined.toSorted()).toEqual(known.toSorted())
    // The removed channel is among those announced again, so its absence comes out only when its
    // data is requested.
    await expect(chat.getChannelData({ sid: id })).rejects.toMatchObject({
      code: ChatError.ChannelNotFound,
    })
  })

  test('a channel is loaded with its members, and with whether it has new messages', async () => {
    const { server, chat, channel } = await start()
    // Fetches and converts anew on each call, so the two results show the state before and after
    // reading.
    const load = async () => chat.convertChannelData(await chat.getChannelData({ sid: channel }))
    // The first author isn't a member of the channel. His message must still load, with his
    // identity kept on it.
    for (const author of ['somebody who has left', undefined])
      await server.office.writeMessage({ channel, text: 'Hi', author })
    // Clears the read position, which then is null instead of an index, and the channel counts as
    // having new messages.
    await chat.setNoMessagesConsumed(channel)
    const entry = await load()
    expect(entry).toMatchObject({ receivedNewMessages: true, lastConsumedMessageIndex: null })
    expect(entry.channelMembers.map(({ firstName }) => firstName)).toContain('Ruth')
    // The messages come newest first, so the second entry is the one by the author who has left.
    const [newest, previous] = entry.channelMessages
    expect(newest!.index).toBe(previous!.index! + 1)
    expect(previous).toMatchObject({ authorIdentity: 'somebody who has left', text: 'Hi' })

    // Moves the read position to the newest message, so nothing counts as new any more.
    await chat.setAllMessagesConsumed(channel)
    expect(await load()).toMatchObject({
      receivedNewMessages: false,
      lastConsumedMessageIndex: newest!.index,
    })
  })

  test('a message is accepted once, and errors show whether a retry can help', async () => {
    const { server, setCut, chat, texts, channel } = await start()
    // The same message_id goes with every send, as it does when a phone repeats a message.
    const attributes = { message_id: 'm1' }
    const send = (text = 'At the gate', to = channel) => chat.sendMessage(to, text, attributes)
    // Compares the name and the code alone, so the wording of an error may change.
    const failure = (code: string) => expect.objectContaining({ name: 'ChatError', code })

    // The server handles the message, but the phone never gets the answer. It can't tell this from
    // a message that wasn't sent, so the error has to permit a retry.
    const stopFault = loseResponse(server, '/v1/chat/send')
    await expect(send()).rejects.toEqual(failure(ChatError.ConnectionFailed))
    stopFault()
    // The retry returns an index, while the message shows up just once among the texts and is the
    // newest in the channel.
    const index = await send()
    await expect.poll(() => texts).toEqual(['At the gate'])
    const { items } = await chat.getMessages(channel, { count: 1 })
    expect(items).toMatchObject([{ index, body: 'At the gate', timestamp: expect.any(Date) }])

    // Repeating can't help with a message that is too long or a channel that doesn't exist, so
    // each has its own code. The cut connection below gives the code for which a retry makes
    // sense.
    await expect(send('x'.repeat(50_000))).rejects.toEqual(failure(ChatError.MessageRefused))
    await expect(send('Hi', 'gone')).rejects.toEqual(failure(ChatError.ChannelNotFound))
    setCut(true)
    await expect(send('Empty')).rejects.toEqual(failure(ChatError.ConnectionFailed))
  })

  test('each token is accepted or refused, and the next one is requested in time', async () => {
    const { server, chat, heard, texts, getToken, write } = await start()
    const { chatTokens } = server.db
    // Replacing a token that still works reports success without any change of the connection
    // state.
    await chat.renew(await getToken())
    await expect.poll(() => heard.splice(0)).toEqual(['tokenUpdateSuccess'])

    // The tokens now have 100 seconds left, near enough to their end for the service to ask for a
    // new one. Three messages bring news several times, yet the request may be heard once only.
    const soon = new Date(Date.now() + 100_000).toISOString()
    for (const token of chatTokens.all()) chatTokens.save({ ...token, expires_at: soon })
    for (const text of ['One', 'Two', 'Three']) {
      await write(text)
      await expect.poll(() => texts).toContain(text)
    }
    expect(heard.splice(0)).toEqual(['tokenWillExpire'])

    // With its token gone from the server, the phone is denied instead of disconnected. 'Four' is
    // written at this point and has to wait for a valid token.
    for (const { id } of chatTokens.all()) chatTokens.delete(id)
    await write('Four')
    await expect.poll(() => heard.splice(0)).toEqual(['denied'])
    // A refused token reports its failure and leaves the state at denied, so no other event is
    // heard.
    await chat.renew('korvanta-chat:unknown')
    await expect.poll(() => heard.splice(0)).toEqual(['tokenUpdateFailure'])
    // A valid token brings the connection back, and the message that was held up arrives without
    // repeating the earlier ones.
    await chat.renew(await getToken())
    await expect.poll(() => heard).toEqual(['connected', 'tokenUpdateSuccess'])
    await expect.poll(() => texts).toEqual(['One', 'Two', 'Three', 'Four'])
  })

  test("a server that doesn't respond delays neither login nor logout", async () => {
    const { server, chat, heard, channel, getToken, user } = await start()
    // The third string wasn't issued by this server.
    const tokens = [await getToken(), await getToken(), 'of the provider']
    const { hangs, stopFault } = hang(server, '/v1/chat/')
    // The handler is attached at once, since the rejection comes during the logout, before the
    // test awaits the result. It turns the error into its code.
    const sending = chat.sendMessage(channel, 'Hi', {}).catch(error => error.code)
    // Makes sure that a request is stuck before the logout begins.
    await hangs
    await chat.logout()
    expect(await sending).toBe(ChatError.ConnectionFailed)

    heard.length = 0
    // Both logins must resolve while the server still doesn't answer. Although there are two, the
    // events below appear once, as for a single login.
    await Promise.all(tokens.slice(0, 2).map(token => chat.login(user, token)))
    stopFault()
    await expect.poll(() => heard).toEqual(['connecting', 'connected', 'loginSuccess'])

    const loading = chat.login(user, tokens[2])
    // Overtakes the login that is still running. After both have ended, neither loginSuccess nor
    // loginFailure may follow the disconnection.
    await chat.logout()
    await loading
    expect(heard.slice(3)).toEqual(['connecting', 'disconnected'])
  })
})
