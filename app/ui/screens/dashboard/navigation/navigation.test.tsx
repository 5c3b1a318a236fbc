// @vitest-environment happy-dom

import { END_CONNECT, SYNC_COMPLETE } from 'app/actions/device/types'
import {
  calculateRouteWithPreview,
  selectDestination,
  showRouteLimits,
  singleSearch,
} from 'app/actions/mapping'
import { SET_CARRIER } from 'app/actions/profile/types'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { UPDATE_HOS } from 'app/actions/violations/types'
import { Device, HOS, Vehicle } from 'app/models/ModelRegistry'
import type { NavigationEngine } from 'app/services/navigation/NavigationEngine'
import { createAppStore, type Store } from 'app/store'
import type { Services } from 'app/types'
import { MovingContext } from 'app/ui/components/Touchables'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { RouteContext, type RouteValue } from 'app/ui/navigation/RouteContext'
import { scaleFactor } from 'app/ui/theme'
import { act, type ComponentProps, useState } from 'react'
import { createMissingMaps } from 'simulation/missingMaps'
import { takePhoneAlong } from 'simulation/testing/onTheRoad'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import {
  drawHideable,
  drawScreen,
  findControls,
  findShown,
  getName,
  press,
  see,
  type,
  waitFor,
} from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { chooseDashboard } from '../DashboardSelector'
import { BreakNotice, describeBreak } from './BreakNotice'
import { formatArrival } from './formatArrival'
import { Itinerary } from './Itinerary'
import { NavigationDashboard } from './NavigationDashboard'
import { RoutingParameters } from './RoutingParameters'

/**
 * `onItinerary` is left out because `Screens` supplies it itself. `goBack` is added because it
 * goes into the route context and not to the dashboard.
 */
type ScreensProps = Omit<ComponentProps<typeof NavigationDashboard>, 'onItinerary'> &
  Pick<RouteValue, 'goBack'>

/**
 * Plays the part of the navigator for these tests. The dashboard stays mounted while the itinerary
 * lies over it, so its local state survives, and it learns through `isCovered` that it is hidden.
 */
function Screens({ goBack, ...exits }: ScreensProps) {
  // `undefined` means that no itinerary is open. `isCovered` is derived from this value, so the
  // two can't disagree.
  const [destination, setDestination] = useState<string>()
  const isCovered = destination !== undefined
  return (
    <MovingContext value={useIsMoving()}>
      <RouteContext value={{ isCovered, goBack }}>
        <NavigationDashboard {...exits} onItinerary={setDestination} />
      </RouteContext>
      {isCovered && (
        <Itinerary destinationName={destination} onBack={() => setDestination(undefined)} />
      )}
    </MovingContext>
  )
}

/** Characters of the icon font. */
const [check, cross] = ['\uf00c', '\uf00d']

/**
 * Created once for the module and shared by the tests, unlike the mocks that `draw` creates anew
 * for each call.
 */
const tripExits = { onTrip: vi.fn(), onTripConfig: vi.fn(), onDVIR: vi.fn(), onTaskForm: vi.fn() }

/**
 * Starts a phone with a driver at a fixed position and draws the dashboard. It returns after the
 * ready text has appeared, so a test can type and press right away. The mocks are returned too,
 * for tests that check whether an exit was taken.
 */
async function draw() {
  const road = takePhoneAlong({ latitude: 39.0997, longitude: -94.5786 })
  const phone = await startPhoneWithDriver()
  const exits = {
    canShowMessagingButton: true,
    onShowMenu: vi.fn(),
    onLog: vi.fn(),
    onDevice: vi.fn(),
    onDutyStatus: vi.fn(),
    onMessaging: vi.fn(),
    onRoutingParams: vi.fn(),
    ...tripExits,
  }
  // The test and the screens hold the same object, so a handler that a screen stores in `current`
  // can be called from the test.
  const goBack: RouteValue['goBack'] = { current: undefined }
  await drawScreen(phone.store, <Screens {...exits} goBack={goBack} />)
  await see('Ready to navigate')
  return { ...phone, ...road, ...exits, goBack }
}

