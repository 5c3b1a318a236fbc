import { Vehicle } from '../vehicle/Vehicle'
import { DVIR } from './DVIR'
import { DVIRVehicle } from './DVIRParts'
import { DVIRResolutionType, DVIRStatus } from './dvirConstants'

type DVIRValues = ConstructorParameters<typeof DVIR>[0]

/** An inspection that the driver is working on. A defect without a `uuid` is new. */
export interface WorkingDVIR extends Partial<Omit<DVIRValues, 'vehicle'>> {
  vehicle?: Vehicle | null
  vehicleOdometer?: number | null
  /** The truck whose earlier reports `carryOver` has searched, and the defects in these reports. */
  carriedOver?: { vehicle: Vehicle; defectIds: readonly (string | null)[] }
}

/** Returns a report for correction, without its signatures, because it has to be signed again. */
export function toWorkingDVIR(dvir: DVIR): WorkingDVIR {
  const { remoteId, version, vin, powerUnitNumber: cmvPowerUnitNumber, odometer } = dvir.vehicle
  const { carrierId, vehicleId } = dvir
  return {
    ...dvir,
    ...unsigned,
    vehicle: new Vehicle({ id: vehicleId, carrierId, remoteId, version, vin, cmvPowerUnitNumber }),
    vehicleOdometer: odometer,
  }
}

/** The fields that are set again when the report is signed. */
const unsigned = {
  createdAt: undefined,
  status: undefined,
  resolution: undefined,
  reportingUserRemoteId: undefined,
  reportingSignature: undefined,
  supportUserRemoteId: undefined,
  supportSignature: undefined,
  followupUserRemoteId: undefined,
  followupSignature: undefined,
} satisfies WorkingDVIR

/** Creates the report that the driver has signed. */
export function completeDVIR(working: WorkingDVIR): DVIR {
  const { vehicle, vehicleOdometer = null, carriedOver, defects = [], ...values } = working
  const createdAt = Temporal.Now.instant()
  const isKnown = Boolean(working.remoteId)
  return new DVIR({
    ...(values as DVIRValues),
    createdAt,
    vehicle: DVIRVehicle.fromVehicle(vehicle!, vehicleOdometer),
    defects: defects.map(defect =>
      defect.clone({
        uuid: defect.uuid ?? crypto.randomUUID(),
        createdAt: defect.uuid ? defect.createdAt : createdAt,
        // A corrected report keeps its photos. A new one gets none from earlier reports.
        images: isKnown ? defect.images.filter(({ remoteId }) => remoteId) : [],
      }),
    ),
    status: defects.length > 0 ? DVIRStatus.PENDING_SUPPORT_REVIEW : DVIRStatus.RESOLVED,
    resolution: defects.length > 0 ? null : DVIRResolutionType.NO_DEFECTS,
  })
}
