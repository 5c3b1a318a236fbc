/*
 * Checks that patterns write times and read them back, with zone names, incomplete texts and clock
 * changes. Results are compared as formatted text, and a text that can't be read gives null.
 */
import { expect, test } from 'vitest'
import { formatPattern, parsePattern } from './pattern'

const utcPattern = 'YYYY-MM-DD HH:mm:ssZ'

test.each([
  ['dddd, MMMM D, YYYY', 'Friday, March 5, 2021'],
  ['h:mm A MMM D, YYYY', '12:07 AM Mar 5, 2021'],
  ['h:mma M/D/YY', '12:07am 3/5/21'],
  ['h:mm:00 A', '12:07:00 AM'],
  ['YYYY-MM-DDTHH:mm:ssZ', '2021-03-05T00:07:09-05:00'],
  ['M/D/YY hh:mm z', '3/5/21 12:07 EST'],
])('the pattern %s writes %s and reads it back', (pattern, text) => {
  const time = Temporal.ZonedDateTime.from('2021-03-05T00:07:09[US/Eastern]')
  expect(formatPattern(time, pattern)).toBe(text)
  const read = parsePattern(text, pattern, 'US/Eastern')
  // Compares texts instead of instants, because some patterns leave out the seconds, so the 9
  // seconds are lost.
  expect(read && formatPattern(read, pattern)).toBe(text)
})

test.each([
  ['US/Alaska', 'AKST'],
  ['US/Samoa', 'SST'],
  ['Canada/Newfoundland', 'NST'],
  ['Mexico/BajaSur', 'MST'],
])('the time zone %s is abbreviated as %s', (timezone, name) => {
  // A day in January, so these northern zones show their standard names, such as AKST.
  const time = Temporal.PlainDate.from('2024-01-15').toZonedDateTime(timezone)
  expect(formatPattern(time, 'z')).toBe(name)
})

// An offset in the text wins over the zone: 12:00 at -05:00 becomes 11:00 at -06:00. Missing parts
// become zero, and February 31 becomes the 28th.
test.each([
  ['2021-03-05 12:00:00-05:00', utcPattern, '2021-03-05 11:00:00-06:00'],
  ['2021-03-05', utcPattern, '2021-03-05 00:00:00-06:00'],
  ['2021-02-31 9:5', utcPattern, '2021-02-28 09:05:00-06:00'],
  ['12:30 pm, Mar 5 2021', 'h:mm a, MMM D YYYY', '2021-03-05 12:30:00-06:00'],
  // The clocks change from 2:00 to 3:00, so 2:30 doesn't exist. In November, 1:30 occurs twice.
  ['2021-03-14 02:30', utcPattern, '2021-03-14 03:30:00-05:00'],
  ['2021-11-07 01:30', utcPattern, '2021-11-07 01:30:00-05:00'],
  ['soon', utcPattern, null],
])('"%s" is read correctly as a time in US/Central', (text, pattern, expected) => {
  const time = parsePattern(text, pattern, 'US/Central')
  expect(time && formatPattern(time, utcPattern)).toBe(expected)
})
