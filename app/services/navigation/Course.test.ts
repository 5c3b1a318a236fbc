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

const east = [10, 0, 0.17] as const

test('the course of a truck is known once it has moved on fast and straight twice', () => {
  expect(drive(east).heading).toBeUndefined()
  expect(drive(east, east).heading).toBeCloseTo(90)
  // With a position every second.
  expect(drive(...Array.from({ length: 20 }, () => [1, 0, 0.017] as const)).heading).toBeCloseTo(90)
})

test.each([
  ['turns', [10, 0.17, 0]],
  ['drives slowly', [20, 0, 0.17]],
  ['stands', [25, 0, 0]],
  ['seems to leap', [1, 0, 0.5]],
  ['was long not seen', [120, 0, 2]],
] as const)('it is unknown when the truck %s', (_, move) => {
  expect(drive(east, east, move).heading).toBeUndefined()
})

test('a remembered position, with which a new watch begins, changes nothing', () => {
  expect(drive(east, east, [-15, 0, -0.25]).heading).toBeCloseTo(90)
})
