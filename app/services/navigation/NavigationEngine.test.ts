import { getMiles, interpolate, type Point } from 'app/core/sphere'
import { bundledFiles } from 'app/platform/bundledFiles'
import { speech } from 'app/platform/speech'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { expect, test, vi } from 'vitest'
import { GeoDatabase } from '../GeoDatabase'
import { MappingService } from '../MappingService'
import { isNight } from './isNight'
import { NavigationEngine } from './NavigationEngine'
import { RoutePlanner } from './RoutePlanner'

/**
 * Enough for stops that have coordinates. Tests that name a town use openPlaces instead.
 */
const noTowns: Pick<GeoDatabase, 'findTowns' | 'findLargeTowns'> = {
  findTowns: async () => [],
  findLargeTowns: async () => [],
}

function openPlaces() {
  const places = new GeoDatabase('geo.db')
  places.initialize()
  return places
}

async function start(towns = noTowns) {
  // Does nothing until the engine starts to watch the truck and hands over its callback.
  let tell: (position: Point & { time?: number }) => void = () => {}
  const engine = new NavigationEngine({
    towns,
    watchTruck({ onPosition }) {
      tell = onPosition
      return () => {}
    },
  })
  const mapping = new MappingService(engine)
  await mapping.start()
  // Calls whatever callback is current. Returning tell itself would tie goTo to the first watch,
  // and positions after a restart would go to the old one.
  return { engine, mapping, goTo: (position: Point & { time?: number }) => tell(position) }
}

test('starting the navigation does not read the road network', async () => {
  // The spy has to be in place before the start, or it would miss the reads that it should rule
  // out.
  const read = vi.spyOn(bundledFiles, 'read')
  await start()
  expect(read).not.toHaveBeenCalled()
})

test('the map turns dark with the first position if it is night there', async () => {
  const { engine, goTo } = await start()
  // Even in June, a night at this latitude lasts about nine hours, or 135 degrees of longitude. Of
  // four places that are 90 degrees apart, at least one is dark at any time of the day.
  const places = [-90, 0, 90, 180].map(longitude => ({ latitude: 40, longitude }))
  goTo(places.find(place => isNight(place, Date.now()))!)
  expect(engine.scene.get().isNight).toBe(true)
})

test.each([
  ['2024-01-15T05:00-06:00', true],
  ['2024-01-15T12:00-06:00', false],
])(
  'without a position, the map is dark if it is night in the middle of the country, at %s',
  async (time, isDark) => {
    startClock(time)
    const { engine } = await start()
    expect(engine.scene.get().isNight).toBe(isDark)
  },
)

test('a stopped navigation no longer reports where the truck is', async () => {
  const { mapping, goTo } = await start()
  const latitudes: (number | null)[] = []
  mapping.addListener('mapPositionUpdated', ({ latitude }) => latitudes.push(latitude))
  goTo({ latitude: 41.88, longitude: -87.63 })
  await mapping.stop()
  // The null comes from stopping, which tells listeners that the position is gone.
  expect(latitudes).toEqual([41.88, null])
})

test('the next driver may take the toll roads that the previous driver avoided', async () => {
  const { engine, mapping } = await start()
  const chicago = { latitude: 41.85, longitude: -87.65 }
  const cleveland = { latitude: 41.4995, longitude: -81.6954 }
  const findMiles = async () => {
    // With true, the first stop is the start of the route. With false, as in other tests, the
    // route starts at the truck if its position is known.
    await engine.addNewRoute([chicago, cleveland], 'routePreviewModeNoPreview', true)
    await engine.calculateRoute()
    const [leg] = await engine.getRouteLegs()
    // The distance of a leg is in meters.
    return leg!.distance / 1609
  }
  await engine.setRoutingProfile('User Defined', { tollRoadUsage: 'tollRoadsAlwaysAvoid' })
  // The two limits leave a gap of 5 miles between the routes with and without toll roads, so small
  // changes of the road data don't matter.
  expect(await findMiles()).toBeGreaterThan(355)
  await mapping.stop(true)
  await mapping.start()
  expect(await findMiles()).toBeLessThan(350)
})

test('the next driver sees the truck, but no search results of the previous driver', async () => {
  const { engine, mapping, goTo } = await start()
  const [chicago, denver] = [
    { latitude: 41.88, longitude: -87.63 },
    { latitude: 39.74, longitude: -104.98 },
  ]
  goTo(chicago)
  // Leaves a marker on the map and then hides the truck, so that the restart has something to
  // reset.
  await engine.addImageSet([denver])
  await engine.setConfigValue({ name: 'configChevronDisplay', value: 'chevronDisplayNone' })
  await mapping.stop()
  await mapping.start()
  expect(await engine.isReceivingGPSSignal()).toBe(false)
  goTo(denver)
  // Denver is shown at once although the last position was in Chicago. Without the restart, such a
  // leap would have to be confirmed by a second position.
  expect(engine.scene.get()).toMatchObject({
    truck: denver,
    isTruckHidden: false,
    markers: [],
    camera: 'follow',
  })
})

