/*
 * Runs `ChatService` with the provider's real client against a local WebSocket server, to check
 * which connections and logins remain after a logout or a failed login. The server records the
 * token of each login in `tokens` and leaves the reply to `answer`, which a test sets before it
 * logs in. Fake timers let minutes of possible retries pass quickly.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import type { Client, ClientOptions } from '@twilio/conversations'
import { User } from 'app/models/ModelRegistry'
import type { BackendConnection } from 'app/services/backend/types'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type WebSocket, WebSocketServer } from 'ws'
import { ChatService } from '../ChatService'

// The provider's own client, which can only connect to the server of this test.
const address = vi.hoisted(() => ({ uri: '' }))
// This is hoisted above the imports, so `address` must be hoisted as well. Its `uri` is filled in
// later, once the port is known.
vi.mock(import('@twilio/conversations'), async importOriginal => {
  const original = await importOriginal()
  // A normal function, because an arrow function can't be called with `new`. The options are
  // changed in place, not copied, because `openClient` reads the socket from the same object
  // afterwards.
  function LocalClient(token: string, options: ClientOptions) {
    return new original.Client(token, Object.assign(options, { Twilsock: address }))
  }
  return { ...original, Client: LocalClient as unknown as typeof Client }
})

const silent = () => {}
const hangUp = (socket: WebSocket) => socket.terminate()
/**
 * The reply repeats the `id` of the request. The length of the header is counted in characters,
 * which equals its bytes only as long as it is plain ASCII.
 */
const refuse = (status: number) => (socket: WebSocket, id: string) => {
  const header = JSON.stringify({ method: 'reply', id, status: { code: status, status: 'No' } })
  socket.send(Buffer.from(`TWILSOCK V3.0 ${header.length}\r\n${header}\r\n`))
}

let server: WebSocketServer
let answer: (socket: WebSocket, id: string) => void
/** The tokens of all logins. */
let tokens: string[]

beforeEach(async () => {
  // Only shorten the client's own timers, not the time for the socket.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  tokens = []
  // Port 0 lets the system choose a free one.
  server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(server, 'listening')
  address.uri = `ws://127.0.0.1:${(server.address() as AddressInfo).port}`
  server.on('connection', socket => {
    socket.on('message', packet => {
      const { id, method, token } = JSON.parse(String(packet).split('\r\n')[1] ?? '')
      if (method !== 'init') return
      tokens.push(token)
      // `answer` is looked up for each login, so a test can change the behaviour while the server
      // is running.
      answer(socket, id)
    })
  })
})

afterEach(() => {
  server.close()
  vi.useRealTimers()
})

function openChat() {
  const chat = new ChatService({} as BackendConnection)
  const heard: string[] = []
  for (const event of ['loginFailure', 'connectionStateChanged', 'tokenWillExpire'] as const) {
    chat.addListener(event, () => heard.push(event))
  }
  return { chat, heard }
}

const driver = new User({ id: 1, remoteId: '7' })

test.each([
  ['stays silent', silent],
  ['hangs up', hangUp],
  ['rejects the token', refuse(401)],
  ['fails', refuse(500)],
])('after the logout, nothing is left of a login at a provider that %s', async (_, behaviour) => {
  answer = behaviour
  const { chat, heard } = openChat()
  await chat.login(driver, 'a')
  // Wait until the login has reached the server. Otherwise, the logout could come first and there
  // would be nothing to clean up.
  await expect.poll(() => tokens).toEqual(['a'])

  await chat.logout()
  const { length } = heard
  await expect.poll(() => server.clients.size).toBe(0)
  // Ten minutes of the client's timers. A retry left over from the login would show up as a second
  // token, an open connection or another event.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(tokens).toEqual(['a'])
  expect(server.clients.size).toBe(0)
  expect(heard).toHaveLength(length)
})

test.each([
  ['a lost connection', hangUp],
  ['a rejected token', refuse(401)],
])('a new login after %s opens no second connection', async (_, behaviour) => {
  answer = behaviour
  const { chat, heard } = openChat()
  await chat.login(driver, 'a')
  await expect.poll(() => heard).toContain('loginFailure')

  answer = silent
  await chat.login(driver, 'b')
  // Only the last token counts, because the client may have tried "a" more than once.
  await expect.poll(() => tokens.at(-1)).toBe('b')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(server.clients.size).toBe(1)
  await chat.logout()
  await expect.poll(() => server.clients.size).toBe(0)
})
