import type { Carrier } from '../profile/Carrier'
import { Model, mapTable, Types } from '../RecordBase'
import { withoutMark } from './VIN'

export interface VehicleQuirks {
  /** Rises with records that have an engine speed, falls with those that lack it while driving. */
  rpmq?: number
  [other: string]: unknown
}

/** A truck, with its live state while its ELD module is connected. */
export class Vehicle extends mapTable({
  name: 'Vehicle',
  tableName: 'vehicle',
  fields: {
    id: Types.ID(),
    remoteId: Types.STR({ backendName: 'id' }),
    version: Types.INT({ backendName: 'version' }),
    /** Its quirks are still to be uploaded. */
    isDirty: Types.BOOL(),
    carrierId: Types.INT(),
    vin: Types.STR({ backendName: 'vin', serialize: withoutMark }),
    cmvPowerUnitNumber: Types.STR({ backendName: 'power_unit_number' }),
    hasAutoIdlePD: Types.BOOL({ backendName: 'has_auto_idle_pd', default: false }),
    /** What was observed of this vehicle, such as how its engine speed is reported. */
    quirks: Types.OBJECT<VehicleQuirks>({ backendName: 'quirks' }),

    isEngineRunning: Types.TRANSIENT<boolean>(),
    isInMotion: Types.TRANSIENT<boolean>(),
    speed: Types.TRANSIENT<number>(),
    engineHours: Types.TRANSIENT<number>(),
    vehicleMiles: Types.TRANSIENT<number>(),
    tripEngineHours: Types.TRANSIENT<number>(),
    tripVehicleMiles: Types.TRANSIENT<number>(),
    /** At the last start of the engine. */
    startTime: Types.TRANSIENT<Temporal.Instant>(),
    startOdometer: Types.TRANSIENT<number>(),
    startHours: Types.TRANSIENT<number>(),
    /** Its entry in today's log. */
    instanceId: Types.TRANSIENT<string>(),
  },
}) {
  /** The values that the back-end gives, for changing a vehicle. */
  static objFromBackend(data: object) {
    return Model.valuesFromBackend(data, Vehicle)
  }
  static fromBackend(data: object, carrier: Carrier) {
    return new Vehicle({ ...Vehicle.objFromBackend(data), carrierId: carrier.id })
  }

  /** Whether its records tell the engine speed. */
  get hasRpm() {
    return (this.quirks?.rpmq ?? 0) >= 0
  }
}