test('a parked truck keeps its heading when its route is cleared', async () => {
  const { engine, goTo } = await start()
  const besideTheRoad = { latitude: 39.15986, longitude: -94.508 }
  goTo(besideTheRoad)
  await engine.addNewRoute(
    [{ latitude: 41.6, longitude: -93.6 }],
    'routePreviewModeNoPreview',
    false,
  )
  await engine.calculateRoute()
  // The truck has had only one position, so this heading can't come from its movement. It has to
  // outlast the route, and the same position again must not erase it.
  const { heading } = engine.scene.get().truck!
  await engine.clearRoute()
  goTo(besideTheRoad)
  expect(engine.scene.get().truck).toEqual({ ...besideTheRoad, heading })
})

const boston = { latitude: 42.3584, longitude: -71.0598 }
const hartford = { latitude: 41.7637, longitude: -72.6851 }

async function startGuidance() {
  const phone = await start()
  const { engine, goTo } = phone
  goTo(boston)
  await engine.addNewRoute([hartford], 'routePreviewModeNoPreview', false)
  await engine.calculateRoute()
  // Reads the scene anew each time. Comparing the results by identity shows whether the route was
  // replaced.
  const getRoute = () => engine.scene.get().routes[0]
  const line = getRoute().segments.flatMap(({ points }) => points)
  // The first point of the line has no predecessor and is paired with itself, so the first 20
  // points all lie at the start.
  const points = line.flatMap((to, index) =>
    Array.from({ length: 20 }, (_, step) => interpolate(line[index - 1] ?? to, to, step / 20)),
  )
  return { ...phone, getRoute, points }
}

test('a truck that turns back is guided to the next exit to turn around there', async () => {
  const say = vi.spyOn(speech, 'say')
  const { getRoute, goTo, points } = await startGuidance()
  const route = getRoute()
  // The route leads west, so the longitude falls along the way. This is the first point beyond
  // 71.5 degrees west.
  const place = points.findIndex(({ longitude }) => longitude < -71.5)
  for (const point of points.slice(0, place)) goTo(point)
  // Driving along the route must not have caused a new plan. Otherwise the check after turning
  // back would prove nothing.
  expect(getRoute()).toBe(route)
  for (const point of points.slice(0, place).reverse()) {
    goTo(point)
    if (point.longitude > -71.45) break
  }
  await expect.poll(() => getRoute()).not.toBe(route)
  expect(say.mock.lastCall![0]).toMatch(/^In \d+ miles?, Turn around at exit \d+ to I-90 West$/)
})

test.each([
  ['after a new plan', 5],
  ['after a restart, as soon as the road is known', 1],
])('a route that starts while the truck is driving starts on its road: %s', async (_, known) => {
  // This phone only supplies points on I-90. The engine under test is started separately below and
  // knows nothing of its route or position.
  const { points } = await startGuidance()
  const place = points.findIndex(({ longitude }) => longitude < -71.675)
  // At a mile a minute, between two exits of I-90.
  const positions = points.slice(place, place + 5).map(point => {
    // 60,000 ms for each mile is 60 mph, which is fast enough to show that the truck is on a road.
    return { ...point, time: Date.now() + 60_000 * getMiles(points[place], point) }
  })
  const { engine, goTo } = await start()
  // A heading takes two moves. Five positions give one before the route is planned, but a single
  // position doesn't, so in that case the start can only be corrected by the positions that
  // follow.
  for (const position of positions.slice(0, known)) goTo(position)
  await engine.addNewRoute([hartford], 'routePreviewModeNoPreview', false)
  await engine.calculateRoute()
  for (const position of positions.slice(known)) goTo(position)
  await expect.poll(() => engine.scene.get().routes[0].turns[0].road).toBe('I-90')
})

test('the next turn is no longer shown after 20 seconds without a position', async () => {
  startClock('2024-01-15T12:00-06:00')
  const { engine, goTo } = await startGuidance()
  const announced: string[] = []
  // Added after guidance has started, so the list leaves out the first instruction and is empty
  // until something changes.
  engine.addListener('navigationStatus', ({ current }) =>
    announced.push(current.guidanceInstruction),
  )
  // The seconds add up to 21, which passes the limit of 20. The first check shows that the message
  // doesn't come too early.
  await advanceTime({ seconds: 19 })
  expect(announced).toEqual([])
  await advanceTime({ seconds: 2 })
  goTo(boston)
  expect(announced).toEqual(["Looking for the truck's position…", 'Take I-90 West'])
})

