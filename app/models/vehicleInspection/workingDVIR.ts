import { Vehicle } from '../vehicle/Vehicle'
import { DVIR } from './DVIR'
import { DVIRVehicle } from './DVIRParts'
import { DVIRResolutionType, DVIRStatus } from './dvirConstants'

type DVIRValues = ConstructorParameters<typeof DVIR>[0]

/** The values of an inspection that the driver is at work on. A defect without `uuid` is new. */
export interface WorkingDVIR extends Partial<Omit<DVIRValues, 'vehicle'>> {
  vehicle?: Vehicle | null
  vehicleOdometer?: number | null
  /** For which truck earlier reports were gone through, and the defects that they told of. */
  carriedOver?: { vehicle: Vehicle; defectIds: readonly (string | null)[] }
}

/** What the driver begins with who corrects a report: it has to be signed again. */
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

/** What is given anew with the signatures. */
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

/** The report that the driver has signed. */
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
        // Those of an earlier report stay with it.
        images: isKnown ? defect.images.filter(({ remoteId }) => remoteId) : [],
      }),
    ),
    status: defects.length > 0 ? DVIRStatus.PENDING_SUPPORT_REVIEW : DVIRStatus.RESOLVED,
    resolution: defects.length > 0 ? null : DVIRResolutionType.NO_DEFECTS,
  })
}