/**
 * Connects a device, completes the sync and reports a moving truck in a single `act`, so the
 * screen has handled the three changes when the promise resolves.
 */
const setOff = (store: Store) =>
  act(async () => {
    const vehicle = new Vehicle({ isInMotion: true, isEngineRunning: true })
    store.dispatch({ type: END_CONNECT, dev: new Device(), success: true })
    store.dispatch({ type: SYNC_COMPLETE })
    store.dispatch({ type: SET_VEHICLE, vehicle })
  })

test('the driver can search for a town, navigate there and stop the navigation', async () => {
  const { store, dispatch, getState, onRoutingParams, goBack } = await draw()
  // A search without a result comes first, to prove that the driver can simply type another
  // destination afterwards.
  await type('Destination', 'nowhere at all')
  await press('Search')
  await see('No destination found.')
  await type('Destination', 'denver')
  await press('Search')
  await press('Denver, CO')
  await press('CALCULATE ROUTE')
  // The exit is a mock and opens no parameter screen, so the test has to start the calculation
  // itself in the next step.
  expect(onRoutingParams).toHaveBeenCalled()
  await dispatch(calculateRouteWithPreview())
  await press('2D or 3D')
  await press('ROUTE INFO')
  // The road, the destination, the duration and the distance are separate pieces of the page.
  // Their texts are joined without spaces.
  await see('I-670Denver, CO9h 48min606 mi')
  await press('BACK')

  await press('START NAVIGATION')
  await see('En route to Denver, CO')
  await see('Take I-670 West')
  await act(async () => void dispatch(showRouteLimits(true)))
  await see('TRUCK ROUTES')
  await press('ITINERARY')
  await see('Arrive at Denver, CO')
  // The dashboard is still mounted under the itinerary, so its route limits would remain in the
  // page if it ignored `isCovered`.
  expect(document.body.textContent).not.toContain('TRUCK ROUTES')
  await press('BACK TO MAP')
  // Returning to the map changes the view type asynchronously. The itinerary isn't opened again
  // until that has happened.
  await waitFor(() => getState().mapping.mapViewType === 'mapViewType3DNoWidgets')
  await press('ITINERARY')
  // Leaves the itinerary the second way, through the stored handler instead of the button.
  // ITINERARY is then pressed once more, so that the truck sets off with the itinerary open.
  await act(async () => goBack.current?.())
  await press('ITINERARY')
  await setOff(store)
  await press('STOP NAV')
  await see('Routing is disabled')
})

// The trip workflow is switched on while guidance is already running. The bar then speaks of
// trips, of which there are none, but it must still offer STOP NAV.
test('guidance that started before the first trip arrived can still be stopped', async () => {
  const { dispatch, getState } = await draw()
  await type('Destination', 'denver')
  await press('Search')
  await press('Denver, CO')
  await dispatch(calculateRouteWithPreview())
  await press('START NAVIGATION')
  // Clones the carrier with another list of flags, because the object in the store must not be
  // changed in place.
  const carrier = getState().carrier!.clone({ featureFlags: ['trip_workflow'] })
  await act(async () => void dispatch({ type: SET_CARRIER, carrier }))
  await see('No Active or Upcoming Trips')
  await press('STOP NAV')
  await waitFor(() => !getState().mapping.isNavigating)
})

test('a canceled search leaves no markers on the map', async () => {
  const { mapping, getState } = await draw()
  const { sdk } = mapping
  // The genuine answer is fetched before the method is replaced, so the delayed answer contains
  // real results that could become markers.
  const answer = await sdk.singleSearch('denver')
  // Replaced as soon as the promise below is constructed, because its executor runs synchronously.
  // `tell` therefore works before the search begins.
  let tell = () => {}
  vi.spyOn(sdk, 'singleSearch').mockReturnValue(
    new Promise(resolve => {
      tell = () => resolve(answer)
    }),
  )
  await type('Destination', 'denver')
  await press('Search')
  await press('Clear')
  // The answer arrives after the driver has pressed Clear. This order is the point of the test.
  tell()
  await waitFor(() => !getState().mapping.isSearching)
  // The markers are read after the camera has returned to following, since an earlier look could
  // miss markers that are added late.
  await waitFor(() => sdk.scene.get().camera === 'follow')
  expect(sdk.scene.get().markers).toEqual([])
})

