/*
 * Plans routes on the road network and drives them by passing positions to a Guidance, whose
 * announcements are collected in a list. Positions have to be passed in driving order, because
 * progress, announcements and stops build on the earlier ones. The time stays at 0 unless a test
 * is about parking, which begins after five minutes without a move. The expected texts and
 * distances depend on the road data.
 */
import { getMiles, interpolate, type Point } from 'app/core/sphere'
import { expect, test } from 'vitest'
import { Guidance } from './Guidance'
import { readRoadChoice } from './readRoadChoice'
import { openRoads } from './roads/openRoads'
import { planRoutes } from './roads/route'
import { SignTowns } from './roads/SignTowns'

const boston = { latitude: 42.3584, longitude: -71.0598 }
const hartford = { latitude: 41.7637, longitude: -72.6851 }

async function plan(...stops: (typeof boston)[]) {
  const network = await openRoads()
  const [route] = await planRoutes(network, stops, readRoadChoice({}), new SignTowns([]))
  const said: string[] = []
  const guidance = new Guidance(route!, network, text => said.push(text))
  const positions = route!.segments.flatMap(({ points, miles }) =>
    points.slice(1).flatMap((to, index) => {
      // Spreads about 20 positions per mile evenly over the pairs of points, whatever the length
      // of a pair. A segment of 3 miles with 4 points gets 15 for each of its 3 pairs. A pair
      // leaves out its end, which is the start of the next one, so the last point of the route is
      // missing.
      const count = Math.ceil((20 * miles) / points.length)
      return Array.from({ length: count }, (_, step) =>
        interpolate(points[index], to, step / count),
      )
    }),
  )
  return { guidance, route: route!, said, positions }
}

test('a turn is announced early and again when it is near, and the arrival only once', async () => {
  const { guidance, positions, said } = await plan(boston, hartford)
  // Before the first position and after the last one there is no neighbor, so the truck stays
  // where it is.
  for (const [index, position] of positions.entries()) {
    // In a traffic jam, the truck seems to move back and forth.
    for (const step of [0, -1, 1, 0]) guidance.follow(positions[index + step] ?? position, 0)
  }
  // After the arrival, follow returns at once, so going back to the start adds no text.
  guidance.follow(boston, 0)
  // An exit is due at 10, 1 and 0.5 miles before the place where the driver starts to turn. The
  // last call has no distance because 0.5 is below the 0.75 miles that count as near.
  expect(said).toEqual([
    'In 1 mile, Take I-90 West',
    'Take I-90 West',
    'In 10 miles, Exit 78 to I-84 West',
    'In 1 mile, Exit 78 to I-84 West',
    'Exit 78 to I-84 West',
    'In 10 miles, Exit 48 for the destination',
    'In 1 mile, Exit 48 for the destination',
    'Exit 48 for the destination',
    'Arrive at the destination',
  ])
})

test('an exit is announced before its ramp, and has no distance between the ramp and the crossing', async () => {
  const { guidance, positions, route, said } = await plan(boston, hartford)
  const exit = route.turns.find(({ instruction }) => instruction === 'Exit 78 to I-84 West')!
  const places = positions.map(position => {
    guidance.follow(position, 0)
    // The remaining miles are the route's length minus the truck's place, so this is the distance
    // to the crossing. It is negative once the truck has passed it.
    const miles = exit.miles - route.miles + guidance.remaining.miles
    return { miles, call: said.at(-1), distance: guidance.maneuver.distanceToNextTurn }
  })
  const find = (limit: number) => places.find(({ miles }) => miles < limit)
  // Some ramps leave the freeway half a mile before the crossing.
  expect(find(0.75)).toMatchObject({ call: exit.instruction })
  // The distance shown ends where the ramp may begin, not at the crossing. Half a mile before the
  // crossing there are still some feet left. At a quarter of a mile there are none, but the exit
  // remains the next turn until it is 0.1 miles behind.
  expect(find(0.5)).toMatchObject({ distance: expect.stringMatching(/^\d+ ft$/) })
  expect(find(0.25)).toMatchObject({ distance: '' })
})

