/*
 * Runs actions through the root reducer, without a store or a database, and checks the state that
 * results. One test reads the values that forms can use, one opens and ends a task form, and one
 * follows a calculated route while its trip moves from the queue to being driven. The order of the
 * actions matters, because each one works on the state that the previous one left.
 */
import { UPDATE_ELD_LOCATION } from 'app/actions/eld/types'
import { SET_CARRIER } from 'app/actions/profile/types'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { openForm } from 'app/models/forms/ActiveForm'
import { Carrier, type TripWorkflow, TripWorkflowForm, Vehicle } from 'app/models/ModelRegistry'
import { rootReducer } from 'app/reducers'
import type { State } from 'app/types'
import { continueTrip, createTripAfter, driverActions } from 'simulation/testing/driverActions'
import { accept, withFuelStop } from 'simulation/testing/tripPlans'
import { expect, test, vi } from 'vitest'
import {
  getTripFormExecutionContext,
  SET_ACTIVE_WORKFLOW,
  SET_DRIVE_ROUTE,
  setTaskFormCurrentPage,
  setTripQueue,
  TASK_ENDED,
  TASK_STARTED,
} from '.'

/**
 * Starting from undefined makes the reducers begin with their initial state, so no test depends on
 * what another one did.
 */
const reduce = (...actions: { type: string }[]) =>
  actions.reduce<State | undefined>(rootReducer, undefined)!

test('forms can use the values of phone, carrier, truck and location', () => {
  // This instant is 22:04:05 of the previous day in Detroit, so a date taken from UTC would fail.
  // The offset is still -05:00, because daylight saving time starts a few hours later. Timers stay
  // real, as only `Date` is replaced.
  vi.useFakeTimers({ now: Date.parse('2024-03-10T03:04:05.6Z'), toFake: ['Date'] })
  vi.stubEnv('TZ', 'America/Detroit')
  const carrier = new Carrier({ timezone: 'US/Central', name: 'C' })
  const vehicle = new Vehicle({ cmvPowerUnitNumber: 'T7', vehicleMiles: 12 })
  const known = [
    { type: SET_CARRIER, carrier },
    { type: SET_VEHICLE, vehicle },
    { type: UPDATE_ELD_LOCATION, latitude: 41.51, longitude: -90.25 },
  ]
  const context = getTripFormExecutionContext(reduce(...known))
  // The carrier's clock is an hour behind the phone's, so both zones must be applied separately.
  // The latitude's fraction of 0.51 degrees is 30.6 minutes, or 30'36", and the negative longitude
  // becomes 90°15'0"W.
  expect(context).toMatchObject({
    date: '2024-03-09',
    time: '22:04:05',
    timezone_offset: '-05:00',
    timezone: 'US/Eastern',
    carrier: { time: '21:04:05', timezone_offset: '-06:00', timezone: 'US/Central' },
    location: { latitude: 41.51, coords_string: `41°30'36"N 90°15'0"W` },
    vehicle: { odometer: '12.0', object_ref: { displayName: 'T7', type: 'Vehicle' } },
  })
  // `toMatchObject` ignores additional properties, so the absence of this one needs its own check.
  expect(context).not.toHaveProperty('logger')

  // A latitude that isn't a number must also remove the coordinates of the earlier valid location,
  // otherwise a form would show an outdated place.
  const lost = { type: UPDATE_ELD_LOCATION, latitude: 'X' }
  const { location } = getTripFormExecutionContext(reduce(...known, lost))
  expect(Object.keys(location)).toEqual(['description', 'jurisdiction'])
})

test('only the current task can end', () => {
  const template = '<Form title="A" totalPages="1"><Page pageNumber="1"/></Form>'
  const activeForm = openForm(TripWorkflowForm.fromConfig({ name: 'a', template }), {})
  const started = { type: TASK_STARTED, taskId: 't1', activeForm }
  // Starts `t1` again in a fresh state for each call, so the first check can't influence the
  // second.
  const end = (taskId: string) =>
    reduce(started, { type: TASK_ENDED, taskId } as { type: string }).tripWorkflow.activeForm
  expect(end('t2')).toBe(activeForm)
  expect(end('t1')).toBeNull()
  // The template has one page, so page 2 is the first invalid one.
  expect(() => reduce(started, setTaskFormCurrentPage(2))).toThrow(
    'Task form current page 2 is out of valid range of [1, 1].',
  )
})

test('the calculated route of a drive is kept until the plan changes', () => {
  const trip = createTripAfter('Inspection')
  const route = { totalTravelDuration: 600, totalTravelDistance: 9000, routeError: null }
  // The route is stored while the trip still waits in the queue. Index 3 counts steps of every
  // type, and here it is the second drive.
  const known = [
    setTripQueue([trip]),
    { type: SET_DRIVE_ROUTE, workflow: trip, stepIndex: 3, route },
  ]
  // Activates the given version of the trip and then delivers the old queue again. The queue must
  // end up empty, because the trip is already being driven.
  const getRoutes = (workflow: TripWorkflow) => {
    const { activeWorkflow, tripQueue } = reduce(
      ...known,
      { type: SET_ACTIVE_WORKFLOW, workflow } as { type: string },
      setTripQueue([trip]),
    ).tripWorkflow
    expect(tripQueue).toEqual([])
    // A drive without a route stays in the list as null, while `[]` makes the other steps
    // disappear.
    return activeWorkflow!.progress!.steps.flatMap(step =>
      step.type === 'drive' ? step.route : [],
    )
  }
  expect(getRoutes(continueTrip(trip, driverActions['START DRIVING to wp-1']))).toEqual([
    null,
    route,
  ])
  // The fuel stop splits the plan into three drives, so a route found for the old step 3 can't be
  // carried over.
  expect(getRoutes(continueTrip(trip, accept(withFuelStop)))).toEqual([null, null, null])
})
