// @vitest-environment happy-dom
import { setCoDriver } from 'app/actions/coDriverInformation'
import { maybeCreateDailyLog, saveTripHeader } from 'app/actions/dailyLog'
import { END_CONNECT } from 'app/actions/device/types'
import { setCurrentDutyStatus } from 'app/actions/eld'
import { completeTask, startTask, updateActiveTripWorkflow } from 'app/actions/tripWorkflow'
import { SET_ACTIVE_WORKFLOW } from 'app/actions/tripWorkflow/types'
import { push } from 'app/actions/ui/dashboardNavigation'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { addDays } from 'app/core/time/days'
import { Device, Vehicle } from 'app/models/ModelRegistry'
import { DashboardNavigator } from 'app/ui/screens/dashboard/Navigator'
import { act } from 'react'
import { testTripWorkflowConfigs } from 'simulation/testForms'
import { driverActions } from 'simulation/testing/driverActions'
import { openTrip } from 'simulation/testing/openTrip'
import {
  drawScreen,
  findControls,
  getName,
  press,
  see,
  type,
  waitFor,
} from 'simulation/testing/screen'
import { expect, test } from 'vitest'

const { Config1 } = testTripWorkflowConfigs
/**
 * Its number differs from the PL-101 that a test below puts in the log, so the screen shows which
 * of the two it uses.
 */
const truck = new Vehicle({ remoteId: 'truck-1', cmvPowerUnitNumber: '12' })

/**
 * Opens a trip and draws the dashboard, then returns openTrip's tools together with the helpers
 * below.
 */
async function drawTrip(values?: Parameters<typeof openTrip>[0]) {
  const trip = await openTrip(values)
  const { dispatch, getState, store } = trip
  // Waits inside act, so React has drawn the result of the change before the test looks at the
  // screen.
  const run = (change: () => unknown) => act(async () => void (await change()))
  // The log must exist before the configuration opens, because that screen shows no form without
  // it. The date is today's in Chicago, not in the time zone of the machine.
  await dispatch(maybeCreateDailyLog(String(Temporal.Now.plainDateISO('America/Chicago'))))
  const draw = () => drawScreen(store, <DashboardNavigator />)
  const close = await draw()
  return {
    ...trip,
    run,
    // Draws again with the same store. Component state is lost, so only what the form put into the
    // store when it closed can come back.
    recreateWindow: async () => {
      await close()
      await draw()
    },
    open: (route: 'TripWorkflow' | 'WorkflowTripConfiguration') => run(() => dispatch(push(route))),
    // Connects the device and then sets the truck, which is what the screens read as the connected
    // vehicle.
    getIn: () =>
      run(() => {
        dispatch({ type: END_CONNECT, dev: new Device({ remoteId: 'eld-1' }), success: true })
        dispatch({ type: SET_VEHICLE, vehicle: truck })
      }),
    // The last route of the stack is the screen that the driver sees.
    getRoute: () => getState().nav.dashboard.routes.at(-1)!.routeName,
  }
}

test('without a map, the driver confirms the arrival, which requires a connected truck', async () => {
  const { dispatch, getIn, getTrip, open, run } = await drawTrip()
  await open('TripWorkflow')
  await press('START Trip Configuration')
  await see('You cannot perform this task without a connected vehicle.')
  await press('OK')
  // Completes both tasks through the store, without their forms, so that the trip reaches the
  // drive and offers ARRIVED.
  for (const task of ['task-1', 'task-2']) await run(() => dispatch(completeTask(task)))
  await press('ARRIVED')
  await see('You cannot confirm your arrival at a stop without a connected vehicle.')
  await press('OK')
  // The refused press must leave the trip on the drive, which has index 1.
  expect(getTrip().progress!.activeStepIndex).toBe(1)

  await getIn()
  await press('ARRIVED')
  await see('Have you arrived at Bluestem Warehouse?')
  await press('YES')
  // This task belongs to the stop, so the press also shows that the arrival was accepted.
  await press('START Finished Loading')
  await see('STEP 1 OF 2')
  await press('CANCEL')
  await press('VIEW DETAILS: Bluestem Warehouse')
  await see('Along the north fence')
})

test('a question closes once the co-driver has answered it', async () => {
  const { dispatch, getIn, open, record, run } = await drawTrip()
  await open('TripWorkflow')
  for (const task of ['task-1', 'task-2']) await run(() => dispatch(completeTask(task)))
  await getIn()
  await press('ARRIVED')
  await see('Have you arrived at Bluestem Warehouse?')
  // These two events reach the trip without a press on this screen, while the question is still
  // open.
  await run(() => record('D1', driverActions['START DRIVING to wp-1']))
  await run(() => record('A1', driverActions['ARRIVED at wp-1']))
  // The arrival moves the trip to another step. getPlace then differs from the place stored with
  // the question, and the prompt goes away unanswered.
  await waitFor(() => !findControls().map(getName).includes('YES'))
})

