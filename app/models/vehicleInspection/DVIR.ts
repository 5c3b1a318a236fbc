import { assert } from 'app/core/assert'
import { Model, mapTable, Types } from '../RecordBase'
import { DVIRCarrier, DVIRDefect, DVIRSignature, DVIRTrailer, DVIRVehicle } from './DVIRParts'

/** A driver vehicle inspection report (DVIR) about a power unit and its trailers. */
export class DVIR extends mapTable({
  name: 'DVIR',
  tableName: 'dvir',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    /** Null until the backend has the report. */
    remoteId: Types.STR(),
    version: Types.INT(),
    createdAt: Types.DATETIME({ required: true }),
    inspectedAt: Types.DATETIME({ required: true }),
    carrierId: Types.INT({ serializedName: 'carrierId' }),
    /** The driver whose copy of the report this is. */
    userId: Types.INT({ serializedName: 'userId' }),
    vehicleId: Types.INT({ serializedName: 'vehicleId' }),
    carrier: Types.MODEL(DVIRCarrier, { required: true }),
    vehicle: Types.MODEL(DVIRVehicle, { required: true }),
    status: Types.STR({ required: true }),
    resolution: Types.STR(),
    latitude: Types.NUMBER(),
    longitude: Types.NUMBER(),
    locationDescription: Types.STR({ required: true }),
    trailers: Types.LISTOF(DVIRTrailer),
    defects: Types.LISTOF(DVIRDefect),
    reportingUserRemoteId: Types.STR({ serializedName: 'reporting_user_id', required: true }),
    reportingSignature: Types.MODEL(DVIRSignature, { required: true }),
    /** The mechanic or other employee of the carrier who reviewed the defects. */
    supportUserRemoteId: Types.STR({ serializedName: 'support_user_id' }),
    supportSignature: Types.MODEL(DVIRSignature),
    /** The driver who takes the vehicle next. */
    followupUserRemoteId: Types.STR({ serializedName: 'followup_user_id' }),
    followupSignature: Types.MODEL(DVIRSignature),
  },
}) {
  static fromBackend({ id, defects, ...data }: BackendDVIR) {
    return Model.deserialize(
      {
        ...data,
        remote_id: id,
        defects: defects?.map(readDefect),
        reporting_user_id: data.reporting_driver_id,
        followup_user_id: data.followup_driver_id,
      },
      DVIR,
    )
  }

  get timezone() {
    return this.carrier.timezone
  }

  toBackendCreate() {
    assert(this.remoteId === null, 'cannot create a dvir that already has a remoteId')
    const { created_at } = Model.serialize(this)
    return { created_at, vehicle_id: this.vehicle.remoteId, ...describeInspection(this) }
  }

  /** The latest step that changed the report: the inspection, its review or its follow-up. */
  get lastStep() {
    if (this.followupSignature) return 'followup_review'
    return this.supportSignature ? 'mechanic_review' : 'edit'
  }

  /**
   * Returns the latest step for the backend. The status doesn't show which one that was, because a
   * correction may need no review.
   */
  toBackendUpdate() {
    const { lastStep, remoteId, version, resolution } = this
    assert(remoteId !== null, 'cannot update a dvir without a remoteId')
    const { support_signature, followup_signature } = Model.serialize(this)
    const update = {
      id: remoteId,
      version,
      edit: null,
      mechanic_review: null,
      followup_review: null,
    }
    if (lastStep === 'edit') {
      const inspection = describeInspection(this)
      return { ...update, edit: { fields: Object.keys(inspection), ...inspection } }
    }
    return lastStep === 'mechanic_review'
      ? { ...update, mechanic_review: { resolution, signature: support_signature } }
      : { ...update, followup_review: { signature: followup_signature } }
  }
}

/** A report in the form that the backend sends it. */
export interface BackendDVIR {
  id: string
  defects?: readonly BackendDefect[] | null
  reporting_driver_id?: string | null
  followup_driver_id?: string | null
}

interface BackendDefect {
  images?: readonly { file_id: string }[] | null
}

function readDefect({ images, ...defect }: BackendDefect) {
  return { ...defect, images: images?.map(({ file_id, ...image }) => ({ ...image, id: file_id })) }
}

/** Returns the fields that the driver can correct until the report is reviewed. */
function describeInspection(dvir: DVIR) {
  const { carrier, vehicle } = dvir
  const data = Model.serialize(dvir)
  return {
    inspected_at: data.inspected_at,
    carrier_name: carrier.name,
    carrier_version: carrier.version,
    timezone: carrier.timezone,
    vehicle_version: vehicle.version,
    vehicle_power_unit_number: vehicle.powerUnitNumber,
    vehicle_odometer: vehicle.odometer,
    latitude: dvir.latitude,
    longitude: dvir.longitude,
    location_description: dvir.locationDescription,
    reporting_signature: data.reporting_signature,
    trailers: data.trailers,
    defects: dvir.defects.map(describeDefect),
  }
}

function describeDefect(defect: DVIRDefect) {
  const images = defect.images.map(image => {
    const { created_at, id } = Model.serialize(image)
    return { created_at, file_id: id }
  })
  return { ...Model.serialize(defect), images }
}
