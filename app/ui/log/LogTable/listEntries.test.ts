import type { DutyStatusEvent } from 'app/models/log/dailyLogUtils'
import { expect, test } from 'vitest'
import { listEntries } from './listEntries'

const at = (hour: number) => Temporal.Instant.from('2024-05-14T00:00Z').add({ hours: hour })
const day = { logStartTime: at(0), logEndTime: at(24) }

/** Creates a log entry, which is on duty unless `more` says otherwise. */
const entry = (sequenceNo: number, hour: number, more: Partial<DutyStatusEvent> = {}) =>
  ({ sequenceNo, time: at(hour), dutyStatus: 'onDuty', ...more }) as DutyStatusEvent

test.each([
  [
    'newest first, of one time the larger number',
    [entry(1, 3), entry(2, 5), entry(3, 5)],
    [3, 2, 1],
  ],
  ['one from before the day', [entry(1, -9), entry(2, -2), entry(3, 1), entry(4, -5)], [3, 2]],
  [
    'no unknown status, none that begins at the end',
    [entry(1, 2), entry(2, 3, { dutyStatus: '' }), entry(3, 24)],
    [1],
  ],
  ['without unidentified driving', [entry(1, 2), entry(2, 3, { isUnidentified: true })], [1]],
])('%s', (_, entries, expected) => {
  expect(listEntries(entries, day, 'driver').map(({ sequenceNo }) => sequenceNo)).toEqual(expected)
})
