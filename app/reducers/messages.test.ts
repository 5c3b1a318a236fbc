import { User } from 'app/models/ModelRegistry'
import { expect, test } from 'vitest'
import { checkUnreadMessagesForChannel } from './messages'

const user = new User({ remoteId: 'driver' })
const from = (authorIdentity: string, index?: number) => ({ authorIdentity, index: index ?? null })

test.each([
  ['no messages', [], 5, true, 0],
  ['never read', [from('office', 9)], null, false, 0],
  ['never read, new ones', [from('office', 9)], null, true, 1],
  ['read up to 5', [from('driver', 12), from('office'), from('office', 9)], 5, false, 4],
  ['all read', [from('office', 4)], 5, false, 0],
  ['all read, new ones', [from('office', 4)], 5, true, 1],
])('unread messages: %s', (_, channelMessages, lastConsumedMessageIndex, isNew, count) => {
  const entry = { channelMessages, lastConsumedMessageIndex, receivedNewMessages: isNew }
  expect(checkUnreadMessagesForChannel(entry, user)).toBe(count)
})
