/*
 * Checks how push messages are unpacked, and that unreadable ones give null instead of throwing.
 */
import { expect, test } from 'vitest'
import { FcmMessage } from './FcmMessage'

/**
 * The time is in seconds, with a fraction that is rounded to 123 milliseconds.
 */
const envelope = (body: string) => ({
  messageId: '1',
  sentTime: 1_700_000_000.123456,
  data: { format: 'app-envelope-1', body },
})

test('the payload of a push message is read with or without an envelope', () => {
  expect(FcmMessage.fromMessage(envelope('{"type":"SYNC"}'))).toMatchObject({
    id: '1',
    sentAt: Temporal.Instant.from('2023-11-14T22:13:20.123Z'),
    data: { type: 'SYNC' },
  })
  expect(FcmMessage.fromMessage({ data: { type: 'SYNC' } })?.data).toEqual({ type: 'SYNC' })
})

// The first body is invalid JSON; the others parse, but not to an object.
test.each(['{"type":', 'null', '5'])('a push message with the body %s is dropped', body => {
  expect(FcmMessage.fromMessage(envelope(body))).toBeNull()
})
