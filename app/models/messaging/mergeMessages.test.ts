/*
 * Checks `mergeMessages` with lists that are newest first: the order of the result, the handling
 * of repeats, waiting messages that stay in front, and unchanged input that gives the same list
 * object back.
 */
import { expect, test } from 'vitest'
import { ChatMessage } from './Messaging'
import { mergeMessages } from './mergeMessages'

const arrived = (index: number) => new ChatMessage({ index, twilioSid: `m${index}` })
const waiting = (text: string) => new ChatMessage({ text, sendStatus: 'unsent' })
/**
 * Shows an arrived message by its index and a waiting one by its text, so one array can check
 * both.
 */
const describe = (messages: readonly ChatMessage[]) =>
  messages.map(({ index, text }) => index ?? text)

test.each<[string, held: number[], arriving: number[], merged: number[]]>([
  ['a new message', [2, 1], [3], [3, 2, 1]],
  ['messages out of order', [4, 2, 1], [3, 5], [5, 4, 3, 2, 1]],
  ['repeated messages', [3, 2], [3, 4, 4], [4, 3, 2]],
  ['an earlier page that overlaps', [6, 5, 4], [4, 2, 1], [6, 5, 4, 2, 1]],
  ['the first messages', [], [1, 2], [2, 1]],
])('arriving messages are merged in the right order: %s', (_, held, arriving, merged) => {
  const before = [waiting('b'), waiting('a'), ...held.map(arrived)]
  const after = mergeMessages(before, arriving.map(arrived))
  expect(describe(after)).toEqual(['b', 'a', ...merged])
})

test('a merge keeps unchanged messages, and the time when this phone wrote a message', () => {
  const createdAt = Temporal.Instant.from('2024-03-04T12:00:00Z')
  const own = new ChatMessage({ index: 2, createdAt, sendStatus: 'sent' })
  const held = [own, arrived(1)]
  const withCopy = mergeMessages(held, [arrived(2)])
  expect(withCopy[0]).toMatchObject({ twilioSid: 'm2', createdAt })
  // `toBe` compares identity: equal copies, even in another order, must not produce a new list.
  expect(mergeMessages(withCopy, [arrived(1), arrived(2)])).toBe(withCopy)
})