test("a driver can continue without a task that the phone can't show", async () => {
  // The trip gets a single task of type 'photo', which the phone has no form for. It isn't tied to
  // a waypoint, so it is offered before the drive.
  const tasks = [Config1.findTask('task-4')!.clone({ atWaypointIds: [], type: 'photo' })]
  const { open } = await drawTrip({ config: Config1.clone({ tasks }) })
  await open('TripWorkflow')
  await press('START Finished Loading')
  await see('This phone cannot show the task "Finished Loading". You can go on without it.')
  await press('DISMISS')
  // The button is only there if dismissing the notice let the trip go on to the drive.
  await press('ARRIVED')
})

test('the driver can search for a form to report an issue', async () => {
  const { getRoute, getState, open } = await drawTrip()
  await open('TripWorkflow')
  await press('START NEW FORM')
  // Letters are left out on purpose: the search must still find the breakdown form.
  await type('SEARCH FORM', 'brkdwn')
  await press('Search')
  // The search result is taken to be the last control on the screen. A control drawn after it
  // would be pressed instead.
  const [form] = findControls().map(getName).slice(-1)
  await press(form!)
  await waitFor(() => getRoute() === 'WorkflowTaskForm')
  // A form that the driver picks becomes the active task, just like a task of the trip.
  expect(getState().tripWorkflow.activeTaskId).toBe('report-breakdown')
})

test('the list of forms closes when its trip is canceled, and stays closed on the next trip', async () => {
  const { dispatch, open, run, saveTrip } = await drawTrip()
  await open('TripWorkflow')
  await press('START NEW FORM')
  // Cancels the trip while the list is open, as the office could do.
  await run(() => dispatch(updateActiveTripWorkflow(updater => updater.setStatusCanceled())))
  await see("You don't currently have any trips.")
  const workflow = await saveTrip({ status: 'ACTIVE' })
  // Saving alone doesn't show the new trip. This makes it the active one, and the button must then
  // be within reach again.
  await run(() => dispatch({ type: SET_ACTIVE_WORKFLOW, workflow }))
  await press('START NEW FORM')
})

test('during a trip, the next one is listed as planned', async () => {
  const { open, reload, run, saveTrip } = await drawTrip()
  // The second trip gets its own id, so it is added beside the active one. The reload brings it
  // into the store before the screen opens.
  await run(() => saveTrip({ remoteId: 'trip-2' }))
  await run(reload)
  await open('TripWorkflow')
  await press('PLANNED TRIPS')
  await see('Bluestem Warehouse')
})

test('a trip starts with the connected truck, not with the latest one in the log', async () => {
  const { dispatch, getIn, open, run } = await drawTrip()
  // A truck that was searched for, not connected. The log can name it while the store has no
  // connected vehicle.
  const choice = {
    vehicleType: 'searched' as const,
    vehicle: new Vehicle({ cmvPowerUnitNumber: 'PL-101' }),
  }
  await run(() => dispatch(setCurrentDutyStatus(4, true, null, 'Ames', null, choice)))
  // Looks the field up again on each call, because its value changes when the truck connects.
  const getTruck = () =>
    findControls('input').find(field => getName(field) === 'CMV POWER UNIT NUMBER')
  await open('WorkflowTripConfiguration')
  // Nothing is connected yet, so the form falls back on the log's truck.
  expect(getTruck()).toHaveProperty('value', 'PL-101')
  await getIn()
  // The form is still open, so this also shows that the field follows the connection.
  expect(getTruck()).toHaveProperty('value', '12')
})

test('a trip configuration confirmed after midnight only changes the log of the new day', async () => {
  const { dispatch, getRoute, getState, open, run } = await drawTrip()
  // Kept from before the change of day, for the comparisons at the end.
  const { today } = getState().dailyLogs
  await open('WorkflowTripConfiguration')
  await type('SHIPPING DOCUMENT/BILL OF LADING', 'BOL 777')
  await type('TRAILER NUMBER 1', '53-7')
  // Starts the next day's log while the form is open. The typed entries must survive this,
  // although the form now gets another log.
  await run(() => dispatch(maybeCreateDailyLog(addDays(today!.date, 1))))
  await press('SUBMIT')
  await waitFor(() => getRoute() === 'Dashboard')
  const { all } = getState().dailyLogs
  // The older log comes first and keeps its trailers. Only the new day's log has 53-7.
  expect(all.map(log => log.trailerInfo)).toEqual([today!.trailerInfo, '53-7'])
  // Compares the whole log, so a change to any other part of the old day would fail too.
  expect(all[0]).toEqual(today)
})

