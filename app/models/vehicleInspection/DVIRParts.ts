import type { Carrier } from '../profile/Carrier'
import { Model, Types } from '../RecordBase'
import type { Vehicle } from '../vehicle/Vehicle'
import { DVIRDefectType } from './dvirConstants'

/** The carrier as it was at the inspection. */
export class DVIRCarrier extends Model.createType({
  name: 'DVIRCarrier',
  snakeCase: true,
  fields: {
    remoteId: Types.STR({ serializedName: 'id' }),
    name: Types.STR(),
    /** Text, because the backend uses text here, although `Carrier` has a number. */
    version: Types.STR(),
    timezone: Types.TIME_ZONE(),
  },
}) {
  static fromCarrier({ remoteId, name, version, timezone }: Carrier) {
    return new DVIRCarrier({ remoteId, name, version: version?.toString(), timezone })
  }
}

/** The power unit as it was at the inspection. */
export class DVIRVehicle extends Model.createType({
  name: 'DVIRVehicle',
  snakeCase: true,
  fields: {
    remoteId: Types.STR({ serializedName: 'id' }),
    version: Types.INT(),
    vin: Types.STR(),
    powerUnitNumber: Types.STR(),
    odometer: Types.NUMBER(),
  },
}) {
  static fromVehicle(vehicle: Vehicle, odometer: number | null) {
    const { remoteId, version, vin, cmvPowerUnitNumber: powerUnitNumber } = vehicle
    return new DVIRVehicle({ remoteId, version, vin, powerUnitNumber, odometer })
  }
}

export class DVIRTrailer extends Model.createType({
  name: 'DVIRTrailer',
  snakeCase: true,
  fields: { unitNumber: Types.STR({ required: true }) },
}) {}

export class DVIRImage extends Model.createType({
  name: 'DVIRImage',
  snakeCase: true,
  fields: {
    remoteId: Types.STR({ serializedName: 'id' }),
    createdAt: Types.DATETIME(),
    localPath: Types.STR({ serializedName: 'localPath' }),
  },
}) {}

export class DVIRDefect extends Model.createType({
  name: 'DVIRDefect',
  snakeCase: true,
  fields: {
    createdAt: Types.DATETIME(),
    /** The same in every report that mentions this defect. */
    uuid: Types.STR(),
    /** The label of the defective part. */
    unit: Types.STR(),
    notes: Types.STR(),
    images: Types.LISTOF(DVIRImage),
    /** The unit number of the trailer. Null if the power unit has the defect. */
    trailer: Types.STR(),
  },
}) {
  get type() {
    return this.trailer === null ? DVIRDefectType.Tractor : DVIRDefectType.Trailer
  }
}

/** Returns the defects of the trailer with this unit number. Null means the power unit. */
export const getDefectsOf = (defects: readonly DVIRDefect[] = [], unitNumber: string | null) =>
  defects.filter(({ trailer }) => trailer === unitNumber)

export class DVIRSignature extends Model.createType({
  name: 'DVIRSignature',
  snakeCase: true,
  fields: {
    firstName: Types.STR(),
    lastName: Types.STR(),
    notes: Types.STR(),
    time: Types.DATETIME({ serializedName: 'created_at' }),
    /** The picture as a data URI. */
    signatureData: Types.STR({ serializedName: 'image_data' }),
  },
}) {}
