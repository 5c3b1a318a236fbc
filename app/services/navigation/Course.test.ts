/*
 * Turns lists of moves into positions for a Course and checks when it gives a heading. A drive
 * starts at latitude and longitude 0, where a degree to the east is as long as one to the north,
 * so a single factor converts both.
 */
import { expect, test } from 'vitest'
import { Course } from './Course'

const milesPerDegree = 69.1

/** Drives a truck. Each move has seconds, miles to the north and miles to the east. */
function drive(...moves: (readonly [seconds: number, north: number, east: number])[]) {
  const course = new Course()
  let fix = { latitude: 0, longitude: 0, time: 1e12 }
  course.add(fix)
  for (const [seconds, north, east] of moves) {
    const latitude = fix.latitude + north / milesPerDegree
    const longitude = fix.longitude + east / milesPerDegree
    fix = { latitude, longitude, time: fix.time + 1000 * seconds }
    course.add(fix)
  }
  return course
}

/**
 * 0.17 miles in 10 seconds is 61 mph, which is between the 45 and 120 mph of a fast move.
 */
const east = [10, 0, 0.17] as const

test('the heading of a truck is known after two fast and straight moves', () => {
  expect(drive(east).heading).toBeUndefined()
  expect(drive(east, east).heading).toBeCloseTo(90)
  // With a position every second.
  expect(drive(...Array.from({ length: 20 }, () => [1, 0, 0.017] as const)).heading).toBeCloseTo(90)
})

test.each([
  ['turns', [10, 0.17, 0]],
  ['drives slowly', [20, 0, 0.17]],
  ['stands still', [25, 0, 0]],
  ['seems to leap', [1, 0, 0.5]],
  ['had no position for two minutes', [120, 0, 2]],
] as const)('the heading is unknown after the truck %s', (_, move) => {
  expect(drive(east, east, move).heading).toBeUndefined()
})

test('a remembered position at the start of a new watch does not change the heading', () => {
  // 15 seconds back is within the 20 that a new watch may be behind, so the position is skipped.
  expect(drive(east, east, [-15, 0, -0.25]).heading).toBeCloseTo(90)
})
