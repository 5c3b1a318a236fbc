import { readFileSync } from 'node:fs'
import { GeoDatabase } from 'app/services/GeoDatabase'
import { beforeAll, expect, test } from 'vitest'
import { openRoads } from './openRoads'
import type { RoadChoice } from './RoadChoice'
import { exitMiles, type RoadFlag, type RoadNetwork } from './RoadNetwork'
import { planRoutes, type Route } from './route'
import { knownTowns, SignTowns } from './SignTowns'

const anyRoad: RoadChoice = {
  tollFactor: 1,
  hasHazmat: false,
  bordersOpen: false,
  ferriesDiscouraged: false,
  maxMph: Number.POSITIVE_INFINITY,
}
const places = new GeoDatabase('geo.db')
let network: RoadNetwork
let signTowns: SignTowns

beforeAll(async () => {
  places.initialize()
  network = await openRoads()
  signTowns = new SignTowns(await places.findLargeTowns(knownTowns))
})

async function findStop(text: string) {
  const [town] = await places.findTowns(text)
  const { latitude, longitude, name, state } = town!
  return { latitude, longitude, city: name, state }
}

async function plan(from: string, to: string, choice: Partial<RoadChoice> = {}) {
  const stops = [await findStop(from), await findStop(to)]
  return planRoutes(network, stops, { ...anyRoad, ...choice }, signTowns)
}

const isOn = ({ segments }: Route, flag: RoadFlag) =>
  segments.some(({ lane }) => lane !== null && network.is(flag, lane))

/** Returns true for Canada and false for the United States. */
const getCountries = ({ segments }: Route) => [
  ...new Set(segments.flatMap(({ lane }) => (lane === null ? [] : network.is('canada', lane)))),
]

test('routes are as long as the known distances', { timeout: 300_000 }, async () => {
  const trips = readFileSync('tools/roads/trips.txt', 'utf8').trim().split('\n')
  const errors: number[] = []
  for (const trip of trips) {
    const [from, to, miles] = trip.split('|') as [string, string, string]
    const [route] = await plan(from, to, { bordersOpen: true })
    expect(isOn(route!, 'noTrucks')).toBe(false)
    errors.push(Math.abs(route!.miles / Number(miles) - 1))
  }
  const getShare = (limit: number) => errors.filter(error => error <= limit).length / trips.length
  expect(getShare(0.02)).toBeGreaterThan(0.75)
  expect(getShare(0.05)).toBeGreaterThan(0.9)
  expect(getShare(0.1)).toBeGreaterThan(0.97)
})

test.each([
  ['Dover, DE', 'Lewes, DE', 42],
  ['Norfolk, VA', 'Virginia Beach, VA', 18],
  ['Tacoma, WA', 'Bremerton, WA', 33],
  ['Syracuse, NY', 'Massena, NY', 160],
  ['Toronto, ON', 'Amherstburg, ON', 245],
])('a truck from %s to %s stays in its country and on land', async (from, to, miles) => {
  const [route] = await plan(from, to, { bordersOpen: true })
  expect(Math.abs(route!.miles / miles - 1)).toBeLessThan(0.06)
  expect(getCountries(route!)).toEqual([to.endsWith('ON')])
})

test.each<[RoadFlag, string, string, Partial<RoadChoice>]>([
  ['noHazmat', 'Denver, CO', 'Grand Junction, CO', { hasHazmat: true }],
  // This route starts on a closed road.
  ['noHazmat', 'Santa Ynez, CA', 'Santa Barbara, CA', { hasHazmat: true }],
  ['toll', 'Chicago, IL', 'Cleveland, OH', { tollFactor: 3 }],
  ['ferry', 'Baie-Comeau, QC', 'Québec, QC', { ferriesDiscouraged: true }],
])(
  'a "%s" road from %s to %s is only taken by trucks that don\'t avoid it',
  async (flag, from, to, choice) => {
    const [usual] = await plan(from, to)
    const [careful] = await plan(from, to, choice)
    expect([usual, careful].map(route => isOn(route!, flag))).toEqual([true, false])
  },
)

