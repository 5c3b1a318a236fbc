/*
 * Checks what a new inspection takes over from earlier reports, what the report lists show and
 * what a correction keeps. The reports are clones of one base report, and each sets only what its
 * case needs. Times are whole hours after the epoch, so a larger number means a later report.
 */
import { expect, test } from 'vitest'
import { Vehicle } from '../vehicle/Vehicle'
import { carryOver } from './carryOver'
import { DVIR } from './DVIR'
import {
  DVIRCarrier,
  DVIRDefect,
  DVIRImage,
  DVIRSignature,
  DVIRTrailer,
  DVIRVehicle,
} from './DVIRParts'
import { limitSelectedDVIRs, matchDVIR, mergeDVIRs } from './dvirLists'
import { completeDVIR, toWorkingDVIR } from './workingDVIR'

const hour = (hours: number) => Temporal.Instant.fromEpochMilliseconds(hours * 3_600_000)
const vehicle = new Vehicle({ remoteId: 'v1', vin: 'A' })

const dvir = new DVIR({
  createdAt: hour(0),
  inspectedAt: hour(0),
  carrier: new DVIRCarrier(),
  vehicle: DVIRVehicle.fromVehicle(vehicle, null),
  status: 'PENDING_SUPPORT_REVIEW',
  locationDescription: 'TX Austin',
  reportingUserRemoteId: 'u1',
  reportingSignature: new DVIRSignature(),
})

/** Creates a report at this hour, with defects of the truck such as "1 Tires". */
function report(hours: number, defects: string[], values: Parameters<DVIR['clone']>[0] = {}) {
  // `values` is spread last and wins, which lets `hornsWith` pass no names and supply its own
  // defects. The whole name becomes the `uuid`, and the unit is what follows the digit and the
  // space, so "1 Tires" and "2 Tires" are separate defects of one part.
  return dvir.clone({
    inspectedAt: hour(hours),
    defects: defects.map(name => new DVIRDefect({ uuid: name, unit: name.slice(2) })),
    ...values,
  })
}

const resolved = { status: 'RESOLVED' }

/** Creates a report at this hour, with the driver's remarks about the horns. */
const hornsWith = (hours: number, notes: string, values = {}) =>
  report(hours, [], { defects: [new DVIRDefect({ uuid: '1', unit: 'Horns', notes })], ...values })
const trailers = [new DVIRTrailer({ unitNumber: 'T1' })]

// The truck with the VIN "-A" has no backend ID, so only its VIN can link it to `vehicle`, whose
// VIN is "A".
test.each<[string, DVIR[], string[]]>([
  [
    'the later one of two defects of a part',
    [report(2, ['2 Tires']), report(1, ['1 Tires'])],
    ['2 Tires'],
  ],
  [
    'none that was settled by a review',
    [report(1, ['1 Horns'], resolved), report(2, ['1 Horns'])],
    [],
  ],
  [
    'those of a truck that the backend did not know yet',
    [report(1, ['1 Horns'], { vehicle: new DVIRVehicle({ vin: '-A' }) })],
    ['1 Horns'],
  ],
  ['none of another truck', [report(1, ['1 Horns'], { vehicle: new DVIRVehicle() })], []],
])('an inspection starts with the open defects: %s', (_, vehicleDVIRs, expected) => {
  // Hour 9 is later than every report in the table, so none is left out because of its time.
  const { defects } = carryOver({ vehicle, inspectedAt: hour(9) }, { vehicleDVIRs, userDVIRs: [] })
  expect(defects.map(({ uuid }) => uuid)).toEqual(expected)
})

// All reports share the `uuid` "1", so only the remarks differ. A review of "Hoarse" at hour 1
// doesn't settle "Silent" at hour 2, but a review of "Silent" at hour 2 still covers the same
// remarks at hour 3.
test.each<[string, DVIR[], string[]]>([
  ['the latest remarks', [hornsWith(1, 'Hoarse'), hornsWith(2, 'Silent')], ['Silent']],
  [
    'a defect whose remarks have changed since the review',
    [hornsWith(1, 'Hoarse', resolved), hornsWith(2, 'Silent'), hornsWith(3, 'Silent')],
    ['Silent'],
  ],
  [
    'no defect whose latest remarks were reviewed',
    [hornsWith(1, 'Hoarse'), hornsWith(2, 'Silent', resolved), hornsWith(3, 'Silent')],
    [],
  ],
])(
  'if remarks about a defect have changed, an inspection shows %s',
  (_, vehicleDVIRs, expected) => {
    const { defects } = carryOver(
      { vehicle, inspectedAt: hour(9) },
      { vehicleDVIRs, userDVIRs: [] },
    )
    expect(defects.map(({ notes }) => notes)).toEqual(expected)
  },
)

test('an inspection starts with the trailers of the previous one', () => {
  const vehicleDVIRs = [report(1, [], { trailers }), report(3, []), report(5, [], { trailers })]
  const getTrailers = (hours: number) =>
    carryOver({ vehicle, inspectedAt: hour(hours) }, { vehicleDVIRs, userDVIRs: [] }).trailers
  // A report from the same hour isn't a previous one, so hour 1 gets no trailers. Hour 2 gets
  // those of hour 1, hour 4 gets none because the report of hour 3 has none, and hour 6 gets those
  // of hour 5.
  expect([1, 2, 4, 6].map(hours => getTrailers(hours).length)).toEqual([0, 1, 0, 1])
})

test('a list shows only the newest inspection reports', () => {
  const [old, recent, newest] = [report(1, []), report(2, []), report(3, [])]
  expect(limitSelectedDVIRs([newest, old, recent], 2)).toEqual([newest, recent])
})

test('a changed report replaces its older copy, or is removed if it no longer belongs in the list', () => {
  const [unsent, known] = [report(1, [], { id: 1 }), report(2, [], { id: 2, remoteId: 'd2' })]
  // The clone keeps the local ID 1, which is how the merge finds the copy without a backend ID.
  // Its later time moves it behind `known`.
  const sent = unsent.clone({ remoteId: 'd1', inspectedAt: hour(3) })
  expect(mergeDVIRs([unsent, known], [sent], () => true)).toEqual([known, sent])
  expect(mergeDVIRs([known, sent], [known], () => false)).toEqual([sent])
  // The local ID 2 would match, but it's ignored once a backend ID is given.
  expect(matchDVIR(known, 'd1', 2)).toBe(false)
})

test('a corrected report keeps the photos that the backend has, and a new one has none', () => {
  const images = [new DVIRImage({ remoteId: 'f1' }), new DVIRImage({ localPath: 'b.png' })]
  const defects = [new DVIRDefect({ uuid: '1', unit: 'Tires', images })]
  const { reportingSignature, reportingUserRemoteId } = dvir
  // `toWorkingDVIR` clears the signature and the reporting user, so both are put back before the
  // report is completed.
  const getImages = (known: DVIR) =>
    completeDVIR({ ...toWorkingDVIR(known), reportingSignature, reportingUserRemoteId }).defects[0]
      .images
  expect(getImages(dvir.clone({ remoteId: 'd1', defects }))).toEqual([images[0]])
  expect(getImages(dvir.clone({ defects }))).toEqual([])
})
