import { expect, test } from 'vitest'
import { calculateMotionStatus } from './motion'
import { RawData } from './RawData'

type Reading = [second: number, speed: number | null]

const noon = Temporal.Instant.from('2024-01-15T18:00:00Z')

function isMovingAfter(readings: Reading[], wasMoving: boolean | null) {
  let status: ReturnType<typeof calculateMotionStatus> = [wasMoving === true, null]
  for (const [second, speed] of readings) {
    const time = noon.add({ milliseconds: 1000 * second })
    status = calculateMotionStatus(new RawData({ speed, time }), ...status)
  }
  return status[0]
}

test.each<[string, boolean, Reading[], boolean]>([
  [
    'rolls off slowly',
    false,
    [
      [0, 5],
      [1, 8],
    ],
    false,
  ],
  [
    'drives off',
    false,
    [
      [0, 5],
      [1, 9],
    ],
    true,
  ],
  [
    'crawls',
    true,
    [
      [0, 5],
      [60, 1],
    ],
    true,
  ],
  [
    'halts for a moment',
    true,
    [
      [0, 0],
      [2.9, 0],
    ],
    true,
  ],
  [
    'stops',
    true,
    [
      [0, 0],
      [1, 0],
      [2, null],
      [3, 0],
    ],
    false,
  ],
  [
    'inches forward meanwhile',
    true,
    [
      [0, 0],
      [2, 0],
      [2.5, 1],
      [3, 0],
      [5, 0],
    ],
    true,
  ],
])('a truck that %s', (_, wasMoving, readings, isMoving) => {
  expect(isMovingAfter(readings, wasMoving)).toBe(isMoving)
})
