/*
 * Checks which VINs readVin accepts, corrects or rejects, and whether it reports an error for the
 * text it was given.
 */
import { expect, test } from 'vitest'
import { readVin } from './readVin'

test.each([
  ['', '', false],
  ['00000000000000000', '', false],
  ['1M8GDM9AXKP042788', '1M8GDM9AXKP042788', false],
  ['1M8GDM9A0KP042788', '1M8GDM9AXKP042788', true],
  ['1M8GDM9AXKP04278', '', true],
])('the VIN "%s" is read as "%s"', (text, vin, hadError) => {
  expect(readVin(text)).toEqual({ vin, hadError })
})
