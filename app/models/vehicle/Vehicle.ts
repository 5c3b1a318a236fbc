import type { Carrier } from '../profile/Carrier'
import { Model, mapTable, Types } from '../RecordBase'
import { withoutMark } from './VIN'

export interface VehicleQuirks {
  /** Goes up with each record that has an engine speed, and down if it's missing while driving. */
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
    /** The quirks still have to be uploaded. */
    isDirty: Types.BOOL(),
    carrierId: Types.INT(),
    vin: Types.STR({ backendName: 'vin', serialize: withoutMark }),
    cmvPowerUnitNumber: Types.STR({ backendName: 'power_unit_number' }),
    hasAutoIdlePD: Types.BOOL({ backendName: 'has_auto_idle_pd', default: false }),
    /** What phones have observed about the vehicle, such as whether it reports its engine speed. */
    quirks: Types.OBJECT<VehicleQuirks>({ backendName: 'quirks' }),

    isEngineRunning: Types.TRANSIENT<boolean>(),
    isInMotion: Types.TRANSIENT<boolean>(),
    speed: Types.TRANSIENT<number>(),
    engineHours: Types.TRANSIENT<number>(),
    vehicleMiles: Types.TRANSIENT<number>(),
    tripEngineHours: Types.TRANSIENT<number>(),
    tripVehicleMiles: Types.TRANSIENT<number>(),
    /** The time and the instruments at the latest start of the engine. */
    startTime: Types.TRANSIENT<Temporal.Instant>(),
    startOdometer: Types.TRANSIENT<number>(),
    startHours: Types.TRANSIENT<number>(),
    /** The ID of the vehicle's entry in today's log. */
    instanceId: Types.TRANSIENT<string>(),
  },
}) {
  /** Reads the backend's data as values for updating a vehicle. */
  static objFromBackend(data: object) {
    return Model.valuesFromBackend(data, Vehicle)
  }
  static fromBackend(data: object, carrier: Carrier) {
    return new Vehicle({ ...Vehicle.objFromBackend(data), carrierId: carrier.id })
  }

  /** True if the vehicle's records include the engine speed. */
  get hasRpm() {
    return (this.quirks?.rpmq ?? 0) >= 0
  }
}