test.each<[string, string, string, Partial<RoadChoice>]>([
  // Around Brooklyn, which is closed to long trailers.
  ['Trenton, NJ', 'Riverhead, NY', 'I-295', {}],
  // Hazardous loads have to avoid both tunnels in Mobile, and the centers of the other cities.
  ['New Orleans, LA', 'Tallahassee, FL', 'I-165', { hasHazmat: true }],
  ['Dayton, OH', 'Wheeling, WV', 'I-270', { hasHazmat: true }],
  ['Laredo, TX', 'Austin, TX', 'I-410', { hasHazmat: true }],
])(
  'a truck from %s to %s takes %s around a city that it may not pass through',
  async (from, to, road, choice) => {
    const [route] = await plan(from, to, choice)
    expect(route!.turns.map(turn => turn.road)).toContain(road)
  },
)

test.each([
  ['Sunnyvale, TX', 'Dallas, TX'],
  ['Rhome, TX', 'Fort Worth, TX'],
  ['Corpus Christi, TX', 'San Antonio, TX'],
])('a truck from %s can deliver hazardous loads in %s without a detour', async (from, to) => {
  const [usual] = await plan(from, to)
  const [careful] = await plan(from, to, { hasHazmat: true })
  expect(careful!.miles).toBeLessThan(usual!.miles + 2)
})

test('a closed border is only crossed if no other route leads there, and then on a bridge', async () => {
  const [toWindsor] = await plan('Detroit, MI', 'Windsor, ON')
  expect(toWindsor!.turns.map(({ road }) => road)).toContain('Ambassador Bridge')
  const [around] = await plan('Detroit, MI', 'Buffalo, NY')
  const [across] = await plan('Detroit, MI', 'Buffalo, NY', { bordersOpen: true })
  expect([around, across].map(route => getCountries(route!).length)).toEqual([1, 2])
})

test.each([
  // Towns and roads in the other country are nearer, or just as near.
  ['Windsor, ON', 42.317, -83.034, 'London, ON', 'ON-401'],
  ['Sault Ste. Marie, ON', 46.51, -84.335, 'Sudbury, ON', 'ON-17'],
  ['Buffalo, NY', 42.906, -78.903, 'Rochester, NY', 'I-190'],
  ['Douglas, AZ', 31.3337, -109.5526, 'Tucson, AZ', 'US-191 Business'],
  // On the bridge from Mexico.
  ['Laredo, TX', 27.5, -99.51, 'San Antonio, TX', 'I-35'],
  // Only Canadian roads lead there.
  ['Point Roberts, WA', 48.985, -123.06, 'Vancouver, BC', 'BC-17'],
])(
  'at the border in %s, a truck gets on and off the road on its own side',
  async (_, latitude, longitude, other, road) => {
    const stops = [{ latitude, longitude }, await findStop(other)]
    const [from] = await planRoutes(network, stops, anyRoad, signTowns)
    const [to] = await planRoutes(network, stops.toReversed(), anyRoad, signTowns)
    expect(from!.turns[0].road).toBe(road)
    for (const route of [from, to]) expect(getCountries(route!)).toEqual([/(ON|BC)$/.test(other)])
  },
)

