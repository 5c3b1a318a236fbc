/*
 * Covers the check digit of a VIN and the leading mark that tells that the driver typed it.
 */
import { expect, test } from 'vitest'
import { VIN } from './VIN'

test('a wrong check digit in a VIN is found and fixed', () => {
  expect(new VIN('-1m8gdm9axkp042788').isValid).toBe(true)
  // The ninth character has weight 0, so the sum stays 351 despite the wrong digit, and 351 % 11 =
  // 10 gives X.
  const wrong = new VIN('-1M8GDM9A0KP042788')
  expect(wrong).toMatchObject({ isValid: false, hasBadCheckDigit: true, userSupplied: true })
  expect(wrong.fixCheckDigit().toString()).toBe('-1M8GDM9AXKP042788')
  expect(wrong.fixCheckDigit().toStringNoDash()).toBe('1M8GDM9AXKP042788')
})

test.each(['', '1M8GDM9AXKP04278', '1M8GDM9AXKPO42788'])(
  '"%s" is invalid, and not just because of its check digit',
  text => {
    expect(new VIN(text)).toMatchObject({ isValid: false, hasBadCheckDigit: false })
  },
)

test('an unknown VIN is an empty text', () => {
  expect(`${VIN.UNKNOWN}`).toBe('')
  expect(new VIN('').equals(VIN.UNKNOWN)).toBe(true)
})
