import { getMiles } from 'app/core/sphere'
import { expect, test } from 'vitest'
import { followRoad } from './followRoad'
import { Truck } from './Truck'

test('a truck on a road comes through its towns', () => {
  const { legs, start } = followRoad('I-35', 'Kansas City', 'Des Moines', 100)
  const truck = new Truck(legs, 0, start)
  const drivenMs = legs.reduce((sum, { minutes }) => sum + 60_000 * minutes, 0)
  const desMoines = { latitude: 41.6005, longitude: -93.6091 }
  expect(getMiles(truck.read(drivenMs), desMoines)).toBeLessThan(1)
})