// The destination is selected in the store before the dashboard is drawn for the first time, so
// the field can't have it from its own state.
test('a reopened dashboard still shows the destination', async () => {
  const { dispatch, getState, store } = await startPhoneWithDriver()
  // No screen holds the search back here, so the test has to wait until it is ready.
  await waitFor(() => getState().mapping.isSingleSearchReady)
  await dispatch(singleSearch('denver'))
  await dispatch(selectDestination(getState().mapping.searchResults[0]))
  const exit = vi.fn()
  await drawScreen(
    store,
    <NavigationDashboard
      canShowMessagingButton
      onShowMenu={exit}
      onLog={exit}
      onDevice={exit}
      onDutyStatus={exit}
      onMessaging={exit}
      onItinerary={exit}
      onRoutingParams={exit}
      {...tripExits}
    />,
  )
  const [field] = findControls('input') as HTMLInputElement[]
  expect(field!.value).toBe('Denver, CO')
})

test("the driver can't pick a town once the truck is moving", async () => {
  const { store } = await draw()
  await type('Destination', 'denver')
  await press('Search')
  await see('Denver, CO')
  const getTowns = () => findControls('[role=radio]').map(getName)
  // Proves that the towns were listed, otherwise the empty list below would mean nothing.
  expect(getTowns()).toContain('Denver, CO')

  await setOff(store)
  await see('Routing is disabled')
  expect(getTowns()).toEqual([])
})

test('hints to tap disappear while the truck is moving', async () => {
  const { dispatch, getState, store } = await draw()
  const carrier = getState().carrier!.clone({ featureFlags: ['trip_workflow'] })
  await act(async () => void dispatch({ type: SET_CARRIER, carrier }))
  await see('TAP TO\nCHANGE\nSTATUS')
  await see('TAP TO SEE TRIP WORKFLOW')
  await setOff(store)
  // Both hints contain these words, so one condition covers the two.
  await waitFor(() => !document.body.textContent!.includes('TAP TO'))
})

test('the map shows whether an ELD is connected', async () => {
  const { store } = await draw()
  // Matches the beginning of the label, so the rest of it may vary. The status is read from the
  // icon's character.
  const getMark = () => findShown('[aria-label^="Device status"]')[0].textContent
  expect(getMark()).toBe(cross)
  await setOff(store)
  expect(getMark()).toBe(check)
})

test('valid routing parameters are saved', async () => {
  const { store, getState } = await startPhoneWithDriver()
  const onConfirm = vi.fn()
  await drawScreen(
    store,
    <RoutingParameters startRouteCalculationOnConfirm onBack={vi.fn()} onConfirm={onConfirm} />,
  )
  await type('VEHICLE HEIGHT (feet)', '-13')
  await press('CONFIRM')
  await see('Vehicle height must be a non-negative number')
  await type('VEHICLE HEIGHT (feet)', '13.5')
  // Switching the units changes the label but doesn't convert the number: 13.5 typed as feet is
  // saved below as 13.5 with `metric: true`. The width was left empty and is saved as `null`.
  await press('Metric Units')
  await see('VEHICLE HEIGHT (m)')
  await press('CONFIRM')
  await waitFor(() => onConfirm.mock.calls.length)
  expect(getState().mapping.routingProfile).toMatchObject({
    vehicleHeight: 13.5,
    vehicleWidth: null,
    metric: true,
  })
})

test('the driver can start, pause, resume and retry the download of missing maps', async () => {
  const { mapping } = await draw()
  ;(mapping.sdk as NavigationEngine).takeMaps(createMissingMaps(3))
  // From here the test walks through consent, pause, resume, a failure for lack of space and a
  // retry, after which the dashboard is ready again.
  await press('START')
  await press('I AGREE')
  await press('PAUSE')
  await press('RESUME MAP DOWNLOAD')
  await press('RESUME')
  await see('There is insufficient storage space for map data.')
  await press('RETRY')
  await see('Ready to navigate')
})

