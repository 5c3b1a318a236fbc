/*
 * Runs judgeDownload over a table of situations. Each row replaces some fields of a common base
 * and gives two expected meanings, one for a running session and one for a login. The helpers
 * build a log from an event number and a minute, since these two tell an own log from another
 * phone's.
 */
import { DailyLog } from 'app/models/ModelRegistry'
import { expect, test } from 'vitest'
import { type DownloadEvidence, judgeDownload } from './judgeDownload'
import type { ReceivedDay } from './receivedDays'

const at = (minute: number) => Temporal.Instant.from('2024-03-05T12:00Z').add({ minutes: minute })

/** A log whose last event is the given one, which was made in that minute. */
function day(sourceSequenceNo: number, minute: number, date = '2024-03-05'): ReceivedDay {
  // 720 minutes around noon make the whole day of 5 March in UTC. A log with another date keeps
  // these times, which is fine because the judgement doesn't read them.
  const [startTime, endTime] = [at(-720), at(720)]
  const updatedAt = at(minute)
  const log = new DailyLog({ date, startTime, endTime, sourceSequenceNo, updatedAt })
  return { date, log, isWhole: true }
}
const unreadable: ReceivedDay = { date: '2024-03-05', log: null, isWhole: false }

/** The back-end has had everything up to 10. Here two events were recorded since, in these minutes. */
const base: DownloadEvidence = {
  days: [],
  incompleteDates: [],
  sentNo: 10,
  unsent: [
    { sequenceNo: 11, createdAt: at(1) },
    { sequenceNo: 12, createdAt: at(2) },
  ],
  lastNo: 12,
  isLogin: false,
}

// With the base, number 12 from minute 2 matches the unsent event and is "ours", while 12 from
// minute 3 must come from another phone. In the rows with a gap, the first unsent number above 10
// is 1000, so 11 was not given here. The 8 doesn't change that, as it is not above 10.
test.each<[string, Partial<DownloadEvidence>, meaning: string, atLogin: string]>([
  ['nothing new', { days: [day(10, 9)] }, 'ours', 'ours'],
  ['the answer to an upload got lost', { days: [day(12, 2)] }, 'ours', 'ours'],
  ['the same number, made elsewhere', { days: [day(12, 3)] }, 'elsewhere', 'lay on top'],
  ['a number not given here yet', { days: [day(13, 3)] }, 'elsewhere', 'lay on top'],
  [
    'one log of this phone, one of another',
    { days: [day(11, 1), day(12, 3, '2024-03-06')] },
    'elsewhere',
    'lay on top',
  ],
  ['a log that nobody can read', { days: [unreadable] }, 'ours', 'lay on top'],
  [
    'a number within a gap before those given here',
    { days: [day(11, 1)], unsent: [{ sequenceNo: 1000, createdAt: at(1) }], lastNo: 1000 },
    'elsewhere',
    'lay on top',
  ],
  [
    'the same after an event whose number the back-end had passed',
    {
      days: [day(11, 1)],
      unsent: [8, 1000].map(sequenceNo => ({ sequenceNo, createdAt: at(1) })),
      lastNo: 1000,
    },
    'elsewhere',
    'lay on top',
  ],
  [
    'the same on a day that is incomplete here',
    {
      days: [day(11, 1)],
      unsent: [{ sequenceNo: 1000, createdAt: at(1) }],
      lastNo: 1000,
      incompleteDates: ['2024-03-05'],
    },
    'ours',
    'lay on top',
  ],
  [
    'a number that was left free here, or whose event can no longer be read',
    { days: [day(12, 2)], unsent: base.unsent.slice(0, 1) },
    'ours',
    'lay on top',
  ],
  [
    'damage has taken what was known of the back-end',
    { days: [day(7, 0)], sentNo: null },
    'ours',
    'lay on top',
  ],
  [
    'a new phone',
    { days: [day(7, 0)], sentNo: null, unsent: [], lastNo: 0 },
    'elsewhere',
    'lay on top',
  ],
])('%s', (_, evidence, meaning, atLogin) => {
  expect(judgeDownload({ ...base, ...evidence })).toBe(meaning)
  // The login flag comes last, so that it overrides the base in each row.
  expect(judgeDownload({ ...base, ...evidence, isLogin: true })).toBe(atLogin)
})