test.each([
  [
    'another turn',
    { latitude: 42.74, longitude: -77.88 },
    { latitude: 42.8307, longitude: -77.8971 },
    'Turn left on NY-36 North, then Turn right on NY-36 North',
  ],
  [
    'an exit',
    { latitude: 42.9482, longitude: -71.4719 },
    { latitude: 42.9948, longitude: -71.4633 },
    'Exit 4 to NH-3A South, then Turn left on NH-3A South',
  ],
])('a turn right after %s is only announced together with it', async (_, from, to, expected) => {
  const { guidance, positions, said } = await plan(from, to)
  for (const position of positions) guidance.follow(position, 0)
  const [, second] = expected.split(', then ')
  // The last call of the first turn also counts as all calls of the second one. A separate
  // announcement of the second turn would show up here as another text.
  expect(said.filter(text => text.includes(second!))).toEqual([expected])
})

test('a driver who was parked for five minutes hears the next turns again', async () => {
  const bridgeport = { latitude: 41.1792, longitude: -73.1894 }
  const { guidance, positions, said } = await plan(bridgeport, {
    latitude: 41.0534,
    longitude: -73.5387,
  })
  // If this position already causes the announcement, begin adds nothing, so the turns are heard
  // once before the break.
  guidance.follow(bridgeport, 0)
  guidance.begin()
  // 300,000 ms is just long enough to count as parked, so the first move makes guidance forget the
  // turns ahead. The other positions have the same time and cause no further repetition.
  for (const position of positions.slice(0, 5)) guidance.follow(position, 300_000)
  expect(said).toEqual(Array(2).fill('Take CT-8 South, then Exit 1A to I-95 South'))
})

/** Returns after how many minutes a truck that is standing still has arrived, if it does. */
const stand = (guidance: Guidance, position: Point) =>
  [0, 1, 2, 3, 4, 5].find(minute => {
    // Only the sixth call, at 300,000 ms, reaches the limit for a parked truck. A result of 5
    // therefore means that the truck arrived by being parked, and 0 would mean that its place was
    // enough.
    guidance.follow(position, minute * 60_000)
    return guidance.hasArrived
  })

test('a truck beyond the last road has arrived after five minutes, but not one in a traffic jam', async () => {
  const barstow = { latitude: 34.8958, longitude: -117.0173 }
  const fortIrwin = { latitude: 35.2628, longitude: -116.6848 }
  const { guidance, positions, route, said } = await plan(barstow, fortIrwin)
  // The last segment leads from the last road to the stop, so its first point is where the truck
  // leaves the road.
  const [exit] = route.segments.at(-1)!.points
  const end = positions.findIndex(({ latitude }) => latitude === exit!.latitude)
  for (const position of positions.slice(0, end - 20)) guidance.follow(position, 0)
  // The truck is still drawn on a road of its route here, which rules out an arrival however long
  // it stands.
  expect(stand(guidance, positions[end - 20])).toBe(undefined)
  for (const position of positions.slice(end - 20, end + 60)) guidance.follow(position, 0)
  // Being more than 0.2 miles past the exit is enough for a parked truck. Within 0.3 miles of the
  // stop, it would have arrived at minute 0.
  expect(stand(guidance, positions[end + 60])).toBe(5)
  expect(said.at(-1)).toBe('Arrive at the destination')
})

test('a truck in a traffic jam on a freeway beside its stop has not arrived', async () => {
  const besideFreeway = { latitude: 42.314, longitude: -71.378 }
  const { guidance, positions } = await plan(boston, besideFreeway)
  // Within 0.2 miles, the stop is near enough for an arrival, so only the truck's place on the
  // freeway prevents it.
  const jam = positions.findIndex(position => getMiles(position, besideFreeway) < 0.2)
  for (const position of positions.slice(0, jam)) guidance.follow(position, 0)
  expect(stand(guidance, positions[jam])).toBe(undefined)
})

test('a truck that is parked at its stop has arrived without taking its route, but not while it is at the previous stop', async () => {
  // A fifth of a mile apart. The route leads to a road more than a mile away, and back.
  const [gate, dock, nextStop] = [-100.35, -100.349, -100.346].map(longitude => ({
    latitude: 41.9,
    longitude,
  }))
  const { guidance } = await plan(gate!, nextStop!)
  // All three places are within 0.3 miles of the next stop. The dock is 0.05 miles from the gate
  // but 0.15 from the next stop, so a truck there still counts as parked at the previous one.
  expect([gate, dock, nextStop].map(place => stand(guidance, place!))).toEqual([
    undefined,
    undefined,
    5,
  ])
})