const carrier = {
  isTripWorkflowEnabled: false,
  isNavigationEnabled: true,
  isMessagingEnabled: true,
}
/**
 * The part of the height that isn't room for the contents. Its 44 isn't scaled, unlike the 70 and
 * the room.
 */
const border = 70 * scaleFactor + 44
// The rows lie on both sides of each limit. With messaging, map and button need 506, and from 505
// down to 454 the button gives way. Without messaging 454 is enough, which is 52 less. At 453 the
// map goes too. A missing carrier counts like one without navigation.
test.each([
  [506, carrier, true, true],
  [505, carrier, true, false],
  [454, carrier, true, false],
  [453, carrier, false, false],
  [454, { ...carrier, isMessagingEnabled: false }, true, true],
  [900, { ...carrier, isNavigationEnabled: false }, false, true],
  [900, null, false, true],
])('the dashboard fits a height of %d for %o', (room, features, hasMap, canShowMessagingButton) => {
  const height = room * scaleFactor + border
  expect(chooseDashboard(height, features)).toEqual({ hasMap, canShowMessagingButton })
})

// 3700 seconds are 1 hour, 1 minute and 40 seconds, so 9:00pm becomes 10:01pm and the seconds are
// dropped. Three hours lead to midnight, where the date is added because the day has changed.
test.each([
  [3700, '10:01pm'],
  [3 * 3600, '1/2 12:00am'],
])('an arrival in %d seconds reads %s', (seconds, text) => {
  const now = Date.parse('2024-01-01T21:00:00-06:00')
  expect(formatArrival(now, seconds, 'US/Central')).toBe(text)
})

function createHos(timeAfter30MinuteBreakRemaining: number) {
  const now = Temporal.Now.instant()
  // Also true for negative values, so the violation has to be tested first below: -60 gives a
  // violation, 600 a warning and 28800 the normal level.
  const isNear = timeAfter30MinuteBreakRemaining < 1800
  return new HOS({
    updatedAt: now,
    hosRulesMode: 'FMCSA',
    vehicleType: 'property',
    dutyCycleType: '70/8',
    dutyStatus: 3,
    useType: 0,
    dutyStatusChangedAt: now,
    timeAfter30MinuteBreakRemaining,
    timeAfter30MinuteBreakWarningLevel:
      timeAfter30MinuteBreakRemaining < 0 ? 'violation' : isNear ? 'warning' : 'normal',
  })
}

test.each([
  [60, 'more than 8 hours without a break and in 1 minute you must'],
  [600, 'in 10 minutes'],
  [-60, 'You have driven over 8 hours'],
])('the break is announced with %d seconds left', (seconds, text) => {
  expect(describeBreak(createHos(seconds))?.text).toContain(text)
})

test('a dismissed break notice appears again before the next break', async () => {
  // Don't start a whole phone, because it would replace these hours with the driver's own.
  const store = createAppStore({} as Services)
  const { dispatch, getState } = store
  const hide = await drawHideable(store, <BreakNotice />)
  // Reports new hours with the given seconds left until the break. The other violations are spread
  // first, so that `hos` and `drivingBreakStatus` replace the old values and agree with each
  // other.
  const leave = (seconds: number) =>
    act(async () => {
      const hos = createHos(seconds)
      const drivingBreakStatus = hos.timeAfter30MinuteBreakWarningLevel
      dispatch({ type: UPDATE_HOS, ...getState().violations, hos, drivingBreakStatus })
    })
  await leave(600)
  await press('DISMISS')
  // 540 seconds belong to the same warning as 600, so the dismissal still holds.
  await leave(540)
  expect(document.body.textContent).not.toContain('VIOLATION WARNING')
  // Eight hours left bring the level back to normal. That ends the warning, and the next one
  // counts as new.
  await leave(8 * 3600)
  await leave(600)
  await see('HOURS OF SERVICE VIOLATION WARNING')

  await press('DISMISS')
  // The level returns to normal and to a warning while the notice is hidden. It must notice this
  // too and not stay dismissed.
  await hide(true)
  await leave(8 * 3600)
  await leave(600)
  await hide(false)
  await see('HOURS OF SERVICE VIOLATION WARNING')
})
