/*
 * Checks how inspection reports are converted between the backend's form and the local model. One
 * downloaded report is the base for most tests, which clone it into later steps and compare what
 * would be sent. The remaining tests cover the assignment of defects, the carrier's version and
 * the keys of the listed parts.
 */
import { expect, test } from 'vitest'
import { Carrier } from '../profile/Carrier'
import { Model } from '../RecordBase'
import { DVIR } from './DVIR'
import { DVIRCarrier, DVIRDefect, getDefectsOf } from './DVIRParts'
import { DVIRStatus, TrailerUnits, VehicleUnits } from './dvirConstants'

/**
 * Written with milliseconds because the serialized dates are compared with this exact text.
 */
const time = '2024-03-10T12:00:00.000Z'
const signature = {
  first_name: 'Ann',
  last_name: 'Lee',
  notes: null,
  created_at: time,
  image_data: 'png',
}
const defect = { created_at: time, uuid: 'u1', trailer: 'T1', unit: 'Tires', notes: 'Flat' }
const payload = {
  created_at: time,
  inspected_at: time,
  carrier: { id: 'c1', name: 'Acme', version: '3', timezone: 'US/Eastern' },
  vehicle: { id: 'v1', version: 5, vin: 'VIN', power_unit_number: '7', odometer: 12.5 },
  latitude: 41.5,
  longitude: -87.5,
  location_description: 'Gary, IN',
  reporting_signature: signature,
  trailers: [{ unit_number: 'T1' }],
  defects: [{ ...defect, images: [{ created_at: time, file_id: 'f1' }] }],
}
const report = DVIR.fromBackend({
  ...payload,
  id: 'd1',
  version: 2,
  status: DVIRStatus.PENDING_SUPPORT_REVIEW,
  reporting_driver_id: 'u1',
  followup_driver_id: null,
} as never)

/**
 * The order of these keys matters: `Object.keys(edit)` is compared with the `fields` list, which
 * follows the order in `describeInspection`.
 */
const edit = {
  inspected_at: time,
  carrier_name: 'Acme',
  carrier_version: '3',
  timezone: 'US/Eastern',
  vehicle_version: 5,
  vehicle_power_unit_number: '7',
  vehicle_odometer: 12.5,
  latitude: 41.5,
  longitude: -87.5,
  location_description: 'Gary, IN',
  reporting_signature: signature,
  trailers: payload.trailers,
  defects: payload.defects,
}

test('the fields of a downloaded inspection report get their local names', () => {
  expect(report).toMatchObject({ id: null, remoteId: 'd1', userId: null, timezone: 'US/Eastern' })
  // `readDefect` renames `file_id` to `id`, which the image model reads as `remoteId`. Sending the
  // report reverses this, so `payload.defects` is also the expected output.
  expect(report.defects[0].images[0]).toMatchObject({ remoteId: 'f1', localPath: null })
  expect(Model.serialize(report)).toMatchObject({ reporting_user_id: 'u1', followup_user_id: null })
})

test('a new inspection report is sent completely, and a known one only with its latest step', () => {
  expect(report.clone({ remoteId: null }).toBackendCreate()).toEqual({
    created_at: time,
    vehicle_id: 'v1',
    ...edit,
  })

  // Each update fills exactly one of the three steps and leaves the others null.
  const update = { id: 'd1', version: 2, edit: null, mechanic_review: null, followup_review: null }
  expect(report.toBackendUpdate()).toEqual({
    ...update,
    edit: { fields: Object.keys(edit), ...edit },
  })
  // The support signature makes this a mechanic review. The status has no influence on which step
  // is sent.
  const reviewed = report.clone({
    status: DVIRStatus.PENDING_FOLLOWUP_REVIEW,
    resolution: 'DEFECTS_SAFE',
    supportSignature: report.reportingSignature,
  })
  expect(reviewed.toBackendUpdate()).toEqual({
    ...update,
    mechanic_review: { resolution: 'DEFECTS_SAFE', signature },
  })
  // The clone still has the support signature, but `lastStep` looks for the follow-up signature
  // first, so `mechanic_review` stays null.
  const followupSignature = report.reportingSignature
  expect(
    reviewed.clone({ status: DVIRStatus.RESOLVED, followupSignature }).toBackendUpdate(),
  ).toEqual({ ...update, followup_review: { signature } })

  expect(() => report.toBackendCreate()).toThrow('cannot create a dvir that already has a remoteId')
  expect(() => report.clone({ remoteId: null }).toBackendUpdate()).toThrow(
    'cannot update a dvir without a remoteId',
  )
})

test('a defect belongs to a trailer or to the power unit', () => {
  const tires = new DVIRDefect({ unit: 'Tires' })
  expect([tires.type, report.defects[0].type]).toEqual(['tractor', 'trailer'])
  const mixed = [tires, ...report.defects]
  // An unknown trailer gets an empty list, and null selects only the defects of the power unit.
  expect(['T1', 'T2', null].map(unit => getDefectsOf(mixed, unit))).toEqual([
    report.defects,
    [],
    [tires],
  ])
})

test("the carrier's version is sent as text in an inspection report", () => {
  expect(DVIRCarrier.fromCarrier(new Carrier({ version: 3 })).version).toBe('3')
})

test('each part of a truck or trailer has its own key', () => {
  for (const [units, count] of [
    [VehicleUnits, 44],
    [TrailerUnits, 14],
  ] as const) {
    // A set drops duplicates, so two labels with the same key would make it smaller than the
    // count.
    expect(new Set(units.map(unit => unit.key)).size).toBe(count)
  }
  expect(VehicleUnits[6]).toEqual({ key: 'brakesParking', label: 'Brakes - Parking' })
})
