/*
 * Checks that inspection reports reach the server and other phones exactly once, even when
 * responses get lost, requests are refused or data can't be read. The reports are made through the
 * inspection helper, a sync is forced, and the phone's database is compared with the server's. A
 * fault lasts until the function returned for it is called, so the place of that call decides
 * which syncs it affects.
 */
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { DVIR, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { findModels } from 'app/services/localStorage/queries'
import type { Services } from 'app/types'
import { demoDriver } from 'simulation/backend/seed'
import { holdClock } from 'simulation/testing/clock'
import { corruptResponse, loseResponse, refuse } from 'simulation/testing/faults'
import { openInspections } from 'simulation/testing/inspections'
import { startLoggedInPhone, startPhoneOf } from 'simulation/testing/office'
import { expect, test } from 'vitest'

const { DOWNLOAD_USER_DVIRS, DOWNLOAD_VEHICLE_DVIRS, UPLOAD_DVIRS } = SyncResources

/**
 * Reads the database rather than the store. The order by ID lets the tests compare the reports by
 * position.
 */
const getStored = ({ db }: Pick<Services, 'db'>) => db.dispatch(findModels(DVIR).orderBy('id ASC'))

test.each([
  ['uploaded again', [UPLOAD_DVIRS]],
  ['downloaded', [DOWNLOAD_USER_DVIRS]],
])(
  'a report whose upload got no response is not duplicated when it is %s',
  async (_, resources) => {
    const phone = await startLoggedInPhone()
    const { backend, dispatch, getState, server } = phone
    await openInspections(phone).report('Tires')
    // The server saves the report, as the read below shows, but the phone sees a failed connection
    // and doesn't learn the report's ID.
    const stopFault = loseResponse(server, 'create_dvir')
    await expect(dispatch(forceSync([UPLOAD_DVIRS]))).rejects.toMatchObject({
      code: 'ConnectionFailed',
    })
    stopFault()
    const [{ id, payload }] = server.db.dvirs.all()
    const corrected = DVIR.fromBackend({ id, ...payload }).clone({
      locationDescription: 'KS Olathe',
    })
    // This correction makes version 2 on the server. The phone must adopt it instead of sending
    // its own older text again.
    await backend.updateDVIR(getState().user!.accessToken!, corrected.toBackendUpdate())

    await dispatch(forceSync(resources))
    // Another round in both directions would expose a duplicate on either side.
    await dispatch(forceSync([DOWNLOAD_USER_DVIRS, UPLOAD_DVIRS]))
    const expected = { remoteId: id, version: 2, locationDescription: 'KS Olathe' }
    expect(await getStored(phone)).toMatchObject([expected])
    expect(server.db.dvirs.all()).toHaveLength(1)
  },
)

test('a refused or invalid report holds up neither the others nor a login', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, server } = phone
  const { report } = openInspections(phone)
  for (const unit of ['Tires', 'Mirrors', 'Horns']) await report(unit)
  const [first] = await getStored(phone)
  // The report is picked by its creation time in milliseconds. It is the one on the tires, the
  // first of three, so two must still arrive.
  refuse(
    server,
    'create_dvir',
    'ValidationError',
    ({ input }) => Date.parse(input.created_at) === first.createdAt.epochMilliseconds,
  )
  await dispatch(forceSync([UPLOAD_DVIRS]))
  expect(server.db.dvirs.all()).toHaveLength(2)

  corruptResponse(server, 'dvirs(', ({ response }) => {
    // This text can't be read as a time, so of the two reports on the server only the second can
    // be stored by the other phone.
    response.dvirs.nodes[0].payload.inspected_at = 'soon'
  })
  const other = await startPhoneOf(server)
  await other.dispatch(login({ ...demoDriver, force: true }))
  expect(await getStored(other)).toEqual([])
  await other.dispatch(markUserAsLoggedIn())
  await other.dispatch(forceSync())
  expect(await getStored(other)).toMatchObject([{ remoteId: server.db.dvirs.all()[1].id }])
})