test('entries in the trip configuration are still there in a new window', async () => {
  const { dispatch, getIn, getRoute, getState, recreateWindow, open, run } = await drawTrip()
  const coDriver = { remoteId: 'd2', firstName: 'Bo', lastName: 'Ray', email: 'b@x' }
  await getIn()
  // The draft is kept for a started task. Without this, the entries would be gone in the new
  // window.
  await run(() => dispatch(startTask('task-1')))
  await open('WorkflowTripConfiguration')
  await type('SHIPPING DOCUMENT/BILL OF LADING', 'B1')
  // Leaves one more trailer field than at the start, so the draft must bring back the number of
  // fields as well as their text.
  for (const control of ['ADD A TRAILER', 'ADD A TRAILER', 'REMOVE TRAILER 1']) await press(control)
  await type('TRAILER NUMBER 1', '53-7')
  // The co-driver isn't a form value, so this shows that the draft and the saved header include it
  // too.
  await run(() => dispatch(setCoDriver(coDriver)))
  await recreateWindow()
  // This field exists in the new window only if the draft restored both trailers.
  await type('TRAILER NUMBER 2', '53-8')
  await press('SUBMIT')
  await waitFor(() => getRoute() === 'Dashboard')
  const header = { coDriver, shippingInfo: 'B1', trailerInfo: '53-7 53-8' }
  expect(getState().dailyLogs.today).toMatchObject(header)
})

/** Opens the configuration of a trip that asks for these parts of the log's header again. */
async function drawConfiguration(reset_fields: string[]) {
  // The names are spelled as in the trip's own data. The form reads them as resetFields.
  const properties = { form_name: 'Header', reset_fields }
  // Only task-1 is replaced. The other tasks stay as the shared configuration has them.
  const tasks = Config1.tasks.map(task =>
    task.id === 'task-1' ? task.clone({ properties }) : task,
  )
  const trip = await drawTrip({ config: Config1.clone({ tasks }) })
  const { dispatch, getIn, getState, open, run } = trip
  const { today } = getState().dailyLogs
  const coDriver = { remoteId: 'd2', firstName: 'Bo', lastName: 'Ray', email: 'b@x' }
  const header = { shippingInfo: 'B1', trailers: ['53-1'], coDriver }
  // The header is filled before the screen opens, because the form copies its starting values only
  // once. A field that turns up empty was therefore emptied by the reset.
  await run(() => dispatch(saveTripHeader(today!.date, header)))
  await getIn()
  await run(() => dispatch(startTask('task-1')))
  await open('WorkflowTripConfiguration')
  return trip
}

test('a trip can ask for a new shipping document', async () => {
  // The log already holds B1, so the error below can only come from the reset.
  await drawConfiguration(['shipping_info'])
  await press('SUBMIT')
  await see('Shipping document information is required.')
})

test('a trip can ask for parts of the header again, and receives what was confirmed', async () => {
  const { getRoute, getState, getTrip } = await drawConfiguration(['trailer_info', 'codriver'])
  await see('Not recorded until you press SUBMIT')
  // The reset left one empty trailer field, and the validator refuses its 0 characters. Nothing is
  // saved yet.
  await press('SUBMIT')
  await see('Trailer number must be between 1 and 10 characters with no spaces.')
  await type('TRAILER NUMBER 1', '53-9')
  await press('SUBMIT')
  await waitFor(() => getRoute() === 'Dashboard')
  // The co-driver wasn't chosen again, so confirming removes Bo from the log.
  expect(getState().dailyLogs.today).toMatchObject({ trailerInfo: '53-9', coDriver: null })
  const event = getTrip().state!.findTaskEvent('task-1', null)
  const { responses } = event!.properties as unknown as { responses: Record<string, unknown>[] }
  // The last column compares each answer with the log as it was when the screen opened. B1 is
  // unchanged and so pristine, while the trailer went from 53-1 to 53-9 and the co-driver from Bo
  // to nobody. The order of the rows counts as well.
  expect(responses.map(({ name, value, pristine }) => [name, value, pristine])).toEqual([
    ['has_co_driver', false, false],
    ['co_driver.id', null, false],
    ['co_driver.first_name', null, false],
    ['co_driver.last_name', null, false],
    ['co_driver.email', null, false],
    ['shipping_info', 'B1', true],
    ['trailer_info', '53-9', false],
    ['source_sequence_no', expect.any(Number), false],
  ])
})
