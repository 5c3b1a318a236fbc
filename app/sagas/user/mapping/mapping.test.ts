/*
 * Takes a simulated phone on the road and checks searches, routes and guidance through the store,
 * the map scene and the spoken instructions. The tests share startOnTheRoad(), which places the
 * phone in Kansas City, waits until navigation and search are ready, and offers preview() to get
 * from a search text to calculated routes. Positions are then fed in with goTo() and driveTo(),
 * and said collects what the driver hears. Lengths are in metres, so the tests divide by 1609 to
 * compare miles.
 */
import { UPDATE_DEVICE_LOCATION } from 'app/actions/eld/types'
import {
  calculateRoutes,
  calculateRouteWithPreview,
  selectDestination,
  setRoutingProfile,
  singleSearch,
  startNavigation,
  startNavigationToSelectedRoute,
  stopNavigation,
} from 'app/actions/mapping'
import { RoutingProfile } from 'app/models/ModelRegistry'
import { positioning } from 'app/platform/positioning'
import type { Route } from 'app/services/navigation/roads/route'
import { takePhoneAlong } from 'simulation/testing/onTheRoad'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test, vi } from 'vitest'

const kansasCity = { latitude: 39.0997, longitude: -94.5786 }
const desMoines = { latitude: 41.6005, longitude: -93.6091 }
const omaha = { latitude: 41.2563, longitude: -95.9404 }

async function startOnTheRoad({ hasSignal = true } = {}) {
  // The position source has to be replaced before the phone starts, because the app may begin
  // watching it during the start.
  const road = takePhoneAlong(kansasCity)
  // This watch never reports a position, and returns a function that does nothing as its end.
  if (!hasSignal) vi.mocked(positioning.watch).mockReturnValue(() => {})
  const phone = await startPhoneWithDriver()
  const getMapping = () => phone.getState().mapping
  await expect.poll(() => getMapping().isReady && getMapping().isSingleSearchReady).toBe(true)
  const preview = async (text: string) => {
    await phone.dispatch(singleSearch(text))
    await phone.dispatch(selectDestination(getMapping().searchResults[0]))
    await phone.dispatch(calculateRouteWithPreview())
    // The dispatch may return before the routes are there. Waiting here lets the tests read the
    // result, or the error, right after preview().
    await expect.poll(() => getMapping().isCalculating).toBe(false)
  }
  return { ...phone, ...road, getMapping, preview }
}

test('the driver is guided to a town, even after a wrong turn', async () => {
  const { dispatch, getMapping, mapping, preview, driveTo, goTo, said } = await startOnTheRoad()
  await preview('chicago')
  const { alternateRoutes } = getMapping()
  expect(alternateRoutes.length).toBeGreaterThan(1)
  await expect.poll(() => getMapping().selectedAlternateRoute).toBe(alternateRoutes[0].id)
  await expect.poll(() => getMapping().routeInfo).toHaveLength(1)

  const route = alternateRoutes[1]
  // Tap the second route, because the first one is selected by default and wouldn't show that the
  // tap has an effect.
  await dispatch(({ mapping }) => mapping.sdk.tapRoute(route.id))
  await expect.poll(() => getMapping().selectedRoute).toBe(route)
  await dispatch(startNavigationToSelectedRoute())
  // A precision of -3 allows a difference of less than 500 metres.
  await expect.poll(() => getMapping().distanceToDest).toBeCloseTo(route.length, -3)
  const [first, second] = route.maneuvers.map(({ guidanceInstruction }) => guidanceInstruction)
  expect(said).toEqual([first])

  const [{ segments, turns }] = mapping.sdk.scene.get().routes as [Route]
  // Finds the first segment that begins at the second turn, judged by the latitude alone. Driving
  // the segments before it brings the truck just up to that turn, where its instruction is due.
  const end = segments.findIndex(({ points }) => points[0].latitude === turns[1].latitude)
  for (const point of segments.slice(0, end).flatMap(({ points }) => points)) goTo(point)
  expect(said).toContain(second)
  const getTurn = () => getMapping().currentManeuver?.guidanceInstruction
  await expect.poll(getTurn).toBe(second)

  // A single distant position isn't believed, so a second one nearby has to confirm it. The 0.01
  // degrees of latitude are about 1.1 kilometres.
  goTo(omaha)
  driveTo({ ...omaha, latitude: omaha.latitude + 0.01 })
  const getMilesLeft = async () => {
    const { distanceToDest } = await dispatch(({ mapping }) => mapping.sdk.getNavigationInfo())
    return Math.round(distanceToDest! / 1609)
  }
  // A precision of -1 accepts less than 5 miles of difference, so the new route from Omaha may
  // vary slightly.
  await expect.poll(getMilesLeft).toBeCloseTo(471, -1)

  await dispatch(stopNavigation())
  expect(getMapping()).toMatchObject({
    isNavigating: false,
    selectedDestination: null,
    routeInfo: null,
  })
  // The maneuver may be cleared a little later than the rest of the state, so this is polled.
  await expect.poll(getTurn).toBe(undefined)
})

