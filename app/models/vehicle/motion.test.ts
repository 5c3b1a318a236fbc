/*
 * Feeds timed speed readings through `calculateMotionStatus` one by one. Each result becomes the
 * input of the next call, so the start of a halt carries over between readings. Only the final
 * moving flag is compared.
 */
import { expect, test } from 'vitest'
import { calculateMotionStatus } from './motion'
import { RawData } from './RawData'

type Reading = [second: number, speed: number | null]

const noon = Temporal.Instant.from('2024-01-15T18:00:00Z')

function isMovingAfter(readings: Reading[], wasMoving: boolean | null) {
  let status: ReturnType<typeof calculateMotionStatus> = [wasMoving === true, null]
  for (const [second, speed] of readings) {
    // Temporal rejects fractional durations, so 2.9 seconds becomes 2900 ms, the longest halt that
    // still counts as moving.
    const time = noon.add({ milliseconds: 1000 * second })
    status = calculateMotionStatus(new RawData({ speed, time }), ...status)
  }
  return status[0]
}

// Speed 8 isn't above the limit yet. When inching forward, speed 1 at 2.5 s clears the halt, so
// the last one lasts only from 3 to 5 s.
test.each<[string, boolean, Reading[], boolean]>([
  [
    'starts to roll slowly is not moving yet',
    false,
    [
      [0, 5],
      [1, 8],
    ],
    false,
  ],
  [
    'drives off is moving',
    false,
    [
      [0, 5],
      [1, 9],
    ],
    true,
  ],
  [
    'crawls is still moving',
    true,
    [
      [0, 5],
      [60, 1],
    ],
    true,
  ],
  [
    'stops for a moment is still moving',
    true,
    [
      [0, 0],
      [2.9, 0],
    ],
    true,
  ],
  [
    'stands still for 3 seconds has stopped',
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
    'inches forward between short stops is still moving',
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
