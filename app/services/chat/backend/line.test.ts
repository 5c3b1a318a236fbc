/*
 * Runs `ChatService` against simulated servers, and checks how often they are asked for news and
 * that a call ends without an answer. Fake timers let minutes pass at once, and have to be on
 * before the login starts the loop for news. Each test logs out, which stops that loop.
 */
import { BackendError } from 'app/models/BackendError'
import { ChatError } from 'app/models/ChatError'
import { User } from 'app/models/ModelRegistry'
import { connectivity } from 'app/platform/connectivity'
import { createBackend, createResponse } from 'simulation/testing/application'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ChatService } from '../ChatService'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const news = { cursor: 'a', isAnew: false, events: [], tokenExpiresIn: 9 }
let count = 0
test.each<[string, () => object | Promise<never>]>([
  ["can't be reached", () => Promise.reject(new BackendError(BackendError.ConnectionFailed))],
  ['sends an invalid response', () => [news]],
  ['always sends the same response', () => ({ ...news, events: [{ event: 'x', value: {} }] })],
  ['always starts over', () => ({ ...news, cursor: String(count), isAnew: true })],
  [
    'has no news while the clock is set back',
    () => {
      vi.setSystemTime(Date.now() - 86_400_000)
      return news
    },
  ],
])('a server that %s is asked again after a pause', async (_, answer) => {
  count = 0
  const chat = new ChatService(
    createBackend({
      async post() {
        // Counted before the answer, so that rejected requests count too and `String(count)` is a
        // new cursor each time.
        count++
        return { ...createResponse(Temporal.Now.instant()), json: await answer() }
      },
    }),
  )
  await chat.login(new User({ id: 1 }), 'korvanta-chat:1')
  await vi.advanceTimersByTimeAsync(600_000)
  await chat.logout()
  // Pauses after failures grow to between 30 and 60 seconds, which gives at least about 15
  // requests in ten minutes. Servers with valid answers are asked about once per second, so about
  // 600 times.
  expect(count).toBeGreaterThan(9)
  expect(count).toBeLessThan(605)
})

test('a server that was out of reach is asked as soon as the phone is online again', async () => {
  const listenToNetwork = vi.spyOn(connectivity, 'listen')
  const post = vi.fn().mockRejectedValue(new BackendError(BackendError.ConnectionFailed))
  const chat = new ChatService(createBackend({ post }))
  await chat.login(new User({ id: 1 }), 'korvanta-chat:1')
  await vi.advanceTimersByTimeAsync(600_000)
  post.mockClear()
  const [reportNetwork] = listenToNetwork.mock.lastCall!
  for (const isOnline of [true, true]) {
    reportNetwork(isOnline)
    // Lets the request go out before the second report. Otherwise, a second request caused by the
    // repeated state could go unnoticed.
    await vi.advanceTimersByTimeAsync(0)
  }
  expect(post).toHaveBeenCalledTimes(1)
  await chat.logout()
})

test('a call fails if the server never responds', async () => {
  const chat = new ChatService(createBackend({ post: () => new Promise(() => {}) }))
  await chat.login(new User({ id: 1 }), 'korvanta-chat:1')
  // The error is caught right away, because the call already fails while the timers advance.
  // `post` ignores its timeout here, so the limit in `ChatService` has to end the call.
  const sending = chat.sendMessage('1', 'Hi', {}).catch(error => error.code)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(await sending).toBe(ChatError.ConnectionFailed)
  await chat.logout()
})