test('a single wrong position does not change the route', async () => {
  const { dispatch, mapping, preview, driveTo, goTo, said } = await startOnTheRoad()
  await preview('des moines')
  await dispatch(startNavigationToSelectedRoute())
  // Keep the route object itself, because the later check compares identity: a recalculated route
  // is a different object.
  const [route] = mapping.sdk.scene.get().routes
  goTo(omaha)
  goTo(kansasCity)
  // After the jump to Omaha and back, the truck must be within 0.05 degrees of its old latitude.
  expect(mapping.sdk.scene.get().truck!.latitude).toBeCloseTo(kansasCity.latitude, 1)
  // The navigation believes a distant position once the next one confirms it.
  goTo(omaha)
  driveTo({ ...omaha, latitude: omaha.latitude + 0.01 })
  await expect.poll(() => mapping.sdk.scene.get().routes[0]).not.toBe(route)
  // There is one instruction for each of the two routes. A route calculated for the single wrong
  // position would have added another.
  expect(said).toEqual(['Take I-70 West, then Continue on I-29 North', 'Take I-480 East'])
})

test('exact positions are only requested during guidance, to save power', async () => {
  const { dispatch, preview } = await startOnTheRoad()
  // The latest call of watch holds the accuracy in force, because a change of accuracy needs a new
  // request.
  const isExact = () => vi.mocked(positioning.watch).mock.lastCall![0].isExact
  await preview('des moines')
  expect(isExact()).toBe(false)
  await dispatch(startNavigationToSelectedRoute())
  expect(isExact()).toBe(true)
  await dispatch(stopNavigation())
  expect(isExact()).toBe(false)
})

test('a new search ends the calculation for the previous one', async () => {
  const { dispatch, getMapping } = await startOnTheRoad()
  await dispatch(singleSearch('seattle'))
  await dispatch(selectDestination(getMapping().searchResults[0]))
  await dispatch(calculateRouteWithPreview())
  // The calculation for Seattle may still be running here. Its late result must not bring back the
  // old destination or its routes.
  await dispatch(singleSearch('denver'))
  expect(getMapping()).toMatchObject({ isCalculating: false, selectedDestination: null })
  await dispatch(selectDestination(getMapping().searchResults[0]))
  await dispatch(calculateRouteWithPreview())
  await expect.poll(() => getMapping().alternateRoutes.length).toBeGreaterThan(0)
  // Seattle is far more than 700 miles from Kansas City, and Denver is less, so the length shows
  // which destination the routes belong to.
  expect(getMapping().alternateRoutes[0].length / 1609).toBeLessThan(700)
})

