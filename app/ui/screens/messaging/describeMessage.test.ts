/*
 * Checks how a message's row is described: its age, its readers, its day heading and its key.
 * Times are given as wall-clock times in US/Central and turned into instants, so the cases also
 * cover clock changes and the date line at midnight. The local `describe` builds a company of four
 * members and passes two messages to `describeMessage`, which compares the second with the first.
 */
import { ChatChannelMember, ChatMessage, ChatMessageAuthor } from 'app/models/messaging/Messaging'
import { expect, test } from 'vitest'
import { describeMessage, getMessageKey } from './describeMessage'
import { getCreatedTimeString } from './getCreatedTimeString'
import { getRecipientsString } from './people'

/**
 * The zone in brackets picks the offset for that date, so 12:00 is 18:00 UTC in January but 17:00
 * UTC in May.
 */
const inCentral = (time: string) => Temporal.ZonedDateTime.from(`${time}[US/Central]`).toInstant()

test.each([
  ['2024-05-01T12:00:00', '2024-05-01T11:55:00', 'Just now'],
  ['2024-05-01T12:00:00', '2024-05-01T12:00:59', 'Just now'],
  ['2024-05-01T12:00:00', '2024-05-01T12:01:00', '1 min ago'],
  ['2024-05-01T12:00:00', '2024-05-01T12:59:59', '59 min ago'],
  ['2024-05-01T12:00:00', '2024-05-01T13:59:00', '1 hour ago'],
  ['2024-05-01T12:00:00', '2024-05-02T11:59:00', '23 hours ago'],
  ['2024-05-01T12:00:00', '2024-05-02T12:00:00', '1 day ago'],
  ['2024-05-01T12:00:00', '2024-05-03T12:00:00', '2 days ago'],
  // When the clocks go forward, a day has 23 hours. When they go back, it has 25.
  ['2024-03-09T12:00:00', '2024-03-10T12:00:00', '1 day ago'],
  ['2024-11-02T12:00:00', '2024-11-03T11:30:00', '24 hours ago'],
])('a message sent at %s and viewed at %s shows "%s"', (sent, now, text) => {
  // From noon on 2 November to 11:30 the next day, 24.5 hours pass because the clocks go back. No
  // calendar day is complete, so the text falls through to "24 hours ago".
  expect(getCreatedTimeString('US/Central', inCentral(sent), inCentral(now))).toBe(text)
})

const driver = { identity: 'me', firstName: 'Dana', lastName: 'Whitlock' }
const ruth = { identity: 'ruth', firstName: 'Ruth', lastName: 'Calloway' }
const people = [driver, ruth, { identity: 'al' }, { identity: 'bo' }]

/** Describes the second of two messages. The other members have read up to the given indexes. */
function describe(message: object, previous: object, ...readIndexes: (number | null)[]) {
  // The driver's own read index of 99 is above the index of any tested message. The driver would
  // thus show up as a reader if `findReaders` didn't leave out the reader's own identity.
  const members = people.map(
    (person, position) =>
      new ChatChannelMember({
        ...person,
        lastConsumedMessageIndex: position === 0 ? 99 : readIndexes[position - 1],
      }),
  )
  const company = {
    authors: [new ChatMessageAuthor(ruth)],
    channelMembers: members,
    ownIdentity: 'me',
    timezone: 'US/Central',
  }
  return describeMessage([new ChatMessage(previous), new ChatMessage(message)], 1, company)
}

// Reading up to a message's own index counts as seeing it: 12 read up to 12 is seen, 12 read up to
// 11 isn't. Index 0 must not be taken for a missing one, while a null index means that nobody can
// have seen the message yet.
test.each([
  ['me', 12, [11], null],
  ['me', 12, [12], 'Ruth Calloway'],
  ['me', 0, [0], 'Ruth Calloway'],
  ['me', 0, [], null],
  ['me', null, [12], null],
  ['me', 1, [1, 5, 2], '3 recipients'],
  ['ruth', 1, [1, 5, 2], null],
])('a message by %s, index %s, read up to %s, was seen by %s', (author, index, read, seenBy) => {
  expect(describe({ authorIdentity: author, index }, {}, ...read).seenBy).toBe(seenBy)
})

test('up to two people who have seen a message are listed by name', () => {
  expect(getRecipientsString([])).toBeNull()
  expect(getRecipientsString([driver, ruth])).toBe('Dana Whitlock, Ruth Calloway')
})

test("a message starts a new day by the carrier's calendar, whether it has a creation or a sending time", () => {
  // In UTC these times are 05:59 and 06:00 on 5 January, so the day would only seem to change here
  // if the carrier's zone is used.
  const evening = { sentAt: inCentral('2021-01-04T23:59:00'), authorIdentity: 'ruth' }
  const morning = { createdAt: inCentral('2021-01-05T00:00:00'), authorIdentity: 'ruth' }
  expect(describe(morning, evening)).toMatchObject({ day: 'JAN 05, 2021', isContinued: true })
  expect(describe(evening, { ...evening, authorIdentity: 'me' })).toMatchObject({
    day: null,
    isContinued: false,
    author: ruth,
  })
})

test('a message written on this phone keeps its key once the service has it', () => {
  const createdAt = inCentral('2024-05-01T12:00:00')
  const attributes = { app_install_id: 'i1', message_id: 'm1' }
  const waiting = new ChatMessage({ createdAt, appInstallId: 'i1', attributes })
  const arrived = waiting.clone({ twilioSid: 's1' })
  expect(getMessageKey(arrived)).toBe(getMessageKey(waiting))
  // The message was sent twice after a lost response, or someone has copied it.
  const copies = ['s2', 's3'].map(twilioSid => arrived.clone({ createdAt: null, twilioSid }))
  // The first key is `m1`. The copies have no `createdAt`, so their shared `message_id` is ignored
  // and their keys are `s2` and `s3`.
  expect(new Set([arrived, ...copies].map(getMessageKey)).size).toBe(3)
})
