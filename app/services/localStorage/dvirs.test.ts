import { configureCategories, type LogRecord } from 'app/core/logging'
import { DVIR } from 'app/models/inspection/DVIR'
import { DVIRCarrier, DVIRSignature, DVIRVehicle } from 'app/models/inspection/DVIRParts'
import { Vehicle } from 'app/models/vehicle/Vehicle'
import { findIds, openTestDatabase, saveAll } from 'simulation/testing/database'
import { expect, onTestFinished, test } from 'vitest'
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

async function openWith(...reports: DVIR[]) {
  const db = await openTestDatabase()
  await saveAll(db, [
    saveVehicle(new Vehicle({ vin: 'A', carrierId: 1 })),
    saveVehicle(new Vehicle({ vin: 'B', carrierId: 1 })),
    insertModels(reports),
  ])
  return db
}

test('the newest reports of a driver and of a vehicle come oldest first', async () => {
  const db = await openWith(
    dvir.clone({ inspectedAt: hour(3) }),
    dvir.clone({ inspectedAt: hour(1), remoteId: 'dvir-2' }),
    dvir.clone({ inspectedAt: hour(2), vehicleId: 2 }),
    dvir.clone({ inspectedAt: hour(4), reportingUserRemoteId: 'driver-2' }),
    dvir.clone({ inspectedAt: hour(5), userId: 2 }),
  )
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

test('a report from the back-end takes the row of the one it replaces', async () => {
  const uploaded = dvir.clone({ remoteId: 'dvir-1' })
  const db = await openWith(uploaded)
  const update = uploaded.clone({ status: 'PENDING_SUPPORT_REVIEW' })
  await db.dispatch(dvirs.saveDVIR(update))
  expect(await db.dispatch(dvirs.getDVIRById(1))).toEqual(update.clone({ id: 1 }))
  await db.dispatch(dvirs.saveDVIR(dvir))
  expect(await findIds(db, dvirs.getLastDriverDVIRs(1, 9))).toHaveLength(2)
})

test('copies of a report are deleted, and named without the signature', async () => {
  const copy = dvir.clone({ remoteId: 'dvir-1' })
  const db = await openWith(copy, copy)
  const messages = recordLog()
  expect(await findIds(db, dvirs.findDVIRByRemoteId(1, 'dvir-1'))).toBe(1)
  expect(messages).toEqual([
    expect.stringMatching(/^found dvir=1, remoteId=dvir-1, userId=1, vehicleId=1, payload={/),
    expect.stringMatching(/^found dvir=2/),
    'deleting duplicate dvir=2, original=1',
  ])
  expect(messages.join()).not.toContain('AAAA')
  expect(await findIds(db, dvirs.getDVIRById(2))).toBeNull()
})

test('reports that differ under one back-end id are left as they are', async () => {
  const report = dvir.clone({ remoteId: 'dvir-1' })
  const db = await openWith(report, report, report.clone({ inspectedAt: hour(1) }))
  await expect(db.dispatch(dvirs.findDVIRByRemoteId(1, 'dvir-1'))).rejects.toThrow(
    'expected at most one dvir for user=1, remoteId=dvir-1 but found 3',
  )
  expect(await findIds(db, dvirs.getLastDriverDVIRs(1, 9))).toHaveLength(3)
})

test.each(['userId', 'carrierId', 'vehicleId'])('dvir.%s is required', field => {
  expect(() => dvirs.saveDVIR(dvir.clone({ [field]: null }))).toThrow(`dvir.${field} is required`)
})

function recordLog() {
  const messages: string[] = []
  const handle = ({ message }: LogRecord) => messages.push(message)
  configureCategories({ root: { level: 'WARN', handlers: [{ handle }] } })
  onTestFinished(() => configureCategories({}))
  return messages
}
