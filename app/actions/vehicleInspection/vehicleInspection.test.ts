import { forceSync } from 'app/actions/sync'
import { loadVehicle } from 'app/actions/vehicle'
import { addWizard } from 'app/actions/wizard'
import { DVIRCarrier, DVIRDefect, DVIRTrailer } from 'app/models/inspection/DVIRParts'
import type { WorkingDVIR } from 'app/models/inspection/workingDVIR'
import { DVIR, type Vehicle } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { getWorkingDVIR } from 'app/reducers/wizard/vehicleInspection'
import { getDVIRById } from 'app/services/localStorage/dvirs'
import { getVehicleByVin } from 'app/services/localStorage/vehicles'
import { loadDummyDVIRs } from 'simulation/dummyData'
import { cannedDVIRVehicles } from 'simulation/dummyData/cannedDVIRs'
import { lose } from 'simulation/testing/faults'
import { startPhoneWithOffice } from 'simulation/testing/office'
import { expect, test } from 'vitest'
import * as inspection from '.'

const signature = { signatureData: 'data:image/png;base64,AAAA', notes: 'Looked at twice' }
const review = { ...signature, firstName: 'Walt', lastName: 'Jankowski', defectsCorrected: true }

const tires = new DVIRDefect({ unit: 'Tires', notes: 'Worn' })
const mirrors = new DVIRDefect({ unit: 'Mirrors', notes: 'Cracked', uuid: 'u-mirrors' })

test('an inspection begins with the trailers of the truck and what is still broken', async () => {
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
  await begin(cmv3!)
  expect(summarize(getWorking())).toEqual([['53-201'], ['Tires on 53-201']])

  for (const unitNumber of ['53-118', '28-042', '28-042']) {
    const trailer = new DVIRTrailer({ unitNumber })
    dispatch(inspection.addTrailerAndUnresolvedDefectsToWorkingDVIR(trailer))
  }
  expect(summarize(getWorking())).toEqual([
    ['53-201', '53-118', '28-042'],
    ['Other on 28-042', 'Tires on 53-201'],
  ])

  // Back to the first screen and forward again.
  dispatch(inspection.removeTrailerFromWorkingDVIR('28-042'))
  dispatch(inspection.removeDefectFromWorkingDVIR(getWorking().defects![0]))
  dispatch(inspection.updateDefectInWorkingDVIR(tires))
  await begin(cmv3!)
  expect(summarize(getWorking())).toEqual([['53-201', '53-118'], ['Tires']])
})

// What the back-end's copy, at first version 1, went through while the phone still had that.
const meanwhile = {
  nothing: null,
  'a corrected odometer': (dvir: DVIR) =>
    dvir.clone({ vehicle: dvir.vehicle.clone({ odometer: 1000 }) }),
  'a second defect': (dvir: DVIR) => dvir.clone({ defects: [mirrors, ...dvir.defects] }),
  'a review': (dvir: DVIR) =>
    dvir.clone({ supportSignature: dvir.reportingSignature, resolution: 'DEFECTS_SAFE' }),
}
const reviewed = { status: 'PENDING_FOLLOWUP_REVIEW' }

test.each([
  ['a review', 'a corrected odometer', { ...reviewed, version: 3, odometer: 1000 }],
  ['a review', 'a second defect', { version: 2, defects: ['Mirrors', 'Tires'] }, 'conflict'],
  ['a correction', 'a review', { ...reviewed, version: 2, defects: ['Tires'] }, 'conflict'],
  ['a correction', 'nothing', { version: 2, status: 'RESOLVED', resolution: 'NO_DEFECTS' }],
] as const)('%s after %s', async (step, change, result, outcome?: 'conflict') => {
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

test('signatures whose answers got lost count once', async () => {
  const { dispatch, getListed, inspect, server } = await startWithReport()
  const sign = [
    (dvir: DVIR) => inspection.signDVIRAsMechanic(dvir, review),
    (dvir: DVIR) => inspection.signDVIRAsFollowupDriver(dvir, signature),
  ]
  for (const [index, signAs] of sign.entries()) {
    const seen = getListed()
    const mend = lose(server, 'update_dvir')
    await expect(dispatch(signAs(seen))).rejects.toThrow('Server connection failed')
    mend()
    await dispatch(signAs(seen))
    await inspect({ version: index + 2 })
  }
  await inspect({ status: 'RESOLVED', resolution: 'DEFECTS_CORRECTED' })
})

function summarize({ trailers = [], defects = [] }: WorkingDVIR) {
  return [
    trailers.map(({ unitNumber }) => unitNumber),
    defects.map(({ unit, trailer }) => (trailer ? `${unit} on ${trailer}` : unit)),
  ]
}

async function startInspecting() {
  const phone = await startPhoneWithOffice()
  const { dispatch, getState } = phone
  dispatch(addWizard('vehicleInspection'))
  const getWizard = () => getState().wizard.vehicleInspection!

  /** Up to the list of defects. */
  const begin = async (vehicle: Vehicle) => {
    const { carrier, user } = getState()
    dispatch(
      inspection.updateWorkingDVIR({
        vehicle,
        vehicleOdometer: 500,
        inspectedAt: Temporal.Now.instant(),
        locationDescription: 'MO Kansas City',
        carrierId: carrier!.id,
        carrier: DVIRCarrier.fromCarrier(carrier!),
        userId: user!.id,
      }),
    )
    await dispatch(inspection.loadVehicleDVIRs(vehicle, { refresh: true }))
    await dispatch(inspection.initializeWorkingDVIRWithUnresolvedDefects())
  }

  const finish = () => {
    dispatch(inspection.signWorkingDVIR(signature.signatureData, signature.notes))
    return dispatch(inspection.saveWorkingDVIR())
  }
  return { ...phone, begin, finish, getWizard, getWorking: () => getWorkingDVIR(getWizard()) }
}

/** One with worn tires, which the back-end has too. */
async function startWithReport() {
  const phone = await startInspecting()
  const { backend, db, dispatch, getState, getWizard, server } = phone
  await dispatch(loadVehicle(server.db.vehicles.all()[0].vin, true))
  await phone.begin(getState().vehicle!)
  dispatch(inspection.updateDefectInWorkingDVIR(tires))
  const { id } = await phone.finish()
  await dispatch(forceSync([SyncResources.UPLOAD_DVIRS]))

  const getRemote = () => {
    const [{ id, payload }] = server.db.dvirs.all()
    return DVIR.fromBackend({ id, ...payload })
  }
  const getListed = () => getWizard().userDVIRs[0]
  const changeAtOffice = (change: (dvir: DVIR) => DVIR) =>
    backend.updateDVIR(getState().user!.accessToken!, change(getRemote()).toBackendUpdate())
  /** Expects the same of the back-end's copy and of the phone's. */
  const inspect = async (expected: object) => {
    const stored = await db.dispatch(getDVIRById(id!))
    const { userDVIRs, vehicleDVIRs } = getWizard()
    for (const dvir of [getRemote(), stored!, ...userDVIRs, ...vehicleDVIRs]) {
      const [, defects] = summarize(dvir as never)
      const { version, status, resolution, vehicle } = dvir
      const odometer = vehicle.odometer
      expect({ version, status, resolution, odometer, defects }).toMatchObject(expected)
    }
    expect([userDVIRs, vehicleDVIRs, server.db.dvirs.all()].map(list => list.length)).toEqual([
      1, 1, 1,
    ])
  }
  return { ...phone, changeAtOffice, getListed, getRemote, inspect }
}
