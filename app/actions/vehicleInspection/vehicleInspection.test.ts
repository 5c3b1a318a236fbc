/*
 * Tests filling in, correcting, signing, uploading and listing inspection reports on a simulated
 * phone and backend. startInspecting logs a driver in, and startWithReport adds one report that
 * both sides hold. The tests then dispatch actions, change the backend's data directly or inject
 * faults such as lost, delayed or refused responses. Where a test calls inspect, the backend's
 * copy must agree with the phone's stored and listed ones. Actions replace the state, so getListed
 * and getWorking are called again after a step instead of reusing an earlier result.
 */
import { forceSync } from 'app/actions/sync'
import { DVIR, Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { DVIRDefect, DVIRTrailer } from 'app/models/vehicleInspection/DVIRParts'
import type { WorkingDVIR } from 'app/models/vehicleInspection/workingDVIR'
import { getDVIRById } from 'app/services/localStorage/dvirs'
import { saveModel } from 'app/services/localStorage/records'
import { getVehicleByVin } from 'app/services/localStorage/vehicles'
import { loadDummyDVIRs } from 'simulation/dummyData'
import { cannedDVIRVehicles } from 'simulation/dummyData/cannedDVIRs'
import { corruptResponse, hang, loseResponse, refuse } from 'simulation/testing/faults'
import { openInspections, signature } from 'simulation/testing/inspections'
import { startLoggedInPhone } from 'simulation/testing/office'
import { expect, test } from 'vitest'
import * as inspection from '.'

const review = { ...signature, firstName: 'Walt', lastName: 'Jankowski', defectsCorrected: true }

const tires = new DVIRDefect({ unit: 'Tires', notes: 'Worn' })
const mirrors = new DVIRDefect({ unit: 'Mirrors', notes: 'Cracked', uuid: 'u-mirrors' })

test("an inspection starts with the truck's trailers and unresolved defects", async () => {
  const { begin, db, dispatch, getState, getWorking } = await startInspecting()
  await dispatch(loadDummyDVIRs())
  const [cmv2, cmv3] = await Promise.all(
    cannedDVIRVehicles.map(({ vin }) =>
      db.dispatch(getVehicleByVin(getState().user!.carrierId!, vin)),
    ),
  )
  await begin(cmv2!)
  expect(summarize(getWorking())).toEqual([
    ['53-201', '28-042'],
    [
      'Brakes - Service',
      'Horns',
      'Other',
      'Windshield Wipers',
      'Other on 28-042',
      'Tires on 53-201',
    ],
  ])
  // Choosing another truck must drop what was carried over for the first one, such as trailer
  // 28-042 and the brake defect.
  await begin(cmv3!)
  expect(summarize(getWorking())).toEqual([['53-201'], ['Tires on 53-201']])

  // The second 28-042 must change nothing, because a trailer is added once per unit number. 53-118
  // brings no defects, while 28-042 brings its open one.
  for (const unitNumber of ['53-118', '28-042', '28-042']) {
    const trailer = new DVIRTrailer({ unitNumber })
    dispatch(inspection.addTrailerAndUnresolvedDefectsToWorkingDVIR(trailer))
  }
  expect(summarize(getWorking())).toEqual([
    ['53-201', '53-118', '28-042'],
    ['Other on 28-042', 'Tires on 53-201'],
  ])

  // The driver goes back to the first screen and forward again.
  dispatch(inspection.removeTrailerFromWorkingDVIR('28-042'))
  // Index 0 is now the defect on 53-201, since removing 28-042 also removed its defect. Beginning
  // again with the same truck must keep these edits, so neither the trailer nor the old defects
  // may come back.
  dispatch(inspection.removeDefectFromWorkingDVIR(getWorking().defects![0]))
  dispatch(inspection.updateDefectInWorkingDVIR(tires))
  await begin(cmv3!)
  expect(summarize(getWorking())).toEqual([['53-201', '53-118'], ['Tires']])
})

// What changed in the backend's copy while the phone still had version 1.
const meanwhile = {
  nothing: null,
  'a corrected odometer': (dvir: DVIR) =>
    dvir.clone({ vehicle: dvir.vehicle.clone({ odometer: 1000 }) }),
  'a second defect': (dvir: DVIR) => dvir.clone({ defects: [mirrors, ...dvir.defects] }),
  'a review': (dvir: DVIR) =>
    dvir.clone({ supportSignature: dvir.reportingSignature, resolution: 'DEFECTS_SAFE' }),
}
const reviewed = { status: 'PENDING_FOLLOWUP_REVIEW' }

// Each row names the phone's step, the office's change and the values expected in every copy. The
// backend starts at version 1, the office's change makes it 2 and a merged step makes it 3. On a
// conflict it stays at 2, and the phone must end up with the office's copy. Without an office
// change, the step itself yields version 2.
test.each([
  ['a review', 'a corrected odometer', { ...reviewed, version: 3, odometer: 1000 }],
  ['a review', 'a second defect', { version: 2, defects: ['Mirrors', 'Tires'] }, 'conflict'],
  ['a correction', 'a review', { ...reviewed, version: 2, defects: ['Tires'] }, 'conflict'],
  ['a correction', 'nothing', { version: 2, status: 'RESOLVED', resolution: 'NO_DEFECTS' }],
] as const)('%s merges with %s if possible', async (step, change, result, outcome?: 'conflict') => {
  const { changeAtOffice, dispatch, finish, getListed, getWorking, inspect } =
    await startWithReport()
  if (meanwhile[change]) await changeAtOffice(meanwhile[change])
  const removeTires = () => {
    dispatch(inspection.beginDVIREdit(getListed()))
    dispatch(inspection.removeDefectFromWorkingDVIR(getWorking().defects![0]))
    return finish()
  }
  const done =
    step === 'a review'
      ? dispatch(inspection.signDVIRAsMechanic(getListed(), review))
      : removeTires()
  if (outcome) await expect(done).rejects.toThrow('Unresolvable conflicts')
  else await done
  await inspect(result)
})

test('signatures count once even if the responses to them were lost', async () => {
  const { dispatch, getListed, inspect, server } = await startWithReport()
  const sign = [
    (dvir: DVIR) => inspection.signDVIRAsMechanic(dvir, review),
    (dvir: DVIR) => inspection.signDVIRAsFollowupDriver(dvir, signature),
  ]
  // The phone sees a failure although the backend has applied the update. The retry starts from
  // the same outdated copy and has a new signature time, yet must be recognized as already
  // included. So the version is 2 after the mechanic and 3 after the driver; a signature counted
  // twice would add one more.
  for (const [index, signAs] of sign.entries()) {
    const seen = getListed()
    const stopFault = loseResponse(server, 'update_dvir')
    await expect(dispatch(signAs(seen))).rejects.toThrow('Server connection failed')
    stopFault()
    await dispatch(signAs(seen))
    await inspect({ version: index + 2 })
  }
  await inspect({ status: 'RESOLVED', resolution: 'DEFECTS_CORRECTED' })
})

test('a review of an unsent report is uploaded even if another report is refused', async () => {
  const { dispatch, report, server } = await startInspecting()
  // Matches reports with exactly one defect, which keeps the Horns report from being created.
  refuse(server, 'create_dvir', 'ValidationError', ({ input }) => input.defects.length === 1)
  await report('Horns')
  await dispatch(inspection.signDVIRAsMechanic(await report('Tires'), review))
  // Signing uploads just the signed report before sending the signature, so the refused one can't
  // block it. Creation gives version 1 and the signature version 2.
  expect(server.db.dvirs.all()).toMatchObject([{ version: 2, status: 'PENDING_FOLLOWUP_REVIEW' }])
})

test('a driver who goes back after finishing a report corrects it, or creates one for another truck', async () => {
  const { begin, dispatch, finish, getState, report, server } = await startInspecting()
  await report('Tires')
  // The wizard still holds the ID of the finished report, so finishing again corrects that report
  // instead of adding one.
  dispatch(inspection.updateDefectInWorkingDVIR(mirrors))
  await finish()
  // For another truck the remembered ID no longer applies: a second report is created, and the
  // first truck's defects must not move into it.
  await begin(Vehicle.fromBackend(server.db.vehicles.all()[1], getState().carrier!))
  await finish()
  await dispatch(forceSync([SyncResources.UPLOAD_DVIRS]))
  const reports = server.db.dvirs
    .all()
    .map(({ id, payload }) => DVIR.fromBackend({ id, ...payload }))
  const units = reports.map(({ defects }) => defects.map(({ unit }) => unit))
  expect(units).toEqual([['Mirrors', 'Tires'], []])
})

test("a late response doesn't revert a review", async () => {
  const { db, dispatch, getListed, inspect, server } = await startWithReport()
  // The upload got no response, so the backend answers the next one with the ID of the report to
  // download.
  await db.dispatch(saveModel(getListed().clone({ remoteId: null, version: null })))
  // Read before the review, so the delayed download delivers outdated content.
  const [{ payload }] = server.db.dvirs.all()
  corruptResponse(server, '$dvir_id', ({ node }) => Object.assign(node, { payload }))
  const { hangs, stopFault } = hang(server, '$dvir_id')
  const sending = dispatch(inspection.uploadDVIR(getListed().id!))
  await hangs
  // While the upload waits for its download, this sync restores the remote ID, and the review then
  // raises the version to 2. The late answer must notice the stored remote ID and leave the record
  // alone.
  await dispatch(forceSync([SyncResources.DOWNLOAD_USER_DVIRS]))
  await dispatch(inspection.signDVIRAsMechanic(getListed(), review))
  stopFault()
  expect(await sending).toMatchObject({ version: 2 })
  await inspect({ ...reviewed, version: 2 })
})

test('a review is stored with a report that the phone only received afterwards', async () => {
  const { dispatch, getListed, getRemote, inspect } = await startWithReport()
  const { carrierId, userId, vehicleId } = getListed()
  // The phone's own ID is not copied, as with a report known only from a list. Saving the review
  // must still update the existing record, or inspect would find an outdated or duplicate one.
  const seen = getRemote().clone({ carrierId, userId, vehicleId })
  await dispatch(inspection.signDVIRAsMechanic(seen, review))
  await inspect({ ...reviewed, version: 2 })
})

test("the list shows the phone's reports right away, and never those of another truck", async () => {
  const { dispatch, getState, getWizard, server } = await startWithReport()
  const [truck, other] = server.db.vehicles
    .all()
    .map(vehicle => Vehicle.fromBackend(vehicle, getState().carrier!))
  const [dvir] = server.db.dvirs.all()
  // Only the backend gets this second report for the truck, so one entry means the phone's data
  // and two mean that the answer was added.
  server.db.dvirs.save({ ...dvir, id: 'dvir-2', driver_id: 'another' })
  const { hangs, stopFault } = hang(server, 'dvirs(')
  const loading = dispatch(inspection.loadVehicleDVIRs(getWizard().DVIRVehicle, { refresh: true }))
  await hangs
  expect(getWizard().vehicleDVIRs).toHaveLength(1)
  // Completes while the first request still hangs. When that answer arrives, another truck is
  // selected, so its reports must be ignored.
  await dispatch(inspection.loadVehicleDVIRs(other))
  stopFault()
  await loading
  expect(getWizard()).toMatchObject({ DVIRVehicle: other, vehicleDVIRs: [] })
  await dispatch(inspection.loadVehicleDVIRs(truck, { refresh: true }))
  expect(getWizard().vehicleDVIRs).toHaveLength(2)
})

function summarize({ trailers = [], defects = [] }: WorkingDVIR) {
  return [
    trailers.map(({ unitNumber }) => unitNumber),
    defects.map(({ unit, trailer }) => (trailer ? `${unit} on ${trailer}` : unit)),
  ]
}

async function startInspecting() {
  const phone = await startLoggedInPhone()
  return { ...phone, ...openInspections(phone) }
}

/** Starts with a report of worn tires, which the backend also has. */
async function startWithReport() {
  const phone = await startInspecting()
  const { backend, db, dispatch, getState, getWizard, server } = phone
  const { id } = await phone.report('Tires')
  await dispatch(forceSync([SyncResources.UPLOAD_DVIRS]))

  const getRemote = () => {
    const [{ id, payload }] = server.db.dvirs.all()
    return DVIR.fromBackend({ id, ...payload })
  }
  const getListed = () => getWizard().userDVIRs[0]
  // Goes straight to the backend without touching the phone's state, so the phone still holds its
  // older version.
  const changeAtOffice = (change: (dvir: DVIR) => DVIR) =>
    backend.updateDVIR(getState().user!.accessToken!, change(getRemote()).toBackendUpdate())
  /** Expects the same values in the backend's copy and in the phone's. */
  const inspect = async (expected: object) => {
    const stored = await db.dispatch(getDVIRById(id!))
    const { userDVIRs, vehicleDVIRs } = getWizard()
    for (const dvir of [getRemote(), stored!, ...userDVIRs, ...vehicleDVIRs]) {
      const [, defects] = summarize(dvir as never)
      const { version, status, resolution, vehicle } = dvir
      const odometer = vehicle.odometer
      expect({ version, status, resolution, odometer, defects }).toMatchObject(expected)
    }
    // The exact lengths reveal duplicates, and also empty lists, which the loop above would pass
    // over.
    expect([userDVIRs, vehicleDVIRs, server.db.dvirs.all()].map(list => list.length)).toEqual([
      1, 1, 1,
    ])
  }
  return { ...phone, changeAtOffice, getListed, getRemote, inspect }
}