// The three syncs find no report, a refused one and an accepted one. None of them names a
// resource, so the report must be due by itself each time.
test('a new report is sent with the next sync, and again if it was refused', async () => {
  // Otherwise, the report could back off on a busy machine.
  holdClock('2024-01-15T12:00Z')
  const phone = await startLoggedInPhone()
  const { dispatch, server } = phone
  await dispatch(forceSync())
  await openInspections(phone).report('Tires')
  const stopFault = refuse(server, 'create_dvir', 'ValidationError')
  await dispatch(forceSync())
  stopFault()
  await dispatch(forceSync())
  expect(server.db.dvirs.all()).toHaveLength(1)
})

test("all reports on today's truck are downloaded, including those by other drivers", async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, server } = phone
  await openInspections(phone).report('Tires')
  await dispatch(forceSync([UPLOAD_DVIRS]))
  const [dvir] = server.db.dvirs.all()
  // Only the payload has this other vehicle ID. The record keeps the truck's `vehicle_id` through
  // the spread, and that must suffice to find the report.
  const vehicle = { id: 'its id before' }
  const payload = { ...dvir.payload, reporting_driver_id: 'another', vehicle }
  server.db.dvirs.save({ ...dvir, id: 'dvir-2', driver_id: 'another', payload })
  await dispatch(forceSync([DOWNLOAD_VEHICLE_DVIRS]))
  expect(await getStored(phone)).toMatchObject([{ remoteId: dvir.id }, { remoteId: 'dvir-2' }])
})

test('an unknown truck can be inspected offline, and is uploaded later with its report', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, server } = phone
  const { begin, finish, getWizard } = openInspections(phone)
  const stopFault = loseResponse(server, '')
  // The VIN starts with a dash, but the server's vehicle is looked up without it below, so the
  // dash must be gone after the upload.
  await begin(new Vehicle({ vin: '-1FUJA6CK14LM94383', cmvPowerUnitNumber: 'PL-900' }))
  await finish()
  await expect(dispatch(forceSync([UPLOAD_DVIRS]))).rejects.toMatchObject({
    code: 'ConnectionFailed',
  })
  stopFault()
  await dispatch(forceSync())
  await dispatch(forceSync([DOWNLOAD_USER_DVIRS, UPLOAD_DVIRS]))
  const vehicle = server.db.vehicles.find(({ vin }) => vin === '1FUJA6CK14LM94383')!
  expect(server.db.dvirs.all()).toMatchObject([{ vehicle_id: vehicle.id }])
  const { userDVIRs, vehicleDVIRs } = getWizard()
  // A single report with the local ID 1 shows that the download recognized the phone's own report
  // instead of adding a second one. Both lists of the wizard and the database must agree.
  const expected = [{ id: 1, remoteId: server.db.dvirs.all()[0].id }]
  expect([userDVIRs, vehicleDVIRs, await getStored(phone)]).toMatchObject([
    expected,
    expected,
    expected,
  ])
})

test('a report whose truck can no longer be read does not hold up the others', async () => {
  const phone = await startLoggedInPhone()
  const { db, dispatch, server } = phone
  const { begin, finish, report } = openInspections(phone)
  await begin(new Vehicle({ vin: '1FUJA6CK14LM94383', cmvPowerUnitNumber: 'PL-900' }))
  await finish()
  // The new truck has no remote ID before its upload, so only its row is hit. A lone brace is not
  // valid JSON, which makes the truck unreadable.
  await db.dispatch(tx => tx.executeSql("UPDATE vehicle SET quirks = '{' WHERE remoteId IS NULL"))
  await report('Tires')
  await dispatch(forceSync([UPLOAD_DVIRS]))
  // The one that arrives is the report on the tires, made after the damage.
  expect(server.db.dvirs.all()).toHaveLength(1)
})