test.each([
  ['singleSearchFailureInit', 'Temporary search failure, please try again in a few moments.'],
  [
    'singleSearchFailureDataNotAvailable',
    'Search failed because map data is missing or out-of-date.',
  ],
] as const)('after %s, the driver sees "%s"', async (error, text) => {
  const { dispatch, getMapping, mapping } = await startOnTheRoad()
  // The engine reports these failures in its answer instead of throwing, and the store has to turn
  // the code into a text for the driver.
  vi.spyOn(mapping.sdk, 'singleSearch').mockResolvedValue({ stops: [], error })
  await dispatch(singleSearch('denver'))
  expect(getMapping()).toMatchObject({ isSearching: false, searchResults: [], searchError: text })
})

test('Honolulu is reported as unreachable', async () => {
  const { getMapping, preview } = await startOnTheRoad()
  await preview('honolulu')
  expect(getMapping()).toMatchObject({ calculateRoutesError: 'unreachable', alternateRoutes: [] })
})

test('the route starts where the truck is if the phone has no position', async () => {
  const { dispatch, getMapping, getState, preview } = await startOnTheRoad({ hasSignal: false })
  const { latitude: hrLatitude, longitude: hrLongitude } = omaha
  const position = { ...omaha, hrLatitude, hrLongitude, isCurrent: true }
  // The position comes last, so that its coordinates replace those of the stored device location.
  dispatch({ type: UPDATE_DEVICE_LOCATION, ...getState().eld.deviceLocation, ...position })
  await expect.poll(() => getState().eld.hrLatitude).toBe(hrLatitude)
  await preview('des moines')
  const miles = getMapping().alternateRoutes.map(({ length }) => Math.round(length / 1609))
  // It is 136 miles from Omaha to Des Moines, but 194 from Kansas City. The number therefore
  // proves that the truck's position was used.
  expect(miles[0]).toBe(136)
})

test('a calculated trip has a leg to each stop, and leaves the map empty and the guidance audible', async () => {
  const { dispatch, getMapping, said } = await startOnTheRoad()
  const stops = [kansasCity, desMoines, omaha]
  const [legs, error] = await dispatch(calculateRoutes(stops, null, true))
  expect(error).toBe(null)
  // Three stops give two legs: 194 miles to Des Moines and 136 on to Omaha.
  expect(legs.map(({ distance }) => Math.round(distance / 1609))).toEqual([194, 136])
  const [fromTruck] = await dispatch(calculateRoutes(stops, null, false))
  expect(fromTruck.length).toBe(2)
  expect(getMapping()).toMatchObject({ isCalculating: false, routeInfo: null })
  expect(said).toEqual([])
  // Starting a real navigation shows that the silence during the calculation didn't last.
  await dispatch(startNavigation([desMoines]))
  expect(said).toHaveLength(1)
})

test('guidance continues from stop to stop, and ends for good at the last one', async () => {
  const { dispatch, getMapping, driveTo, said } = await startOnTheRoad()
  await dispatch(startNavigation([desMoines, { ...omaha, name: 'the customer' }]))
  // This is about the sum of both legs, 194 and 136 miles, so the distance counts to the last stop
  // and not to the next one.
  await expect.poll(() => Math.round(getMapping().distanceToDest! / 1609)).toBe(329)
  await expect(dispatch(startNavigation([omaha]))).rejects.toThrow('navigation already running')
  driveTo(desMoines)
  driveTo(omaha)
  await expect.poll(() => getMapping().isNavigating).toBe(false)
  // Moving on after the arrival must not wake the guidance, so the arrival stays the last thing
  // said.
  driveTo(kansasCity)
  expect(said.at(-1)).toBe('Arrive at the customer')
})

test('the truck profile is kept when the navigation stops', async () => {
  const { dispatch, getMapping, mapping } = await startOnTheRoad()
  const profile = new RoutingProfile({ vehicleHeight: 13.5, internationalBordersOpen: true })
  await dispatch(setRoutingProfile(profile))
  // The service is stopped without a logout, and the profile in the store has to survive that.
  await mapping.stop()
  expect(getMapping().routingProfile).toEqual(profile)
})
