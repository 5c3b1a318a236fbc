// @vitest-environment happy-dom
import { END_CONNECT } from 'app/actions/device/types'
import { UPDATE_ELD_LOCATION } from 'app/actions/eld/types'
import { NAVIGATION_STARTED, UPDATE_NAV_INFO } from 'app/actions/mapping/types'
import { SET_CARRIER } from 'app/actions/profile/types'
import {
  autoArriveAtDestination,
  cancelActiveTask,
  completeTask,
  GEOFENCE_CLEAR,
  GEOFENCE_ENTER,
  SET_ACTIVE_WORKFLOW,
  SET_DRIVE_ROUTE,
  setTripQueue,
} from 'app/actions/tripWorkflow'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { Device, Vehicle } from 'app/models/ModelRegistry'
import { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import { RouteContext } from 'app/ui/navigation/RouteContext'
import { act, Profiler, type ReactNode, useState } from 'react'
import { testTripWorkflowConfigs } from 'simulation/testForms'
import { holdClock } from 'simulation/testing/clock'
import { driverActions } from 'simulation/testing/driverActions'
import { openTrip } from 'simulation/testing/openTrip'
import { drawScreen, findControls, getName, press, see, waitFor } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { ArrivalPopup } from './ArrivalPopup'
import { TaskBar } from './TaskBar'
import { TripPopup } from './TripPopup'
import { TripRouteNotice } from './TripRouteNotice'

/**
 * Does nothing until a `Route` is rendered, which puts its own setter here. Tests call it inside
 * `run`, since it changes React state.
 */
let cover = (_isCovered: boolean) => {}

/** Renders a route. `cover` puts another screen on top of it. */
function Route({ children }: { children: ReactNode }) {
  const [isCovered, setCovered] = useState(false)
  cover = setCovered
  const route = { isCovered, goBack: { current: undefined } }
  return <RouteContext value={route}>{children}</RouteContext>
}

/**
 * Opens a trip, prepares the store and draws the popups next to the task bar. The flag, the device
 * and the vehicle are dispatched before the first drawing, so the dashboard starts with trips
 * enabled and a truck connected.
 */
async function drawDashboard(values?: Parameters<typeof openTrip>[0]) {
  const trip = await openTrip(values)
  const { dispatch, getState, store } = trip
  const { carrier } = getState()
  dispatch({ type: SET_CARRIER, carrier: carrier!.clone({ featureFlags: ['trip_workflow'] }) })
  dispatch({ type: END_CONNECT, dev: new Device({ remoteId: 'eld-1' }), success: true })
  // The identifier matters: a later test uses a vehicle without one and gets an error when it
  // completes the drive.
  dispatch({ type: SET_VEHICLE, vehicle: new Vehicle({ remoteId: 'truck-1' }) })
  const exits = { onTrip: vi.fn(), onTripConfig: vi.fn(), onDVIR: vi.fn(), onTaskForm: vi.fn() }
  // Counts how often the popups are rendered. The task bar is outside the `Profiler`, so its own
  // updates aren't counted.
  const redraw = vi.fn()
  await drawScreen(
    store,
    <Route>
      <Profiler id="popups" onRender={redraw}>
        <TripPopup {...exits} mapShown />
        <ArrivalPopup />
        <TripRouteNotice />
      </Profiler>
      <section>
        <TaskBar
          inMotion={false}
          isItinerary={false}
          onTrip={exits.onTrip}
          onDownload={vi.fn()}
          onRoutingParams={vi.fn()}
          onCancel={vi.fn()}
        />
      </section>
    </Route>,
  )
  // Returns 'none' for a missing element, so a test can expect the absence of a popup in the same
  // way as a heading.
  const read = (selector: string) => document.querySelector(selector)?.textContent ?? 'none'
  return {
    ...trip,
    ...exits,
    redraw,
    /** Waits until the task bar and the popup show these texts. */
    expectToRead: (bar: string, popup: string) =>
      vi.waitFor(async () => {
        // Lets React apply pending updates before each attempt, because the store may have changed
        // since the last one.
        await act(async () => {})
        // Compares both texts at once, so a failure shows the bar and the popup together. The bar
        // has to contain its text, but the heading must match exactly.
        expect([read('section'), read('[role=heading]')]).toEqual([
          expect.stringContaining(bar),
          popup,
        ])
      }),
  }
}

/**
 * Awaits the change inside `act`, so that asynchronous actions finish and their updates are
 * rendered before the test goes on.
 */
const run = (change: () => unknown) => act(async () => void (await change()))

const toPickup = 'En route to pickup location at Bluestem Warehouse'
const toDropoff = 'En route to dropoff location at Cold Creek Grocers'

test('the dashboard guides the driver through a trip', async () => {
  const { dispatch, expectToRead, getTrip, ...screens } = await drawDashboard()
  // Kept before the active trip is removed, because the same trip is then queued and later made
  // active again.
  const started = getTrip()
  await run(() => dispatch({ type: SET_ACTIVE_WORKFLOW, workflow: null }))
  await run(() => dispatch(setTripQueue([started])))
  await expectToRead('Trip Received', 'You Got a New Trip!')
  await press('REVIEW YOUR TRIP')
  expect(screens.onTrip).toHaveBeenCalled()

  await run(() => dispatch({ type: SET_ACTIVE_WORKFLOW, workflow: started }))
  await expectToRead('Pre-trip', 'Trip Configuration')
  await press('START FORM')
  await waitFor(() => screens.onTripConfig.mock.calls.length)
  // The exit is a mock, so no form covers the dashboard. The popup is gone because the task has
  // become active, and canceling the task below brings it back.
  await expectToRead('Pre-trip', 'none')
  await run(() => dispatch(cancelActiveTask()))
  await expectToRead('Pre-trip', 'Trip Configuration')
  // Completes the task directly in the store, since the form itself isn't drawn here.
  await run(() => dispatch(completeTask('task-1')))
  await expectToRead('Pre-trip', 'Pre-trip Driver Vehicle\nInspection Report (DVIR)')
  await press('START INSPECTION')
  await waitFor(() => screens.onDVIR.mock.calls.length)
  await run(() => dispatch(completeTask('task-2')))
  await expectToRead('Get ready to drive to Bluestem Warehouse', 'Start Driving!')

  await press('START DRIVING')
  await expectToRead(toPickup, 'none')
  await run(() => dispatch({ type: GEOFENCE_ENTER, waypointId: 'wp-1' }))
  // Entering the geofence doesn't count as arrival. The bar still shows the drive until the driver
  // confirms.
  await expectToRead(toPickup, 'Arrived at Bluestem Warehouse?')
  await press('I HAVE ARRIVED')
  await expectToRead('At Pickup', 'Finished Loading')
  await press('START FORM')
  await waitFor(() => screens.onTaskForm.mock.calls.length)
  await run(() => dispatch(completeTask('task-4')))
  await expectToRead('At Pickup', 'Departed')
  await run(() => dispatch(completeTask('task-5')))
  await expectToRead('Get ready to drive to Cold Creek Grocers', 'Start Driving!')

  await press('START DRIVING')
  await expectToRead(toDropoff, 'none')
  // Automatic arrival skips the question and leads straight to the first task at the stop.
  await run(() => dispatch(autoArriveAtDestination()))
  await expectToRead('At Dropoff', 'Empty')
  await run(() => dispatch(completeTask('task-7')))
  await expectToRead('Trip Complete', 'End Trip')
  await press('END TRIP')
  await expectToRead('No Active or Upcoming Trips', 'none')
})

test('the prompt to drive adapts if the truck moves, loses its module or is already at the stop', async () => {
  const { dispatch, expectToRead, redraw, record } = await drawDashboard()
  await run(() => dispatch(completeTask('task-1')))
  await run(() => dispatch(completeTask('task-2')))
  await expectToRead('Get ready', 'Start Driving!')
  redraw.mockClear()
  // Moves the truck along a meridian by changing just its latitude.
  const moveOn = (latitude: number) =>
    run(() =>
      dispatch({ type: UPDATE_ELD_LOCATION, latitude, longitude: -94, hrLatitude: latitude }),
    )
  await moveOn(39)
  redraw.mockClear()
  await moveOn(39.1)
  // The first move may redraw the popups, because a location appears. From 39 to 39.1 nothing
  // changes that they show, so a redraw would mean that they depend on the raw position.
  expect(redraw).not.toHaveBeenCalled()

  await run(() => dispatch({ type: GEOFENCE_ENTER, waypointId: 'wp-1' }))
  // The truck is at the stop before the drive was started, so the prompt offers to complete the
  // drive instead of starting it.
  await expectToRead('Get ready', 'Complete Drive')
  expect(document.body.textContent).not.toContain('Need Vehicle Connection')
  await run(() => dispatch({ type: SET_VEHICLE, vehicle: null }))
  await see('Need Vehicle Connection to Drive')
  // Without a vehicle the notice about the connection takes the place of the button.
  expect(findControls().map(getName)).not.toContain('COMPLETE DRIVE')
  // A vehicle without an identifier brings the button back, but pressing it fails, and the driver
  // sees the reason.
  await run(() => dispatch({ type: SET_VEHICLE, vehicle: new Vehicle() }))
  await press('COMPLETE DRIVE')
  await see('no current vehicle')
  await press('DISMISS')

  // Starts the drive with a recorded action instead of the button. The truck is still inside the
  // geofence, so the question about arrival follows at once.
  await run(() => record('D1', driverActions['START DRIVING to wp-1']))
  await expectToRead(toPickup, 'Arrived at Bluestem Warehouse?')
  await press('Close')
  await run(() => dispatch({ type: GEOFENCE_CLEAR }))
  await run(() => dispatch({ type: GEOFENCE_ENTER, waypointId: 'wp-1' }))
  // The driver has closed the question, so leaving the geofence and entering it again must not
  // repeat it.
  await expectToRead(toPickup, 'none')
})

test('the time of arrival is in the time zone of the stop', async () => {
  holdClock('2024-01-16T12:00:00-06:00')
  const { dispatch, expectToRead, getState, getTrip } = await drawDashboard()
  // Puts the carrier two hours behind the offset of the held clock, so that a time in the wrong
  // zone would be noticed.
  const carrier = getState().carrier!.clone({ timezone: 'America/Los_Angeles' })
  await run(() => dispatch({ type: SET_CARRIER, carrier }))
  for (const task of ['task-1', 'task-2']) await run(() => dispatch(completeTask(task)))
  const route = { totalTravelDuration: 5400, totalTravelDistance: null, routeError: null }
  await run(() => dispatch({ type: SET_DRIVE_ROUTE, workflow: getTrip(), stepIndex: 1, route }))
  // 5400 seconds after noon is 1:30pm at the stop. In the carrier's zone it would be 11:30am.
  await see('1h 30min1:30pm')
  await press('START DRIVING')
  await expectToRead(toPickup, 'none')
  await run(() => {
    dispatch({ type: NAVIGATION_STARTED })
    dispatch({ type: UPDATE_NAV_INFO, timeToDest: 3600 })
  })
  // Once navigation runs, its 3600 seconds replace the 5400 of the calculated route, and noon
  // becomes 1:00pm.
  await see('1h 0min1:00pm')
})

test('a form is offered again if something else took the driver away from it', async () => {
  const { expectToRead, onTripConfig } = await drawDashboard()
  await press('START FORM')
  await waitFor(() => onTripConfig.mock.calls.length)
  // Another screen covers the dashboard and goes away without the form being completed. The task
  // must not stay active, or its popup wouldn't return.
  await run(() => cover(true))
  await expectToRead('Pre-trip', 'none')
  await run(() => cover(false))
  await expectToRead('Pre-trip', 'Trip Configuration')
})

test("a task without fields is completed right away, and a task that can't be shown is skipped", async () => {
  // A valid form whose single page has no fields, so there is nothing for the driver to fill in.
  const template = '<Form title="A" totalPages="1"><Page pageNumber="1"/></Form>'
  // The first two tasks have nothing to fill in. The third names a form but has no template, and
  // the fourth has an unknown type.
  const tasks = [
    { type: 'form' },
    { type: 'form', properties: { name: 'sent', template, autosubmit: true } },
    { type: 'form', properties: { name: 'faulty' } },
    { type: 'of a later version' },
  ].map((values, index) => {
    const title = `Task ${index}`
    const common = { id: `${index}`, title, required: true, displayCategory: 'trip' }
    return new TripWorkflowTask({ ...common, ...values })
  })
  const { expectToRead, getState, getTrip, onTaskForm } = await drawDashboard({
    config: testTripWorkflowConfigs.Config1.clone({ tasks }),
  })
  for (const title of ['Task 0', 'Task 1']) {
    await expectToRead('Pre-trip', title)
    await press('START FORM')
  }
  // The properties of the task are recorded with its completion, even though no form was opened.
  expect(getTrip().state!.findTaskEvent('1', null)!.properties).toMatchObject({ name: 'sent' })
  for (const title of ['Task 2', 'Task 3']) {
    await expectToRead('Pre-trip', title)
    await press('START FORM')
    await see(`This phone cannot show the task "${title}".`)
    // Dismissing the message moves the trip on to the next task, so a task that can't be shown
    // doesn't block the driver.
    await press('DISMISS')
  }
  await expectToRead('Get ready', 'Start Driving!')
  // A skipped task must not remain active, or the prompts that follow would be held back.
  expect(getState().tripWorkflow.activeTaskId).toBeNull()
  expect(onTaskForm).not.toHaveBeenCalled()
})

test('the driver is warned once that there is no route, and again after starting the drive', async () => {
  const { dispatch, expectToRead, getTrip } = await drawDashboard()
  for (const task of ['task-1', 'task-2']) await run(() => dispatch(completeTask(task)))
  // Reports the result of a route calculation for the current trip. `null` stands for one without
  // an error.
  const calculate = (routeError: string | null) => {
    const route = { totalTravelDuration: null, totalTravelDistance: null, routeError }
    return run(() => dispatch({ type: SET_DRIVE_ROUTE, workflow: getTrip(), stepIndex: 1, route }))
  }
  const notice = 'Unable to generate route information'
  await calculate('no routes found')
  await see(notice)
  await press('DISMISS')
  await waitFor(() => !document.body.textContent.includes(notice))
  await calculate('no routes found')
  // Waits until the dashboard has settled, so that the missing dialog isn't just one that hasn't
  // appeared yet.
  await expectToRead('Get ready', 'Start Driving!')
  expect(document.querySelector('[role=dialog]')).toBeNull()
  await press('START DRIVING')
  await see(notice)
  await press('DISMISS')
  // A calculation without an error ends the dismissal, so the same error is announced again
  // afterwards.
  await calculate(null)
  await calculate('no routes found')
  await see(notice)
})
