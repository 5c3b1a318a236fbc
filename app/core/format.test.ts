/*
 * Checks the text helpers with tables of inputs and expected outputs, and the key path helpers on
 * a small object. The rows concentrate on edges: missing or malformed input, limits, rounding and
 * time zones.
 */
import { expect, test } from 'vitest'
import {
  formatDate,
  formatDateForDisplayShort,
  formatDay,
  formatDuration,
  formatNumber,
  formatPosition,
  formatTime,
  formatTimeForDisplay,
  formatTzOffset,
  headingToCardinal,
  reformatDateForDisplayShort,
  reformatTimeForDisplay,
  to16bitHexString,
} from './format'
import { fuzzyMatch } from './fuzzyMatch'
import { getValueForKeyPath, setValueForKeyPath } from './keyPath'

/**
 * In US/Eastern, this is still 22:04:05 on March 9, so a wrong zone shows up in the date as well.
 * Daylight saving time starts there only hours later, hence the offset of 05 here and 04 in July.
 */
const evening = Temporal.Instant.from('2024-03-10T03:04:05Z')

test.each([
  [formatDay('2024-03-10'), '031024'],
  [formatDay('2024-3-1'), null],
  [formatDay(null), ''],
  [formatDate(evening, 'US/Eastern'), '030924'],
  [formatDate(evening, 60), '031024'],
  [formatTime(evening, -300), '220405'],
  [formatTime(evening, null), null],
  [formatTime(null, 'US/Eastern'), ''],
  [formatTzOffset(evening, 'US/Eastern'), '05'],
  [formatTzOffset(evening, 'Canada/Newfoundland'), '03'],
  [formatTzOffset(Temporal.Instant.from('2024-07-01T00:00Z'), 'US/Eastern'), '04'],
  [formatDateForDisplayShort(evening, 'US/Eastern'), '3/9/24'],
  [formatTimeForDisplay(evening, 'US/Eastern'), '22:04:05'],
  [reformatDateForDisplayShort('030924'), '3/9/24'],
  [reformatTimeForDisplay('220405'), '22:04:05'],
  [reformatTimeForDisplay('2204'), null],
  [formatNumber(-3), '0'],
  [formatNumber(120, 99.9, 1), '99.9'],
  [formatDuration(7.5), '07:30'],
  [formatDuration(0.999, 99.9, 1), '01:00'],
  [formatDuration(0.999, 99.9, 3), '01:00'],
  [formatPosition('X'), 'X'],
  [formatPosition(-87.638, true), '-87.6'],
  [to16bitHexString(255), '00FF'],
  [to16bitHexString(2 ** 16), '0000'],
  [headingToCardinal(354), 'N'],
  [headingToCardinal(11.25), 'NNE'],
])('the formatted value %s is %s', (text, expected) => {
  expect(text).toBe(expected)
})

// Letters must occur in the given order, and each one can be used only once.
test.each([
  ['frt', 'Freightliner', true],
  ['tf', 'Freightliner', false],
  ['aa', 'ab', false],
  ['ABCD', 'abc', false],
])('a fuzzy search for %s in %s returns %s', (needle, haystack, matches) => {
  expect(fuzzyMatch(needle, haystack)).toBe(matches)
  // With `true`, case counts, so capitals find nothing in small letters.
  expect(fuzzyMatch(needle.toUpperCase(), haystack.toLowerCase(), true)).toBe(false)
})

test('key paths read and change values inside objects', () => {
  const object = { a: { b: 1 } }
  expect(getValueForKeyPath(setValueForKeyPath(object, 'a.b', 2), 'a..b')).toBe(2)
  expect(getValueForKeyPath(object, 'a.c.d')).toBeUndefined()
})
