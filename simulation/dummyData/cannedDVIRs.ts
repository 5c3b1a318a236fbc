/*
 * Builds five vehicle inspection reports in memory, together with the carrier, vehicles, defects
 * and signatures that they are made of. Reports point to vehicles by remote ID and take their
 * defects from one shared list by position. The small factory functions at the end are hoisted
 * declarations, so the constants above them can call them while the module loads. The data is
 * built once at that moment, so loading the reports twice in one run uses the same objects.
 */
import {
  DVIRCarrier,
  DVIRDefect,
  DVIRSignature,
  DVIRTrailer,
} from 'app/models/vehicleInspection/DVIRParts'
import { DVIRResolutionType, DVIRStatus } from 'app/models/vehicleInspection/dvirConstants'

/**
 * NO_DEFECTS goes with an empty list of defects here, and the report that still waits for support
 * has null instead of a resolution.
 */
const { NO_DEFECTS, DEFECTS_CORRECTED, DEFECTS_SAFE } = DVIRResolutionType
/**
 * The status has to agree with the signatures. Pending support review has the reporting one alone,
 * and pending follow-up adds support's, unless no defects were found. A resolved report also has
 * the follow-up signature.
 */
const { PENDING_SUPPORT_REVIEW, PENDING_FOLLOWUP_REVIEW, RESOLVED } = DVIRStatus

export const cannedDVIRCarrier = new DVIRCarrier({
  version: '1',
  name: 'Prairie Lantern Freight',
  timezone: 'US/Central',
})

/**
 * The VIN decides whether the phone already has the vehicle; the remote ID is the key by which the
 * reports below name it.
 */
export const cannedDVIRVehicles = [
  { remoteId: 'vehicle:2', version: 3, cmvPowerUnitNumber: 'cmv-2', vin: '4V4NC9EH1JN180355' },
  { remoteId: 'vehicle:3', version: 9, cmvPowerUnitNumber: 'cmv-3', vin: '1M1AW07Y4HM070412' },
]

/**
 * The order matters, because reports take slices: positions 0 to 5 belong to dvir:1, 6 to dvir:4,
 * and 7 to 12 to dvir:5. A new row in the middle would move defects to another report. The times
 * lie between the inspection and the reporting signature, and a trailer number must be one of the
 * report's own trailers.
 */
const cannedDefects = [
  defect('2017-10-03T05:41-05:00', 'Exhaust', 'Rattles when idling'),
  defect('2017-10-03T05:42-05:00', 'Tires', 'Left steer tire is worn'),
  defect('2017-10-03T05:43-05:00', 'Mirrors', 'Right mirror is cracked'),
  defect('2017-10-03T05:45-05:00', 'Lights - All', 'Left marker light is out', '53-118'),
  defect('2017-10-03T05:46-05:00', 'Doors', 'Lower hinge is bent', '53-118'),
  defect('2017-10-03T05:48-05:00', 'Landing Gear', 'Crank handle is missing', '28-042'),
  defect('2017-12-11T06:10-06:00', 'Defroster/Heater', 'Slow to warm up'),
  defect('2018-01-09T14:16-06:00', 'Brakes - Service', 'Pulls to the right'),
  defect('2018-01-09T14:17-06:00', 'Windshield Wipers', 'Blades are torn'),
  defect('2018-01-09T14:18-06:00', 'Horns', 'City horn is silent'),
  defect('2018-01-09T14:19-06:00', 'Other', 'Passenger seat belt sticks'),
  defect('2018-01-09T14:21-06:00', 'Tires', 'Right rear outer tire has a cut', '53-201'),
  defect('2018-01-09T14:22-06:00', 'Other', 'Floor board is loose', '28-042'),
]

/** A scribble. */
const signatureData =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAGAAAAAgAQMAAADXDu8XAAAABlBMVEX///8AAABVwtN+AAAAAXRSTlMAQObYZgAAAK1JREFUeNpjYKAUMD9A5hX+QOLIz0Pi8LHPPwDnyDH++ADn2DM8sP4D4xgzPpDnZ4Nyips/8DDvh1qQ2Gwgx/gBasHDdgM7xgP2EAsOtlmYMz6QY7c/AOZIFDM/kGH+ALLg4DmJZOYCOcYH1kBDDpwBckDa5BkgHDYDM8YHMiBlEA4zhNMD4SSAOX0SyewFMJk2i2LmBKABIM7j9gJziDAQlDM/sIP7B6iAgVoAAFlNOzhRYefjAAAAAElFTkSuQmCC'