test.each<[string, string, ...string[]]>([
  [
    'Boston, MA',
    'Hartford, CT',
    'Take I-90 West toward Worcester',
    'Exit 78 to I-84 West toward Hartford',
    'Exit 48 for Hartford, CT',
    'Arrive at Hartford, CT',
  ],
  [
    'Olympia, WA',
    'Port Angeles, WA',
    'Take I-5 South',
    'Exit 104 to US-101 North toward Port Angeles',
    'Keep left on US-101 North toward Port Angeles',
    'Arrive at Port Angeles, WA',
  ],
  [
    // Where the freeway ends, the road is drawn with a corner that doesn't exist.
    'Salinas, CA',
    'San Luis Obispo, CA',
    'Take CA-68 East',
    'Take US-101 South toward San Luis Obispo',
    'Exit 203C for San Luis Obispo, CA',
    'Arrive at San Luis Obispo, CA',
  ],
  [
    'Barstow, CA',
    'Fort Irwin, CA',
    'Take I-15 Business North',
    'Take I-15 North toward Fort Irwin',
    'Exit 206 for Fort Irwin, CA, 26 miles from here',
    'Arrive at Fort Irwin, CA',
  ],
  [
    // Around Atlanta. Few drivers know its suburbs.
    'Chattanooga, TN',
    'Macon, GA',
    'Take US-27 South',
    'Take I-24 East',
    'Exit 185 to I-75 South toward Atlanta',
    'Exit 259 to I-285 heading southwest',
    'Stay on I-285 heading east',
    'Exit 58 to I-75 South toward Macon',
    'Exit 165 to I-16 East',
    'Exit 1A for Macon, GA',
    'Arrive at Macon, GA',
  ],
  [
    // Past White Plains, a suburb of Stamford. The road doesn't lead to Stamford.
    'New York City, NY',
    'Albany, NY',
    'Take I-278 East',
    'Exit 47 to I-87 North toward Albany',
    'Exit 23 to I-787 North',
    'Exit 4 for Albany, NY',
    'Arrive at Albany, NY',
  ],
  [
    // Stamford is near, but on the other shore of the sound.
    'New York City, NY',
    'Riverhead, NY',
    'Take I-278 East',
    'Exit 35 to I-495 East',
    'Exit 72 to NY-25 East',
    'Arrive at Riverhead, NY',
  ],
  [
    // Detroit is larger, and just as near.
    'London, ON',
    'Windsor, ON',
    'Take ON-401 West toward Windsor',
    'Exit 5 for Windsor, ON',
    'Arrive at Windsor, ON',
  ],
  [
    'Vancouver, BC',
    'Victoria, BC',
    'Take BC-99 South',
    'Turn right on BC-99 South',
    'Exit 26 to BC-17 West',
    'Take the ferry',
    'Take BC-17 South toward Victoria',
    'Leave BC-17 for Victoria, BC',
    'Arrive at Victoria, BC',
  ],
])('the turns from %s to %s read like the signs', async (from, to, ...instructions) => {
  const [route] = await plan(from, to, { ferriesDiscouraged: true })
  expect(route!.turns.map(({ instruction }) => instruction)).toEqual(instructions)
})

test.each([
  // I-95 leaves the turnpike, and other roads leave the toll road.
  ['New Haven, CT', 'Baltimore, MD', 'Continue on New Jersey Turnpike South toward Wilmington'],
  ['Toledo, OH', 'Pittsburgh, PA', 'Continue on I-76 East toward Cranberry Township'],
  ['South Bend, IN', 'Chicago, IL', 'Continue on I-90 West toward Chicago'],
  ['Kansas City, KS', 'Wichita, KS', 'Continue on I-470 West'],
  ['Charleston, WV', 'Wytheville, VA', 'Continue on I-77 South'],
  // Exit 133 leads to I-44.
  ['Springfield, MO', 'Oklahoma City, OK', 'Continue on I-35 South'],
  // The road only changes its number.
  ['Binghamton, NY', 'Corning, NY', 'Continue on I-86 West'],
  ['Milton, FL', 'Brewton, AL', 'Continue on AL-41 North toward Brewton'],
  // I-44 only crosses the freeway, and I-295 North only joins it.
  ['Edmond, OK', 'Dallas, TX', 'Continue on I-235 South'],
  ['New York City, NY', 'Baltimore, MD', 'Continue on I-295 South'],
  // The freeway ends in the next one.
  ['Fort Worth, TX', 'Oklahoma City, OK', 'Take I-35 North toward Oklahoma City'],
  // Another freeway goes straight on.
  ['Ravena, NY', 'Springfield, MA', 'Exit 21A to New York Thruway Berkshire Connector East'],
  ['Oklahoma City, OK', 'Jenks, OK', 'Exit 218B to OK-364 East'],
  ['New York City, NY', 'Philadelphia, PA', 'Exit 6 to I-95 South toward Philadelphia'],
  // The exit numbers belong to another freeway that shared the road.
  ['Charleston, WV', 'Charlotte, NC', 'Exit 81 to I-77 South toward Charlotte'],
  ['New York City, NY', 'Saratoga Springs, NY', 'Exit 1N to I-87 North toward Saratoga Springs'],
  // The road keeps its number where it leaves the turnpike.
  ['Toledo, OH', 'Scranton, PA', 'Exit 218 to I-80 East toward Hazleton'],
  ['Pittsburgh, PA', 'Philadelphia, PA', 'Exit 326 to I-76 East toward Philadelphia'],
])(
  'from %s to %s, an exit is only announced to drivers who take it: %s',
  async (from, to, expected) => {
    const [route] = await plan(from, to)
    expect(route!.turns.map(({ instruction }) => instruction)).toContain(expected)
  },
)

