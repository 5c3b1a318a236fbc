import { expect, test } from 'vitest'
import { FcmMessage } from './FcmMessage'

const envelope = (body: string) => ({
  messageId: '1',
  sentTime: 1_700_000_000.123456,
  data: { format: 'app-envelope-1', body },
})

test('a push message gives its payload, in an envelope or not', () => {
  expect(FcmMessage.fromMessage(envelope('{"type":"SYNC"}'))).toMatchObject({
    id: '1',
    sentAt: Temporal.Instant.from('2023-11-14T22:13:20.123Z'),
    data: { type: 'SYNC' },
  })
  expect(FcmMessage.fromMessage({ data: { type: 'SYNC' } })?.data).toEqual({ type: 'SYNC' })
})

test.each(['{"type":', 'null', '5'])('a message with the body %s is dropped', body => {
  expect(FcmMessage.fromMessage(envelope(body))).toBeNull()
})
