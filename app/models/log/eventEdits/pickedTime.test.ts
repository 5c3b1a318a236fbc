/*
 * Checks how a picked time of day is resolved to instants within a log, on plain days and across
 * both clock changes in New York. Logs are described by local start and end times, while the
 * expected instants are in UTC, so a wrong offset can't go unnoticed.
 */
import { instantAt } from 'app/core/time/days'
import { expect, test } from 'vitest'
import { checkTimeValidity, isDaylightTime } from '.'

const timezone = 'America/New_York'

const makePeriod = (start: string, end: string) => {
  const [date, startTime] = start.split(' ')
  const [endDate, endTime] = end.split(' ')
  // Only isDaylightTime reads startTime. checkTimeValidity works with the two instants.
  return {
    date,
    timezone,
    startTime: `${startTime}:00`,
    logStartTime: instantAt(date, startTime, timezone),
    logEndTime: instantAt(endDate, endTime, timezone),
  }
}

// In the row that ends at 02:30 on March 10, the clocks skip that time. Both the log's end and the
// picked time become 07:30Z, so the candidate is shifted and at the end, and one second is taken
// off: 07:29:59Z.
test.each([
  ['2024-03-10 00:00', '2024-03-11 00:00', '2:30 am', 'nonExistentTimeDST', '2024-03-10T07:30:00Z'],
  [
    '2024-11-03 00:00',
    '2024-11-04 00:00',
    '1:30 am',
    'ambiguousTimeDST',
    '2024-11-03T05:30:00Z 2024-11-03T06:30:00Z',
  ],
  ['2024-03-09 02:00', '2024-03-10 02:00', '2:00 am', 'none', '2024-03-09T07:00:00Z'],
  ['2024-05-01 00:00', '2024-05-02 00:00', '12:00 am', 'none', '2024-05-01T04:00:00Z'],
  ['2024-05-01 06:00', '2024-05-02 05:00', '5:00 am', 'timeOnDailyLogEnd', '2024-05-02T08:59:59Z'],
  ['2024-05-01 06:00', '2024-05-02 05:00', '5:30 am', 'nonExistentTimeShortDailyLog', ''],
  [
    '2024-05-01 06:00',
    '2024-05-02 07:00',
    '6:30 am',
    'ambiguousTimeLongDailyLog',
    '2024-05-01T10:30:00Z 2024-05-02T10:30:00Z',
  ],
  [
    '2024-03-09 03:30',
    '2024-03-10 02:30',
    '2:30 am',
    'nonExistentTimeDSTOnDailyLogEnd',
    '2024-03-10T07:29:59Z',
  ],
  [
    '2024-11-02 01:00',
    '2024-11-03 03:00',
    '1:15 am',
    'ambiguousTimeBoth',
    '2024-11-02T05:15:00Z 2024-11-03T05:15:00Z 2024-11-03T06:15:00Z',
  ],
])(
  'in a log from %s to %s, picking %s leads to the correction "%s"',
  (start, end, picked, type, times) => {
    const { candidates, ...correction } = checkTimeValidity(picked, makePeriod(start, end))
    expect(correction).toEqual({ type })
    // Without candidates, the joined text is empty, as for 5:30 am in the log from 06:00 to 05:00.
    expect(candidates.map(time => `${time.toInstant()}`).join(' ')).toBe(times)
  },
)

test('daylight time is recognized on the day when the clocks are set back', () => {
  const log = makePeriod('2024-11-03 00:00', '2024-11-04 00:00')
  // Both instants read 1:30 am locally. Only the first still has the offset of that day's
  // midnight.
  const times = ['2024-11-03T05:30Z', '2024-11-03T06:30Z'].map(Temporal.Instant.from)
  expect(times.map(time => isDaylightTime(time, log))).toEqual([true, false])
  // Noon UTC on this day is in daylight time too, but the log has 24 hours, so the result is
  // false.
  const usual = makePeriod('2024-11-02 00:00', '2024-11-03 00:00')
  expect(isDaylightTime(Temporal.Instant.from('2024-11-02T12:00Z'), usual)).toBe(false)
})
