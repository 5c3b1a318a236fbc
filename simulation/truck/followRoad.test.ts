/*
 * Lays a drive on a planned route between two cities and checks that the truck begins near the
 * first and comes to rest near the second.
 */
import { getMiles } from 'app/core/sphere'
import { expect, test } from 'vitest'
import { followRoad } from './followRoad'
import { Truck } from './Truck'

test('a truck follows the bends of a road, and stops at its end', async () => {
  const columbia = { latitude: 38.9517, longitude: -92.3341 }
  const stLouis = { latitude: 38.6273, longitude: -90.1979 }
  const { legs, start } = await followRoad(
    [columbia, stLouis],
    [{ minutes: 5 }, { minutes: 180, speed: 105 }, { minutes: 1 }],
  )
  const truck = new Truck(legs, 0, start)
  expect(getMiles(truck.read(5 * 60_000), columbia)).toBeLessThan(1)
  // Any time in the last leg would do, since its speed is 0 and the position no longer changes.
  const end = truck.read(Number.MAX_SAFE_INTEGER)
  expect(end.speed).toBe(0)
  expect(getMiles(end, stLouis)).toBeLessThan(1)
})
