/*
 * Checks the order in which turns and messages reach the speech engine. The mocked `say` records
 * each text and stays pending until the test settles its deferred, so the test decides when a
 * speech ends.
 */
import { createDeferred, type Deferred } from 'app/core/async/Deferred'
import { speech } from 'app/platform/speech'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sayMessage, sayTurn, stopMessage, stopTurn } from './voice'

/** The texts that the speech engine got. Resolving `end` finishes one. */
let given: { text: string; end: Deferred }[]

beforeEach(() => {
  given = []
  vi.spyOn(speech, 'say').mockImplementation(text => {
    const end = createDeferred()
    given.push({ text, end })
    return end.promise
  })
})

// The voice module keeps its current turn and message between tests, so both are stopped here.
afterEach(() => {
  vi.useRealTimers()
  stopMessage()
  stopTurn()
})

const getTexts = () => given.map(({ text }) => text)
const finish = async (index: number) => {
  given[index].end.resolve()
  await settle()
}
/**
 * An immediate runs after the pending promise callbacks, so the voice code has gone as far as it
 * can by then.
 */
const settle = () => new Promise(resolve => setImmediate(resolve))

test('a message waits for a turn instruction, and starts again if another one interrupts it', async () => {
  sayTurn('Turn left')
  let isSaid = false
  const message = sayMessage('Dock 4').then(() => {
    isSaid = true
  })
  await settle()
  expect(getTexts()).toEqual(['Turn left'])
  await finish(0)
  sayTurn('Turn right')
  sayTurn('Turn right now')
  await settle()
  expect(getTexts()).toEqual(['Turn left', 'Dock 4', 'Turn right', 'Turn right now'])
  // Index 3 is "Turn right now". "Turn right" at index 2 was cut off by it and needs no end. The
  // message then starts again as index 4.
  await finish(3)
  expect([getTexts().at(-1), isSaid]).toEqual(['Dock 4', false])
  await finish(4)
  await message
})

test('stopping turn instructions does not stop a message, and vice versa', async () => {
  const stop = vi.spyOn(speech, 'stop')
  const message = sayMessage('Dock 4')
  await settle()
  stopTurn()
  expect(stop).not.toHaveBeenCalled()
  sayTurn('Turn left')
  stopMessage()
  expect(stop).not.toHaveBeenCalled()
  stopTurn()
  expect(stop).toHaveBeenCalledOnce()
  // The interrupted message sees that it is no longer the current one, so it resolves without
  // being said again.
  await message
  expect(getTexts()).toEqual(['Dock 4', 'Turn left'])
})

test('a speech engine that hangs does not block the next message, and an engine error rejects it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  sayTurn('Turn left')
  const message = sayMessage('x'.repeat(speech.maxLength + 1))
  // The limit for the nine letters of "Turn left" is 10,000 + 9 * 200 = 11,800 ms. After 15
  // seconds the turn has timed out, but the message hasn't.
  await vi.advanceTimersByTimeAsync(15_000)
  expect(given[1].text).toHaveLength(speech.maxLength)
  given[1].end.reject(new Error('no voice'))
  await expect(message).rejects.toThrow('no voice')
})
