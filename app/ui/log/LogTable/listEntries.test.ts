/*
 * Runs listEntries on small sets of entries for one 24-hour day, as the driver's table would. Only
 * the sequence numbers of the result are compared, which covers both the selection and the order.
 */
import type { DutyStatusEvent } from 'app/models/log/dailyLogUtils'
import { expect, test } from 'vitest'
import { listEntries } from './listEntries'

/**
 * Hours count from the start of the day, so at(-2) is 22:00 on the day before and at(24) is the
 * end of the day.
 */
const at = (hour: number) => Temporal.Instant.from('2024-05-14T00:00Z').add({ hours: hour })
const day = { logStartTime: at(0), logEndTime: at(24) }

/** Creates a log entry, which is on duty unless `more` says otherwise. */
const entry = (sequenceNo: number, hour: number, more: Partial<DutyStatusEvent> = {}) =>
  ({ sequenceNo, time: at(hour), dutyStatus: 'onDuty', ...more }) as DutyStatusEvent

// In the second case the numbers don't follow the times: entry 4 is older than entry 2, so sorting
// by number would fail.
test.each([
  [
    'entries are listed newest first, and by descending number if the times are equal',
    [entry(1, 3), entry(2, 5), entry(3, 5)],
    [3, 2, 1],
  ],
  [
    'only the latest entry from before the day is listed',
    [entry(1, -9), entry(2, -2), entry(3, 1), entry(4, -5)],
    [3, 2],
  ],
  [
    'an unknown status and an entry at the end of the day are left out',
    [entry(1, 2), entry(2, 3, { dutyStatus: '' }), entry(3, 24)],
    [1],
  ],
  ['unidentified driving is left out', [entry(1, 2), entry(2, 3, { isUnidentified: true })], [1]],
])('%s', (_, entries, expected) => {
  expect(listEntries(entries, day, 'driver').map(({ sequenceNo }) => sequenceNo)).toEqual(expected)
})
