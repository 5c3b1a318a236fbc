/*
 * Checks how inspection reports are selected, replaced and cleaned of duplicates in a test
 * database. The tests vary one template report, and IDs count up in the order in which a test
 * lists its reports. Some reads also delete rows, so the order of the expectations matters.
 */
import { Vehicle } from 'app/models/vehicle/Vehicle'
import { DVIR } from 'app/models/vehicleInspection/DVIR'
import { DVIRCarrier, DVIRSignature, DVIRVehicle } from 'app/models/vehicleInspection/DVIRParts'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, test } from 'vitest'
import * as dvirs from './dvirs'
import { insertModels } from './records'
import { saveVehicle } from './vehicles'

const hour = (hours: number) => Temporal.Instant.fromEpochMilliseconds(hours * 3_600_000)

const dvir = new DVIR({
  userId: 1,
  carrierId: 1,
  vehicleId: 1,
  createdAt: hour(0),
  inspectedAt: hour(0),
  carrier: new DVIRCarrier(),
  vehicle: new DVIRVehicle(),
  status: 'RESOLVED',
  locationDescription: 'TX Austin',
  reportingUserRemoteId: 'driver-1',
  reportingSignature: new DVIRSignature({ signatureData: 'data:image/png;base64,AAAA' }),
})

/**
 * Stores the vehicles first, so that vehicle IDs 1 and 2 exist for the reports. The reports go
 * through insertModels rather than saveDVIR, which would replace a row with the same backend ID
 * and so make duplicates impossible to set up.
 */
async function openWith(...reports: DVIR[]) {
  const db = await openTestDatabase()
  await saveAll(db, [
    saveVehicle(new Vehicle({ vin: 'A', carrierId: 1 })),
    saveVehicle(new Vehicle({ vin: 'B', carrierId: 1 })),
    insertModels(reports),
  ])
  return db
}

test('the newest reports of a driver or a vehicle are returned oldest first', async () => {
  const db = await openWith(
    dvir.clone({ inspectedAt: hour(3) }),
    dvir.clone({ inspectedAt: hour(1), remoteId: 'dvir-2' }),
    dvir.clone({ inspectedAt: hour(2), vehicleId: 2 }),
    dvir.clone({ inspectedAt: hour(4), reportingUserRemoteId: 'driver-2' }),
    dvir.clone({ inspectedAt: hour(5), userId: 2 }),
  )
  // For driver 1, report 4 is signed by someone else and report 5 belongs to another user. That
  // leaves 1, 3 and 2 from newest to oldest; the limit keeps 1 and 3, and reversing gives [3, 1].
  const cases = [
    [dvirs.getDVIRById(3), 3],
    [dvirs.getDVIRById(6), null],
    [dvirs.getLastDriverDVIRs(1, 2), [3, 1]],
    [dvirs.getLastVehicleDVIRs(1, 1, 5), [2, 1, 4]],
    [dvirs.getNewDVIRs(1), [1, 3, 4]],
    [dvirs.findDVIRByRemoteId(1, 'dvir-2'), 2],
    [dvirs.findDVIRByRemoteId(2, 'dvir-2'), null],
  ] as const
  for (const [operation, ids] of cases) expect(await findIds(db, operation)).toEqual(ids)
})

test('a report from the backend replaces the stored one with the same backend ID', async () => {
  const uploaded = dvir.clone({ remoteId: 'dvir-1' })
  const db = await openWith(uploaded)
  const update = uploaded.clone({ status: 'PENDING_SUPPORT_REVIEW' })
  await db.dispatch(dvirs.saveDVIR(update))
  expect(await db.dispatch(dvirs.getDVIRById(1))).toEqual(update.clone({ id: 1 }))
  // The template has no backend ID, so nothing matches it and it becomes a second row.
  await db.dispatch(dvirs.saveDVIR(dvir))
  expect(await findIds(db, dvirs.getLastDriverDVIRs(1, 9))).toHaveLength(2)
})

test('only the newest copy of a report that was stored twice is kept', async () => {
  const copy = dvir.clone({ remoteId: 'dvir-1', version: 1 })
  const db = await openWith(copy, copy.clone({ version: 2, inspectedAt: hour(1) }), copy)
  // This lookup does the deleting: sorted by version and then ID the copies are 2, 1, 3, so 2 is
  // returned and the others are removed. The next expectation depends on it having run.
  expect(await findIds(db, dvirs.findDVIRByRemoteId(1, 'dvir-1'))).toBe(2)
  expect(await findIds(db, dvirs.getLastDriverDVIRs(1, 9))).toEqual([2])
})

test('a downloaded report replaces its unanswered upload, but never a newer version', async () => {
  const vehicle = new DVIRVehicle({ vin: 'A' })
  const db = await openWith(dvir.clone({ vehicle }), dvir.clone({ vehicle, createdAt: hour(1) }))
  const download = (version: number) => {
    const remote = dvir.clone({ remoteId: 'dvir-1', version, vehicle })
    return db.dispatch(dvirs.saveDownloadedDVIR(remote))
  }
  // No row has this backend ID yet, so the match comes from the unsent reports. The two differ
  // only in creation time, and the first one fits.
  expect(await download(2)).toMatchObject({ id: 1, version: 2 })
  // Version 1 is older than the stored 2, so the stored report comes back unchanged.
  expect(await download(1)).toMatchObject({ id: 1, version: 2 })
  expect(await download(3)).toMatchObject({ id: 1, version: 3 })
  expect(await findIds(db, dvirs.getNewDVIRs(1))).toEqual([2])
})

test.each(['userId', 'carrierId', 'vehicleId'])('dvir.%s is required', field => {
  // The check runs while the operation is being built, so no database is needed.
  expect(() => dvirs.saveDVIR(dvir.clone({ [field]: null }))).toThrow(`dvir.${field} is required`)
})
