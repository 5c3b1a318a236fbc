import { readFileSync } from 'node:fs'
import { interpolate } from 'app/core/sphere'
import { expect, test } from 'vitest'
import { Guidance } from './Guidance'
import { RoadMap } from './roads/RoadMap'
import { planRoutes } from './roads/route'

test('a turn is told ten miles ahead and when it is near, also to a truck in a jam there', async () => {
  const map = new RoadMap(JSON.parse(readFileSync('assets/roads.json', 'utf8')))
  const choice = { tollFactor: 1, hasHazmat: false, bordersOpen: false, maxMph: 100 }
  const kansasCity = { latitude: 39.0997, longitude: -94.5786 }
  const davenport = { latitude: 41.5236, longitude: -90.5776 }
  const [route] = await planRoutes(map, [kansasCity, davenport], choice, () => false)
  const said: string[] = []
  const guidance = new Guidance(route!, text => said.push(text))
  for (const { from, to, miles } of route!.segments) {
    // The phone is a little wrong, now to this side and now to that.
    for (let mile = 0; mile < miles; mile += 0.1) {
      for (const error of [-0.2, 0.2, -0.2, 0.2])
        guidance.follow(interpolate(from, to, Math.max(0, mile + error) / miles))
    }
  }
  expect(said).toEqual([
    'Kansas City: I-35 North toward Des Moines',
    'In 10 miles, Des Moines: I-80 East toward Davenport',
    'Des Moines: I-80 East toward Davenport',
    'In 10 miles, Arrive at the destination',
    'Arrive at the destination',
  ])
})
