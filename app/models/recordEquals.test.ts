import { expect, test } from 'vitest'
import { recordEquals } from './recordEquals'

const at = (time: string) => Temporal.Instant.from(`2024-03-05T${time}Z`)

test.each([
  ['a time and what is stored of it', recordEquals(at('12:00:00.2923'), at('12:00:00.292')), true],
  ['times a millisecond apart', recordEquals(at('12:00:00.292'), at('12:00:00.293')), false],
  ['two absent values', recordEquals(null, undefined), true],
  ['miles less than 0.1 apart', recordEquals.mileage(10.09, 10), true],
  ['miles 0.1 apart', recordEquals.mileage(10.1, 10), false],
  ['miles and an absent value', recordEquals.mileage(0, null), false],
])('%s', (_, isSame, expected) => {
  expect(isSame).toBe(expected)
})