// The demo driver of the mock backend.
const driver = signer('driver:1', 'Dana', 'Whitlock')
/**
 * Has another name than the demo driver, so reports signed here don't count as the driver's own.
 */
const colleague = signer('driver:2', 'Priya', 'Sandoval')
/**
 * Signs for support. The stored report keeps this signature, but not the remote ID that comes with
 * it.
 */
const mechanic = signer('mechanic:1', 'Walt', 'Jankowski')

// These have backend IDs, because reports without one are uploaded.
export const cannedDVIRs = [
  {
    remoteId: 'dvir:1',
    inspectedAt: Temporal.Instant.from('2017-10-03T05:40-05:00'),
    locationDescription: 'MO Kansas City',
    status: RESOLVED,
    resolution: DEFECTS_CORRECTED,
    reporting: driver('2017-10-03T05:50-05:00', 'Not safe to drive'),
    support: mechanic('2017-10-03T11:20-05:00', 'All repaired'),
    followup: colleague('2017-10-04T06:05-05:00'),
    vehicle: { remoteId: 'vehicle:2', odometer: 188_204 },
    trailers: trailers('53-118', '28-042'),
    defects: cannedDefects.slice(0, 6),
  },
  {
    remoteId: 'dvir:2',
    inspectedAt: Temporal.Instant.from('2017-11-06T06:15-06:00'),
    locationDescription: 'KS Emporia',
    status: PENDING_FOLLOWUP_REVIEW,
    resolution: NO_DEFECTS,
    reporting: colleague('2017-11-06T06:25-06:00'),
    vehicle: { remoteId: 'vehicle:2', odometer: 193_877 },
    trailers: trailers('53-118'),
    defects: [],
  },
  {
    remoteId: 'dvir:3',
    inspectedAt: Temporal.Instant.from('2017-11-20T17:30-06:00'),
    locationDescription: 'OK Tulsa',
    status: RESOLVED,
    resolution: NO_DEFECTS,
    reporting: colleague('2017-11-20T17:40-06:00', 'Ready for the next trip'),
    followup: driver('2017-11-21T05:30-06:00'),
    vehicle: { remoteId: 'vehicle:3', odometer: 90_415 },
    trailers: [],
    defects: [],
  },
  {
    remoteId: 'dvir:4',
    inspectedAt: Temporal.Instant.from('2017-12-11T06:05-06:00'),
    locationDescription: 'TX Waco',
    status: PENDING_FOLLOWUP_REVIEW,
    resolution: DEFECTS_SAFE,
    reporting: driver('2017-12-11T06:15-06:00'),
    support: mechanic('2017-12-11T09:00-06:00', 'Thermostat is ordered'),
    vehicle: { remoteId: 'vehicle:3', odometer: 94_060 },
    trailers: trailers('53-201'),
    defects: cannedDefects.slice(6, 7),
  },
  {
    remoteId: 'dvir:5',
    inspectedAt: Temporal.Instant.from('2018-01-09T14:15-06:00'),
    locationDescription: 'AR Little Rock',
    status: PENDING_SUPPORT_REVIEW,
    resolution: null,
    reporting: driver('2018-01-09T14:25-06:00', 'Please look at the brakes first'),
    vehicle: { remoteId: 'vehicle:2', odometer: 201_336 },
    trailers: trailers('53-201', '28-042'),
    defects: cannedDefects.slice(7),
  },
]

/**
 * Without a trailer, the defect belongs to the vehicle itself.
 */
function defect(time: string, unit: string, notes: string, trailer: string | null = null) {
  // The text has its own UTC offset, so the result doesn't depend on the phone's time zone:
  // 05:41-05:00 is 10:41 UTC.
  const createdAt = Temporal.Instant.from(time)
  // The UUID differs from one run to the next, so it can't identify a canned defect in a test.
  return new DVIRDefect({ createdAt, uuid: crypto.randomUUID(), unit, notes, trailer })
}

/**
 * Fixes the person first and returns a function that signs at a given time, so one person can sign
 * several reports. The inner function reads signatureData when it runs, so that constant must be
 * set before the first signature is made.
 */
function signer(remoteId: string, firstName: string, lastName: string) {
  return (at: string, notes: string | null = null) => {
    const time = Temporal.Instant.from(at)
    const signature = new DVIRSignature({ firstName, lastName, time, notes, signatureData })
    return { remoteId, signature }
  }
}

/**
 * Makes new trailer objects on each call, so reports with the same unit number don't share one.
 */
function trailers(...unitNumbers: string[]) {
  return unitNumbers.map(unitNumber => new DVIRTrailer({ unitNumber }))
}
