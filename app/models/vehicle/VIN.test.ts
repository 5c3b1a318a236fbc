import { expect, test } from 'vitest'
import { VIN } from './VIN'

test('a check digit is tested and mended', () => {
  expect(new VIN('-1m8gdm9axkp042788').isValid).toBe(true)
  const wrong = new VIN('-1M8GDM9A0KP042788')
  expect(wrong).toMatchObject({ isValid: false, hasBadCheckDigit: true, userSupplied: true })
  expect(wrong.fixCheckDigit().toString()).toBe('-1M8GDM9AXKP042788')
  expect(wrong.fixCheckDigit().toStringNoDash()).toBe('1M8GDM9AXKP042788')
})

test.each(['', '1M8GDM9AXKP04278', '1M8GDM9AXKPO42788'])('"%s" is beyond mending', text => {
  expect(new VIN(text)).toMatchObject({ isValid: false, hasBadCheckDigit: false })
})

test('no VIN reads as the empty text', () => {
  expect(`${VIN.UNKNOWN}`).toBe('')
  expect(new VIN('').equals(VIN.UNKNOWN)).toBe(true)
})
