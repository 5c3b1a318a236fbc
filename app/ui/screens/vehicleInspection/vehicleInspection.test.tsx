// @vitest-environment happy-dom
import { UPDATE_ELD_LOCATION } from 'app/actions/eld/types'
import { changeUser, setUser } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { startTrip, TASK_STARTED } from 'app/actions/tripWorkflow'
import { SET_VEHICLE } from 'app/actions/vehicle/types'
import { signDVIRAsMechanic } from 'app/actions/vehicleInspection'
import type { ActiveForm } from 'app/models/forms/ActiveForm'
import { DVIR, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { TripWorkflowDVIR } from 'app/models/tripWorkflow/TripWorkflowTask'
import { DVIRSignature } from 'app/models/vehicleInspection/DVIRParts'
import { act } from 'react'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { drawSignature, picture } from 'simulation/testing/drawSignature'
import { loseResponse } from 'simulation/testing/faults'
import { openInspections, signature } from 'simulation/testing/inspections'
import { startLoggedInPhone } from 'simulation/testing/office'
import {
  drawScreen,
  findControls,
  getName,
  press,
  see,
  type,
  waitFor,
} from 'simulation/testing/screen'
import { expect, onTestFinished, test, vi } from 'vitest'
import { VehicleInspectionNavigator } from './Navigator'

/** Opens the inspections of a driver who has connected a truck and saved a signature. */
async function startInspections() {
  const phone = await startLoggedInPhone()
  const { dispatch, getState, server } = phone
  // The first truck gets connected below, and the second stays free for tests that switch trucks.
  const [truck, otherTruck] = server.db.vehicles
    .all()
    .map(vehicle => Vehicle.fromBackend(vehicle, getState().carrier!))
  // The reading has two decimals on purpose: the form and the uploaded report must both show it as
  // 188204.3, rounded to one.
  dispatch({ type: SET_VEHICLE, vehicle: truck.clone({ vehicleMiles: 188_204.26 }) })
  // A new report takes its location text from the ELD, so the form can be continued without
  // typing. The first test looks for the same text and latitude in the uploaded report.
  dispatch({
    type: UPDATE_ELD_LOCATION,
    locationDescription: 'MO Kansas City',
    latitude: 39.1,
    longitude: -94.58,
  })
  // With a saved signature, a test can press FINISH on SignDVIR without drawing one first.
  dispatch(setUser(getState().user!.clone({ signatureData: picture })))
  await drawScreen(phone, <VehicleInspectionNavigator />)

  /** Presses the button, and waits for the screen that it opens. */
  const go = async (button: string, route: string) => {
    await press(button)
    // Compares the top route in the store, so this works for going back as well as forward. Where
    // a warning or a dialog keeps the screen open, tests use `press` instead, because this wait
    // would never be met.
    await waitFor(
      () => getState().nav.vehicleInspection.routes.at(-1)!.routeName === route,
      `the screen ${route}`,
    )
  }
  // Syncs nothing but the reports, inside `act` so that the resulting state changes are rendered
  // before the test goes on.
  const upload = () => act(async () => dispatch(forceSync([SyncResources.UPLOAD_DVIRS])))
  // Reads what the simulated server holds, not the phone's own copies.
  const getReports = () => server.db.dvirs.all().map(({ payload }) => payload)
  // Starts and ends on CreateDVIR, so a test can call it twice in a row.
  const pickTruck = async ({ cmvPowerUnitNumber }: Vehicle) => {
    await go('Vehicle: ', 'SearchForVehicle')
    await type('SEARCH VEHICLES', cmvPowerUnitNumber!)
    await press('Search')
    await press(`Power Unit Number: ${cmvPowerUnitNumber}`)
    await go('CONFIRM', 'CreateDVIR')
  }
  return { ...phone, truck, otherTruck, go, pickTruck, upload, getReports }
}

/**
 * The whole name must match, and there is no waiting: call it once the screen has settled.
 */
const isOffered = (name: string) => findControls().some(control => getName(control) === name)
/** Waits for the report whose row contains the text, and returns the row's full name. */
const findRow = (text: string) =>
  waitFor(
    () =>
      findControls()
        .map(getName)
        .find(name => name.includes(text)),
    `the report with ${text}`,
  )
/**
 * The cast hides that the result is undefined if no field has this name; reading its `value` then
 * throws and fails the test.
 */
const getField = (name: string) =>
  findControls('input, textarea').find(field => getName(field) === name) as HTMLInputElement

test('an inspection without defects needs no typing if the truck and signature are known', async () => {
  const { go, upload, getReports } = await startInspections()
  await go('NEW', 'CreateDVIR')
  await go('CONTINUE', 'ReviewVehicleDVIRs')
  await go('CONTINUE', 'CheckDefects')
  await go('CONTINUE', 'SignDVIR')
  // Without defects, FINISH leads straight to the history. With defects it asks for confirmation
  // first, as a later test shows.
  await go('FINISH', 'DVIRHistory')
  await see('No Defects')
  await upload()
  // A report without defects is resolved as soon as it's signed, while one with defects waits for
  // a review.
  expect(getReports()).toMatchObject([
    {
      status: 'RESOLVED',
      location_description: 'MO Kansas City',
      latitude: 39.1,
      vehicle: { odometer: 188204.3 },
      reporting_signature: { image_data: `data:image/png;base64,${picture}` },
    },
  ])
})

test('the driver can continue offline after warnings about missing trucks and reports', async () => {
  const { go, server, truck } = await startInspections()
  // Makes the truck search and the search for earlier reports fail, so both screens have to fall
  // back on what the phone has stored. Each must warn the driver but still let them continue.
  for (const field of ['vehicles(', 'dvirs(']) loseResponse(server, field)
  await go('NEW', 'CreateDVIR')
  await go('Vehicle: ', 'SearchForVehicle')
  await type('SEARCH VEHICLES', truck.cmvPowerUnitNumber!)
  await press('Search')
  await see('contains locally stored vehicle information only')
  await press('CLOSE')
  await go('BACK', 'CreateDVIR')
  await go('CONTINUE', 'ReviewVehicleDVIRs')
  await see('contains locally stored reports only')
  await press('CLOSE')
  await go('CONTINUE', 'CheckDefects')
})

test('CONTINUE adds a trailer number that was only typed, if it is valid', async () => {
  const { go } = await startInspections()
  await go('NEW', 'CreateDVIR')
  await go('CONTINUE', 'ReviewVehicleDVIRs')
  await go('CONTINUE', 'CheckDefects')
  await press('ADD A TRAILER')
  // The space makes "T 2" invalid, so the first CONTINUE stays on the screen and is a plain
  // `press`. "T2" passes, and the same button then adds it and moves on.
  await type('NEW TRAILER NUMBER', 'T 2')
  await press('CONTINUE')
  await see('Trailer number must be between 1 and 10 characters with no spaces.')
  await type('NEW TRAILER NUMBER', 'T2')
  await go('CONTINUE', 'SignDVIR')
  await see('T2')
})

// Both ways of closing the defects follow the same course. The first value is the label that the
// mechanic presses, the second the resolution that the server must receive.
test.each([
  ['Defects are corrected', 'DEFECTS_CORRECTED'],
  ['Defects do not need be corrected', 'DEFECTS_SAFE'],
])('defects are reported, reviewed and accepted on one phone: %s', async (reason, resolution) => {
  const { go, getState, upload, getReports } = await startInspections()
  await go('NEW', 'CreateDVIR')
  await go('CONTINUE', 'ReviewVehicleDVIRs')
  await go('CONTINUE', 'CheckDefects')
  await go('Add Vehicle Defect', 'AddTractorDefects')
  await go('Horns', 'AddDefect')
  // Empty remarks have 0 characters, below the minimum of 4, so the defect isn't added. "Worn",
  // typed for the trailer further down, has exactly 4 and passes.
  await press('ADD')
  await see('Defect remarks must be between 4 and 500 characters.')
  await type('REMARKS', 'Both silent')
  await go('ADD', 'AddTractorDefects')
  await go('BACK', 'CheckDefects')
  await press('ADD A TRAILER')
  // The spaces around the number are trimmed: the report must contain "t-1".
  await type('NEW TRAILER NUMBER', ' t-1 ')
  await press('Add trailer')
  await go('Add Trailer Defect, t-1', 'AddTrailerDefects')
  await go('Tires', 'AddDefect')
  await type('REMARKS', 'Worn')
  await go('ADD', 'AddTrailerDefects')
  await go('BACK', 'CheckDefects')
  await press('ADD A TRAILER')
  // Duplicates are found regardless of case, so "T-1" clashes with "t-1".
  await type('NEW TRAILER NUMBER', 'T-1')
  await press('Add trailer')
  await see('Trailer number already exists.')

  // The driver hits the wrong row by accident.
  await press('REMOVE TRAILER t-1')
  // Undoing must bring back the trailer's defect along with the trailer. The uploaded report below
  // proves it, as Tires still belongs to t-1.
  await press('UNDO')
  await go('CONTINUE', 'SignDVIR')
  // Defects make FINISH ask for confirmation. Cancelling must leave the report unsent and the
  // button usable, so the second attempt can succeed.
  await press('FINISH')
  await press('CANCEL')
  await press('FINISH')
  await go('CONFIRM', 'DVIRHistory')
  await upload()
  expect(getReports()).toMatchObject([
    {
      status: 'PENDING_SUPPORT_REVIEW',
      trailers: [{ unit_number: 't-1' }],
      defects: [
        { unit: 'Horns', notes: 'Both silent', trailer: null },
        { unit: 'Tires', notes: 'Worn', trailer: 't-1' },
      ],
    },
  ])

  await press(await findRow('2 Defects'))
  await go('MECHANIC/SUPPORT', 'MechanicInspectionStart')
  await go('BEGIN INSPECTION', 'MechanicSignDVIR')
  await press(reason)
  // The driver's saved signature doesn't count here, so there's nothing to finish with until the
  // mechanic has drawn one.
  expect(isOffered('FINISH')).toBe(false)
  await go('ADD A SIGNATURE', 'CreateSignature')
  expect(isOffered('SAVE SIGNATURE')).toBe(false)
  await drawSignature()
  await type('FIRST NAME', 'Walt')
  await type('LAST NAME', 'Jankowski')
  await go('CONFIRM', 'MechanicSignDVIR')
  await go('FINISH', 'ReviewPreviousDVIR')
  await see('Walt Jankowski    signed')
  // The mechanic's drawing must not replace the signature in the driver's profile.
  expect(getState().user!.signatureData).toBe(picture)

  await type('FINAL DRIVER REMARKS', 'Horns tried')
  await go('FINISH', 'DVIRHistory')
  // There was no call of `upload` since the mechanic began, so both signatures must have reached
  // the server as part of finishing. They are kept apart, one for the support and one for the
  // driver's follow-up.
  expect(getReports()).toMatchObject([
    {
      status: 'RESOLVED',
      resolution,
      support_signature: { first_name: 'Walt' },
      followup_signature: { notes: 'Horns tried', first_name: 'Dana' },
    },
  ])
})

test('picking another truck clears the odometer reading, even if a trip has locked it', async () => {
  const { dispatch, go, otherTruck, pickTruck } = await startInspections()
  // Locks the odometer field as a trip's task can do. The lock holds as long as the connected
  // truck supplies the reading.
  const dvir = new TripWorkflowDVIR({ uneditableFields: ['vehicle_odometer'] })
  dispatch({ type: TASK_STARTED, taskId: 'task-2', activeForm: { dvir } as ActiveForm })
  await go('NEW', 'CreateDVIR')
  expect(getField('ODOMETER').readOnly).toBe(true)
  expect(getField('ODOMETER').value).toBe('188204.3')
  await pickTruck(otherTruck)
  // The new truck isn't the connected one, so `getOdometer` has no reading for it and returns an
  // empty text.
  await waitFor(() => getField('ODOMETER').value === '')
  await press('CONTINUE')
  await see('Odometer value is required.')
  // The lock has to give way here: a reading is required, and the driver could otherwise neither
  // type one nor continue.
  expect(getField('ODOMETER').readOnly).toBe(false)
})

test('the driver can pick and correct the truck if a trip requires an inspection without a connected truck', async () => {
  const { dispatch, go, otherTruck, pickTruck, truck } = await startInspections()
  const dvir = new TripWorkflowDVIR({ uneditableFields: ['vehicle_id'] })
  dispatch({ type: TASK_STARTED, taskId: 'task-2', activeForm: { dvir } as ActiveForm })
  // The trip locks the choice of truck, but now there is no truck that it could be locked to.
  dispatch({ type: SET_VEHICLE, vehicle: null })
  await go('NEW', 'CreateDVIR')
  await pickTruck(otherTruck)
  // The second pick shows that the first one didn't bring the lock into force, so a wrong choice
  // can be corrected.
  await pickTruck(truck)
  await see(truck.cmvPowerUnitNumber!)
})

test('the driver enters the odometer reading if the module has not heard from the engine', async () => {
  const { dispatch, go, truck } = await startInspections()
  // `getOdometer` turns 0 into null before formatting, so the field stays empty instead of
  // claiming a reading of 0.
  dispatch({ type: SET_VEHICLE, vehicle: truck.clone({ vehicleMiles: 0 }) })
  await go('NEW', 'CreateDVIR')
  expect(getField('ODOMETER').value).toBe('')
})

test('the inspected truck stays the same when its engine is switched off', async () => {
  const { dispatch, getState, go, truck } = await startInspections()
  await go('NEW', 'CreateDVIR')
  // The truck disconnects after the form has opened. The form keeps the values it started with, so
  // the reading must not vanish.
  await act(async () => void dispatch({ type: SET_VEHICLE, vehicle: null }))
  expect(getField('ODOMETER').value).toBe('188204.3')
  await go('CONTINUE', 'ReviewVehicleDVIRs')
  // By now the report must hold the truck itself: `state.vehicle` is null, so
  // `getInspectedVehicle` would find none without it.
  const { vehicle } = getState().wizard.vehicleInspection!.workingDVIRs.new
  expect(vehicle?.remoteId).toBe(truck.remoteId)
})

test('remarks stay with their report, and a driver who signs too late sees a conflict', async () => {
  const phone = await startInspections()
  const { backend, dispatch, getState, go, server } = phone
  const { report } = openInspections(phone)
  const review = { ...signature, firstName: 'Walt', lastName: 'Jankowski', defectsCorrected: true }
  // Prepares two reports that a mechanic has already signed, so both still wait for the driver's
  // final signature.
  await act(async () => {
    for (const unit of ['Tires', 'Horns']) {
      await dispatch(signDVIRAsMechanic(await report(unit), review))
    }
  })
  await go(await findRow('1 Defect'), 'ReviewPreviousDVIR')
  await type('FINAL DRIVER REMARKS', 'Horns tried')
  await press('Older report')
  // The screen is reused for the next report, and remarks about one must not end up under the
  // other.
  expect(getField('FINAL DRIVER REMARKS').value).toBe('')

  const [{ id, payload }] = server.db.dvirs.all()
  const signed = DVIR.fromBackend({ id, ...payload }).clone({
    followupSignature: new DVIRSignature({ firstName: 'Priya' }),
  })
  // Puts another driver's signature on the server directly, so the phone still has the unsigned
  // copy when FINISH is pressed.
  await backend.updateDVIR(getState().user!.accessToken!, signed.toBackendUpdate())
  await press('FINISH')
  await see('Unresolvable conflicts have been detected')
  await press('BACK')
  await see('Priya')
  // After the conflict the phone shows the server's report, which is already signed, so there is
  // nothing left to finish.
  expect(isOffered('FINISH')).toBe(false)
})

test('a driver without an account can create and sign reports on the phone', async () => {
  const { dispatch, go, server } = await startInspections()
  // Without a remote id and an access token nothing can be uploaded, so the phone's copy is the
  // only one. The last check confirms that the server received nothing.
  await act(() => dispatch(changeUser(() => ({ remoteId: null, accessToken: null }))))
  await go('NEW', 'CreateDVIR')
  await go('CONTINUE', 'ReviewVehicleDVIRs')
  await go('CONTINUE', 'CheckDefects')
  await go('Add Vehicle Defect', 'AddTractorDefects')
  await go('Horns', 'AddDefect')
  await type('REMARKS', 'Both silent')
  await go('ADD', 'AddTractorDefects')
  await go('BACK', 'CheckDefects')
  await go('CONTINUE', 'SignDVIR')
  await press('FINISH')
  await go('CONFIRM', 'DVIRHistory')
  // Refreshing must not drop a report that the server has never seen.
  await press('REFRESH')
  await go(await findRow('1 Defect'), 'ReviewPreviousDVIR')
  await go('EDIT', 'EditDVIR')
  await go('CONTINUE', 'CheckDefects')
  // This was the only defect, so FINISH now needs no confirmation. As the report is an edited one,
  // it returns to the review instead of the history.
  await press('Remove Horns')
  await go('CONTINUE', 'SignDVIR')
  await go('FINISH', 'ReviewPreviousDVIR')
  await go('BACK', 'DVIRHistory')
  await findRow('No Defects')
  expect(server.db.dvirs.all()).toEqual([])
})

test('the driver chooses between two times when the clocks go back', async () => {
  // Fakes `Date` alone, so the timers that waiting depends on keep running. On this day clocks in
  // the United States went back from 2:00 to 1:00 in the morning.
  vi.useFakeTimers({ now: Date.parse('2024-11-03T12:00Z'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { getState, go } = await startInspections()
  await go('NEW', 'CreateDVIR')
  // The phone's clock was ahead and is corrected.
  vi.setSystemTime(Date.parse('2024-11-03T11:00Z'))
  // The form took its time at 12:00Z, but the clock now says 11:00Z. The inspection would lie an
  // hour in the future, so it's refused.
  await press('CONTINUE')
  await see('past the current time')
  await press('TIME OF INSPECTION')
  for (const choice of ['1', '30', 'AM', 'Confirm', 'AFTER CLOCK CHANGE']) await press(choice)
  await go('CONTINUE', 'ReviewVehicleDVIRs')
  const { inspectedAt } = getState().wizard.vehicleInspection!.workingDVIRs.new
  // 1:30 in the morning happened twice: at 06:30Z, five hours behind UTC, and at 07:30Z, six hours
  // behind. The choice AFTER CLOCK CHANGE means the second.
  expect(String(inspectedAt)).toBe('2024-11-03T07:30:00Z')
  await go('CONTINUE', 'CheckDefects')
  await go('CONTINUE', 'SignDVIR')
  await go('FINISH', 'DVIRHistory')
  await see('1:30am')
})

test("fields that a trip has locked can't be edited, and the finished inspection completes the trip's task", async () => {
  const phone = await startInspections()
  const { db, dispatch, driver, getReports, getState, go, office, server, upload } = phone
  const { DOWNLOAD_DRIVER_PROFILE, DOWNLOAD_TRIP_WORKFLOWS } = SyncResources
  await office.dispatchTrip(driver)
  await act(async () => {
    // The downloads must come first, because `startTrip` takes its trip from the queue that they
    // fill.
    await dispatch(forceSync([DOWNLOAD_DRIVER_PROFILE, DOWNLOAD_TRIP_WORKFLOWS]))
    await dispatch(startTrip(getState().tripWorkflow.tripQueue[0].id!))
  })
  const dvir = new TripWorkflowDVIR({
    formName: 'Trip Inspection',
    uneditableFields: ['inspected_at', 'vehicle_id', 'location'],
  })
  const activeForm = { dvir, formName: dvir.formName } as ActiveForm
  // The task is started anew for each attempt, since cancelling the inspection clears the active
  // task.
  const open = async () => {
    dispatch({ type: TASK_STARTED, taskId: 'task-2', activeForm })
    await go('NEW', 'CreateDVIR')
  }
  await open()
  await see('STEP 1 OF 4')
  // The names are joined so that one pattern can rule out the controls for time, truck and
  // location, all of which are locked. The odometer isn't in the list and stays editable.
  const controls = findControls().map(getName).join()
  expect(controls).not.toMatch(/INSPECTION|Vehicle: |current location/)
  expect([getField('LOCATION').readOnly, getField('ODOMETER').readOnly]).toEqual([true, false])
  await go('CANCEL', 'DVIRHistory')
  expect(getState().tripWorkflow.activeTaskId).toBeNull()

  await open()
  await go('CONTINUE', 'ReviewVehicleDVIRs')
  await go('CONTINUE', 'CheckDefects')
  await go('CONTINUE', 'SignDVIR')
  // The trip's event can't be stored while the disk is full, so the first FINISH fails partway and
  // the driver has to try again.
  await fillDisk(db, 'tripWorkflowEvent')
  await press('FINISH')
  await press('BACK')
  await makeRoom(db)
  // The driver goes back to check the defects again, and is offline.
  const reconnect = loseResponse(server, 'dvir')
  await waitFor(() => isOffered('FINISH'))
  await go('BACK', 'CheckDefects')
  await go('CONTINUE', 'SignDVIR')
  await go('FINISH', 'DVIRHistory')
  reconnect()
  await upload()
  // FINISH was pressed twice for the same inspection, yet the server and the phone must each have
  // one report.
  expect(getReports()).toHaveLength(1)
  expect(getState().wizard.vehicleInspection!.userDVIRs).toHaveLength(1)
  const { activeTaskId, activeWorkflow } = getState().tripWorkflow
  expect(activeTaskId).toBeNull()
  const [done] = activeWorkflow!.progress!.steps[0].completedEvents
  // `toMatchObject` also compares the lengths of arrays, so there must be exactly these two
  // responses in this order. The value of the first isn't checked.
  expect(done).toMatchObject({
    taskId: 'task-2',
    properties: {
      name: 'Trip Inspection',
      responses: [{ name: 'inspected_at' }, { name: 'has_defects', value: false }],
    },
  })
})
