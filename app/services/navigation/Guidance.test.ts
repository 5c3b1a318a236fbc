import { interpolate } from 'app/core/sphere'
import { expect, test } from 'vitest'
import { Guidance } from './Guidance'
import { readRoadChoice } from './readRoadChoice'
import { openRoads } from './roads/openRoads'
import { planRoutes } from './roads/route'
import { SignTowns } from './roads/SignTowns'

test('a turn is told ten miles ahead and when it is near, also to a truck in a jam there', async () => {
  const boston = { latitude: 42.3584, longitude: -71.0598 }
  const hartford = { latitude: 41.7637, longitude: -72.6851 }
  const stops = [boston, hartford]
  const [route] = await planRoutes(await openRoads(), stops, readRoadChoice({}), new SignTowns([]))
  const said: string[] = []
  const guidance = new Guidance(route!, text => said.push(text))
  for (const { points, miles } of route!.segments) {
    const pieces = points.length - 1
    // The phone is a little wrong, now to this side and now to that.
    for (let mile = 0; mile < miles; mile += 0.1) {
      for (const error of [-0.2, 0.2, -0.2, 0.2]) {
        const place = Math.min(0.999, Math.max(0, (mile + error) / miles)) * pieces
        const index = Math.floor(place)
        guidance.follow(interpolate(points[index]!, points[index + 1]!, place % 1))
      }
    }
  }
  expect(said).toEqual([
    'Take I-90 West',
    'In 10 miles, Exit 78 to I-84 West',
    'Exit 78 to I-84 West',
    'In 10 miles, Exit 48 for the destination',
    'Exit 48 for the destination',
    'Arrive at the destination',
  ])
})