test.each([
  // US-6, I-12 and I-24 go straight on.
  ['Los Angeles, CA', 'Carson City, NV', 'Turn left on US-395 North toward Carson City'],
  ['Mobile, AL', 'New Orleans, LA', 'Stay on I-10 West toward New Orleans'],
  ['Clarksville, TN', 'Birmingham, AL', 'Stay on I-65 South toward Birmingham'],
  // As drawn, I-74, I-43, I-235 and I-35W bend a little, too.
  ['Des Moines, IA', 'Joliet, IL', 'Stay on I-80 East toward Joliet'],
  ['Milwaukee, WI', 'Chicago, IL', 'Stay on I-94 East toward Chicago'],
  ['Dallas, TX', 'Wichita, KS', 'Stay on I-35 North toward Wichita'],
  ['Austin, TX', 'Dallas, TX', 'Take I-35E North toward Dallas'],
  // The toll road continues as I-87.
  ['Utica, NY', 'Newburgh, NY', 'Take I-87 South toward Newburgh'],
  // Only the business route goes straight on.
  ['Norfolk, VA', 'Dover, DE', 'Keep right on US-13 North toward Dover'],
  // At this corner, only a street does.
  ['Panguitch, UT', 'Page, AZ', 'Turn right on US-89 South toward Page'],
])('from %s to %s, the driver hears where the road turns off: %s', async (from, to, expected) => {
  const [route] = await plan(from, to)
  expect(route!.turns.map(({ instruction }) => instruction)).toContain(expected)
})

test.each<[string, string, number, number, string, string, number]>([
  // This port is built into the sea.
  ['Deltaport', 'BC', 49.0175, -123.155, 'Vancouver, BC', 'Exit 7 for Deltaport', 23],
  // The lake is drawn over this part of Kelowna.
  ['College', 'BC', 49.8625, -119.4785, 'Kamloops, BC', 'Leave BC-97 for College', 106],
  // Roads on the other side of the river are just as near.
  ['Howland Hook', 'NY', 40.6425, -74.185, 'Philadelphia, PA', 'Exit 3 for Howland Hook', 80],
  ['Broadway Terminal', 'NJ', 39.921, -75.129, 'Trenton, NJ', 'Exit 4 for Broadway Terminal', 36],
  // The shortest route has several stretches of more than a hundred miles.
  ['Port of Alaska', 'AK', 61.24, -149.887, 'Fairbanks, AK', 'Leave AK-1 for Port of Alaska', 361],
  // The route through Canada would be a little quicker without customs.
  ['Seaway Bridge', 'NY', 44.99, -74.739, 'Syracuse, NY', 'Leave NY-37 for Seaway Bridge', 168],
])(
  'a truck to %s, %s arrives by the road that leads there',
  async (name, state, latitude, longitude, from, last, miles) => {
    const stop = { name, state, latitude, longitude }
    const choice = { ...anyRoad, bordersOpen: true }
    const [route] = await planRoutes(network, [await findStop(from), stop], choice, signTowns)
    expect(route!.turns.at(-2)!.instruction).toBe(last)
    expect(Math.abs(route!.miles / miles - 1)).toBeLessThan(0.05)
  },
)

