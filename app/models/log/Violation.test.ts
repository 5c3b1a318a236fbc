/*
 * Checks which differences between two violations `matches` tolerates, using an open violation and
 * a closed copy of it.
 */
import { expect, test } from 'vitest'
import { Violation } from './Violation'

const startTime = Temporal.Instant.from('2024-03-08T12:00Z')
const open = new Violation({ instanceId: '1', type: 'HOS_VIOLATION', startTime, isCleared: false })
const closed = open.clone({
  instanceId: '2',
  isCleared: true,
  endTime: startTime.add({ hours: 1 }),
})

test('an open violation matches one that has ended, but not the other way around', () => {
  expect(open.matches(closed)).toBe(true)
  expect(closed.matches(open)).toBe(false)
  // Differs only in its instance ID, which isn't compared.
  expect(closed.matches(closed.clone({ instanceId: '3' }))).toBe(true)
  expect(open.matches(open.clone({ eldEventSeqNo: 3 }))).toBe(false)
})