test('the truck is only drawn at a place that it can hardly have reached once the next position confirms it', async () => {
  const { engine, goTo } = await start()
  // Hartford is about 90 miles from Boston and is reported right after it. The truck is read after
  // each position, so the middle result shows that it is still drawn in Boston.
  const places = [boston, hartford, hartford].map(position => {
    goTo(position)
    return engine.scene.get().truck
  })
  expect(places).toMatchObject([boston, boston, hartford])
})

test("the truck is found even if the phone's clock is minutes ahead of the satellites", async () => {
  const { engine, goTo } = await start()
  // Seen from the phone, this position is already five minutes old, but it must not be dropped as
  // outdated.
  const position = { ...boston, time: Date.now() - 5 * 60_000 }
  goTo(position)
  expect(engine.scene.get().truck).toMatchObject(boston)
})

test('a truck that stands still on its route is drawn once', async () => {
  const { engine, goTo, points } = await startGuidance()
  // One of the 20 points at the start of the route, so the truck hasn't moved.
  goTo(points[9])
  const { truck } = engine.scene.get()
  goTo(points[9])
  // Compares by identity, because an equal but new object would still count as a change of the
  // scene.
  expect(engine.scene.get().truck).toBe(truck)
})

// Each row has the town as a stop spells it, and last the name under which the town is stored.
test.each([
  ['New York', 'NY', 'New York City'],
  ['Bronx', 'NY', 'The Bronx'],
  ['Washington', 'DC', 'Washington, D.C.'],
  ['De Kalb', 'IL', 'DeKalb'],
  ['Union', 'NJ', 'Union'],
  ['N Little Rock', 'AR', 'North Little Rock'],
])('a stop without a position is located by its town: %s, %s', async (city, state, name) => {
  const places = openPlaces()
  const { engine } = await start(places)
  const stop = { name: 'Dock', city, state }
  // Only the place of the stop matters here, so it serves as both start and destination.
  await engine.addNewRoute([stop, stop], 'routePreviewModeNoPreview', true)
  await engine.calculateRoute()
  // The search can return several towns, so the expected one is picked by its exact name.
  const town = (await places.findTowns(`${name}, ${state}`)).find(found => found.name === name)!
  const { latitude, longitude } = town
  expect(engine.scene.get().routes[0].stops[0]).toMatchObject({ latitude, longitude })
})

test('clearing the route rejects a pending calculation', async () => {
  const { engine } = await start()
  await engine.addNewRoute([boston, hartford], 'routePreviewModeNoPreview', true)
  // Not awaited, so that the route is cleared while the calculation is still pending.
  const calculation = engine.calculateRoute()
  await engine.clearRoute()
  await expect(calculation).rejects.toThrow('no longer wanted')
  expect(engine.scene.get().isGuiding).toBe(false)
})

test('guidance that the driver ends during the search for a new route does not start again', async () => {
  const { engine, goTo } = await startGuidance()
  // Spied on only now, so that the first recorded search is the one for the new route and not the
  // one that began the guidance.
  const findRoutes = vi.spyOn(RoutePlanner.prototype, 'findRoutes')
  const offTheRoute = { latitude: 42.1, longitude: -71.06 }
  // The place is miles from Boston, so the truck only counts as being there when a second position
  // confirms it.
  for (const position of [offTheRoute, offTheRoute]) goTo(position)
  await engine.clearRoute()
  // Guidance could only start again once the search has succeeded. Without this wait, the last
  // check would pass too early.
  await expect.poll(() => findRoutes.mock.settledResults[0]?.type).toBe('fulfilled')
  expect(engine.scene.get().isGuiding).toBe(false)
})

test('a position that arrives while a route is planned is not added as another start', async () => {
  // The destination has no coordinates, so planning has to look up its town, and the position
  // arrives before that is done.
  const { engine, goTo } = await start(openPlaces())
  const goal = { name: 'Dock', city: 'Hartford', state: 'CT' }
  const planning = engine.addNewRoute([boston, goal], 'routePreviewModeNoPreview', false)
  goTo({ latitude: 42.35, longitude: -71.1 })
  await planning
  await engine.calculateRoute()
  // Two stops make one leg. If the truck's position were added in front of Boston, there would be
  // two.
  expect(engine.scene.get().routes[0].legs).toHaveLength(1)
})