test.each([
  // The truck turns around there.
  ['New Jersey Turnpike North', 39.954, -74.9255, 30, 'Wilmington, DE'],
  // The truck has already passed the town, at the start of the stretch.
  ['Audubon Parkway West', 37.798, -87.508, 290, 'Evansville, IN'],
])(
  'the directions for a long stretch do not name a town that the truck does not reach: %s',
  async (road, latitude, longitude, heading, to) => {
    const truck = { latitude, longitude, heading }
    const [route] = await planRoutes(network, [truck, await findStop(to)], anyRoad, signTowns)
    expect(route!.turns[0].instruction).toBe(`Take ${road}`)
  },
)

test.each([
  ['Baltimore, MD', 'Bethesda, MD', 'Exit 27 to I-495 heading west'],
  ['Richmond, VA', 'Bethesda, MD', 'Exit 170 to I-495 heading northwest'],
  ['Chattanooga, TN', 'Decatur, GA', 'Exit 259 to I-285 heading northeast'],
])(
  'from %s to %s, the driver hears in which direction to take the beltway: %s',
  async (from, to, expected) => {
    const [route] = await plan(from, to)
    expect(route!.turns.map(({ instruction }) => instruction)).toContain(expected)
  },
)

test('the last exit leads to a street, not only to another freeway', async () => {
  const [route] = await plan('Tampa, FL', 'Atlanta, GA')
  expect(route!.turns.at(-2)!.instruction).toBe('Exit 246A for Atlanta, GA')
})

test('no route leads to an island without a bridge', async () => {
  await expect(plan('Los Angeles, CA', 'Avalon, CA')).rejects.toThrow('no road near')
})

test('a truck that drives the wrong way turns around at the next exit', async () => {
  // On I-70 in the middle of Kansas, driving west.
  const truck = { latitude: 38.849, longitude: -98.3, heading: 270 }
  const salina = await findStop('Salina, KS')
  const [route] = await planRoutes(network, [truck, salina], anyRoad, signTowns)
  expect(route!.turns[1].instruction).toMatch(/^Turn around at exit 209 to I-70 East/)
  expect(route!.turns[1].miles).toBeLessThan(15)
})

test.each([
  ['I-70', 'in the middle of a stretch', 38.849, -98.28, 270, 'Salina, KS'],
  ['I-20', 'at a junction', 32.6653, -97.3284, 256, 'Austin, TX'],
  ['I-69E', 'at two junctions', 26.2251, -97.7211, 0, 'Brownsville, TX'],
])(
  'a truck on %s is not sent to an exit whose ramp it has already passed %s',
  async (_road, _place, latitude, longitude, heading, to) => {
    const truck = { latitude, longitude, heading }
    const [route] = await planRoutes(network, [truck, await findStop(to)], anyRoad, signTowns)
    expect(route!.turns[1].miles).toBeGreaterThan(exitMiles)
  },
)

test('a truck that strayed onto a parkway gets off it, even if that only leads to other parkways', async () => {
  const truck = { latitude: 40.91, longitude: -73.8875, heading: 20 }
  const albany = await findStop('Albany, NY')
  const [route] = await planRoutes(network, [truck, albany], anyRoad, signTowns)
  expect(isOn(route!, 'noTrucks')).toBe(false)
})

test('a route to the town where the truck already is has no roads', async () => {
  const routes = await plan('Kansas City, MO', 'Kansas City, MO')
  expect(routes.map(({ turns, miles }) => [turns.length, miles])).toEqual([[1, 0]])
})
