/*
 * Checks the limits of correctRollover and the accepted and rejected lists of readTroubleCodes, as
 * tables of inputs and results.
 */
import { toInstant } from 'app/core/time/instant'
import { expect, test } from 'vitest'
import { correctRollover, readTroubleCodes } from './conversions'

const parseDate = (date: string) => toInstant(Date.parse(`${date}T12:00:00Z`))

// 2043-03-16 is exactly 7000 days ahead of 2024-01-15, so it stays. A day later, 7168 days are
// subtracted, and 2062-10-31 needs that twice. The last row is over 7000 days behind, but 2016 is
// exempt.
test.each([
  // The date of receipt, the date that the module reports, and the correct date.
  ['2024-01-15', '2043-03-16', '2043-03-16'],
  ['2024-01-15', '2043-03-17', '2023-08-01'],
  ['2024-01-15', '2062-10-31', '2023-08-01'],
  ['2024-01-15', '2004-11-15', '2004-11-15'],
  ['2024-01-15', '2004-11-14', '2024-06-30'],
  ['2037-01-15', '2016-11-14', '2016-11-14'],
])('on %s, the module date %s means %s', (now, reported, corrected) => {
  expect(correctRollover(parseDate(reported), parseDate(now))).toEqual(parseDate(corrected))
})

test.each([
  ['0,0,4,0', { mil: false, dtcType: 'J1939', dtc: [] }],
  ['0,2,4,1,1F0A', { mil: true, dtcType: 'J1939', dtc: [0x1f0a] }],
  ['0,1,9,0', { mil: true, dtcType: 'UNKNOWN', dtc: [] }],
  ['0,1,1,2,P0420', null],
  ['1,0,4,0', null],
  ['0,0,4', null],
])('the list of trouble codes "%s" is decoded, or rejected if it is invalid', (list, codes) => {
  expect(readTroubleCodes(list)).toEqual(codes)
})
