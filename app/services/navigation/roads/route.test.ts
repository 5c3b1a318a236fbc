import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { RoadChoice } from './findWays'
import { RoadMap } from './RoadMap'
import { planRoutes, type Route } from './route'

const map = new RoadMap(JSON.parse(readFileSync('assets/roads.json', 'utf8')))
const anyRoad: RoadChoice = {
  tollFactor: 1,
  hasHazmat: false,
  bordersOpen: false,
  maxMph: Number.POSITIVE_INFINITY,
}

function findStop(town: string) {
  const [name, state] = town.split(', ')
  const { latitude, longitude } = map.places.find(
    place => place.name === name && place.state === state,
  )!
  return { latitude, longitude, city: name, state }
}

const plan = (from: string, to: string, choice: Partial<RoadChoice> = {}) =>
  planRoutes(map, [from, to].map(findStop), { ...anyRoad, ...choice }, name => name === 'Davenport')

function describe({ segments, miles, hours }: Route) {
  const roads = segments.map(({ road }) => road).filter((road, i, all) => road !== all[i - 1])
  const minutes = Math.floor(hours * 60 + 1e-6)
  const time = `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`
  return `${roads.join(', ')}; ${Math.round(miles)} miles, ${time}`
}

test.each<[string, string, Partial<RoadChoice>, ...string[]]>([
  ['Chicago, IL', 'Denver, CO', {}, 'I-88, I-80, I-76; 1008 miles, 16:48'],
  [
    'Seattle, WA',
    'Miami, FL',
    {},
    "I-90, I-29, I-70, I-64, I-57, I-24, I-75, Florida's Turnpike; 3311 miles, 55:10",
  ],
  ['Laredo, TX', 'Detroit, MI', {}, 'I-35, I-30, I-40, I-65, I-71, I-75; 1636 miles, 27:15'],
  ['Laredo, TX', 'Houston, TX', {}, 'I-35, I-10; 354 miles, 5:54', 'US-59, I-69; 324 miles, 6:03'],
  ['Chicago, IL', 'Cleveland, OH', {}, 'I-90; 350 miles, 5:49'],
  ['Chicago, IL', 'Cleveland, OH', { tollFactor: 3 }, 'I-94, I-65, US-30, I-71; 391 miles, 7:27'],
  ['Denver, CO', 'Grand Junction, CO', {}, 'I-70; 241 miles, 4:00'],
  ['Denver, CO', 'Grand Junction, CO', { hasHazmat: true }, 'I-70, US-6, I-70; 241 miles, 4:08'],
  ['Detroit, MI', 'Buffalo, NY', {}, 'I-75, I-90; 353 miles, 5:53'],
  // The roads part before Knoxville.
  ['Athens, TN', 'Harriman, TN', {}, 'I-75, I-40; 64 miles, 1:04'],
  [
    'Detroit, MI',
    'Buffalo, NY',
    { bordersOpen: true },
    'Ambassador Bridge, ON-401, ON-403, QEW; 262 miles, 4:22',
  ],
])('from %s to %s with %o', async (from, to, choice, ...expected) => {
  const routes = await plan(from, to, choice)
  expect(routes.slice(0, expected.length).map(describe)).toEqual(expected)
})

test('what is avoided stays open where nothing else leads there', async () => {
  const [toAtlanticCity] = await plan('Philadelphia, PA', 'Atlantic City, NJ', { tollFactor: 3 })
  const [toToronto] = await plan('Buffalo, NY', 'Toronto, ON')
  expect([toAtlanticCity!.miles, toToronto!.miles].every(miles => miles < 150)).toBe(true)
})

test('turns read like the signs above the road', async () => {
  const [route] = await plan('Kansas City, MO', 'Chicago, IL')
  expect(route!.turns.map(({ instruction }) => instruction)).toEqual([
    'Kansas City: I-35 North toward Des Moines',
    'Des Moines: I-80 East toward Davenport',
    'Moline: I-88 East toward Chicago',
    'Arrive at Chicago, IL',
  ])
})

test('a truck begins anywhere, but not far from all roads', async () => {
  const town = findStop('Denver, CO')
  // Between Limon and Burlington, some miles beside the road.
  const [route] = await planRoutes(
    map,
    [{ latitude: 39.35, longitude: -103 }, town],
    anyRoad,
    () => false,
  )
  expect(route!.segments[0]!.road).toBe('')
  expect(route!.miles).toBeGreaterThan(100)
  expect(route!.miles).toBeLessThan(140)

  const honolulu = { latitude: 21.3, longitude: -157.86 }
  await expect(planRoutes(map, [town, honolulu], anyRoad, () => false)).rejects.toThrow('no road')
})

test('where two roads share their way, a truck takes the right one at once', async () => {
  // South of Yakima, on both US-97 and I-82.
  const start = { latitude: 46.528, longitude: -120.441 }
  const stops = [start, findStop('Kennewick, WA')]
  const [route] = await planRoutes(map, stops, anyRoad, () => false)
  expect(route!.turns[0]!.instruction).toBe('I-82 East toward Kennewick')
})

test('to where the truck is already there is one way', async () => {
  const routes = await plan('Kansas City, MO', 'Kansas City, MO')
  expect(routes.map(({ turns }) => turns.length)).toEqual([1])
})
