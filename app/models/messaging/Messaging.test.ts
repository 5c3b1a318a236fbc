/*
 * Checks how the chat provider's users and messages are turned into the app's models, mainly which
 * defaults stand in for absent values, and how many permissions a role has.
 */
import { expect, test } from 'vitest'
import { ChatChannelMember, ChatMessage, ChatMessageAuthor, type TwilioUser } from './Messaging'
import { ChatUserRoles } from './messagingConstants'

/**
 * Index 0 is a valid position, the first message, so it has to come through as 0 and not as null.
 */
const member = { sid: 'm1', identity: '7', channel: { sid: 'c1' }, lastConsumedMessageIndex: 0 }

// Without attributes, a member counts as a driver. With attributes but no role, the member's role
// is null. An author becomes 'unknown' in both cases.
test.each<[TwilioUser['attributes'], role: string | null, authorRole: string]>([
  [null, 'driver', 'unknown'],
  [{ first_name: 'Ann' }, null, 'unknown'],
  [{ role: 'manager' }, 'manager', 'manager'],
])(
  'a user with the attributes %j has the role %s as a member and %s as an author',
  (attributes, role, authorRole) => {
    const user = { identity: '7', attributes }
    const firstName = attributes?.first_name ?? null
    expect(ChatChannelMember.fromTwilio(member, user)).toMatchObject({
      role,
      firstName,
      chatChannelSid: 'c1',
      lastConsumedMessageIndex: 0,
      online: false,
    })
    expect(ChatMessageAuthor.fromTwilio(user)).toMatchObject({ role: authorRole, firstName })
  },
)

test('a received message counts as sent at the time that the provider reports', () => {
  const timestamp = new Date('2024-03-10T12:00:00Z')
  const message = {
    sid: 's1',
    index: 3,
    channel: { sid: 'c1' },
    author: '7',
    body: 'Hi',
    timestamp,
  }
  // The provider's timestamp fills `sentAt`, while `createdAt` stays null because it is only for
  // messages written on this phone.
  expect(ChatMessage.fromTwilio(message)).toMatchObject({
    createdAt: null,
    sentAt: Temporal.Instant.from('2024-03-10T12:00:00Z'),
    sendStatus: 'sent',
    preformatted: false,
    appInstallId: null,
  })
  const attributes = { format: 'pre', app_install_id: 'i1' }
  expect(ChatMessage.fromTwilio({ ...message, attributes })).toMatchObject({
    preformatted: true,
    appInstallId: 'i1',
  })
})

test('an unknown role has no permissions', () => {
  expect(ChatUserRoles.getPermissions('SERVICE_USER')).toHaveLength(3)
  expect(ChatUserRoles.getPermissions(null)).toEqual([])
})
