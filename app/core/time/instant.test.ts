/*
 * Checks that stored times survive parsing and formatting unchanged, and that impossible dates and
 * times throw.
 */
import { expect, test } from 'vitest'
import { formatInstant, parseInstant } from './instant'

// February 29 doesn't match the fast format, so it goes through Temporal, while the other two use
// `Date.parse`.
test.each(['2024-02-29T23:59:59.999Z', '2023-12-31T00:00:00.000Z', '2024-04-30T12:34:56.789Z'])(
  "%s doesn't change when it is parsed and formatted",
  text => {
    expect(formatInstant(parseInstant(text))).toBe(text)
  },
)

// JavaScript engines turn some of these into a later date.
test.each([
  '2024-13-01T00:00:00.000Z',
  '2024-00-01T00:00:00.000Z',
  '2024-01-32T00:00:00.000Z',
  '2023-02-29T00:00:00.000Z',
  '2024-04-31T00:00:00.000Z',
  '2024-01-01T24:00:00.000Z',
  '2024-01-01T00:60:00.000Z',
  '2024-01-01T00:00:61.000Z',
])('%s is rejected as a time', text => {
  expect(() => parseInstant(text)).toThrow(RangeError)
})
