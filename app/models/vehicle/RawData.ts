import { formatInstant } from 'app/core/time/instant'
import { mapTable, Types } from '../RecordBase'
import type { Device } from './Device'
import type { Vehicle } from './Vehicle'

/** Records with an earlier time come from a module whose clock was never set. */
export const earliestRecordMs = Date.parse('2017-01-01T00:00:00Z')

export const RawDataType = {
  Missing: 'missing',
  StreamedData: 'streamed',
  PowerOn: 'poweron',
  EngineOn: 'engineon',
  EngineOff: 'engineoff',
  MotionStart: 'motionstart',
  MotionStop: 'motionstop',
  Connect: 'connect',
  Disconnect: 'disconnect',
  /** The regular record of a running module. */
  Partial: 'partial',
  Data: 'data',
  GPSLoss: 'gpsloss',
} as const

const measurements = {
  deviceId: Types.INT(),
  vehicleId: Types.INT(),
  type: Types.STR(),
  vin: Types.STR(),
  time: Types.DATETIME(),
  /** Milliseconds. */
  duration: Types.NUMBER(),
  rpm: Types.NUMBER(),
  /** Speeds are in km/h, distances in km, and engine hours in hours. */
  speed: Types.NUMBER(),
  inMotion: Types.BOOL(),
  odometer: Types.NUMBER(),
  /** The odometer was calculated from the distance driven with the malfunction lamp on. */
  odometerFromMIL: Types.BOOL(),
  tripDistance: Types.NUMBER(),
  engineHours: Types.NUMBER(),
  tripEngineHours: Types.NUMBER(),
  engineRunning: Types.BOOL(),
  batteryVoltage: Types.NUMBER(),
  gpsDateTime: Types.DATETIME(),
  gpsLat: Types.NUMBER({ serializedName: 'gps_latitude' }),
  gpsLon: Types.NUMBER({ serializedName: 'gps_longitude' }),
  gpsSpeed: Types.NUMBER(),
  gpsHeading: Types.NUMBER(),
  gpsNumSats: Types.INT(),
  gpsAlt: Types.NUMBER({ serializedName: 'gps_altitude' }),
  /** Dilution of precision. */
  gpsDOP: Types.NUMBER(),
  /** The module numbers its records: `seqNo` counts up within the generation `seqGen`. */
  seqGen: Types.INT(),
  seqNo: Types.INT(),
  firmwareVersion: Types.STR(),
  /** Percent. */
  fuelLevel1: Types.NUMBER(),
  fuelLevel2: Types.NUMBER(),
  dtcType: Types.STR(),
  /** Trouble codes, as `ObdDtc` numbers them. */
  dtc: Types.LISTOF(Types.NUMBER(), { default: null }),
  /** The malfunction indicator lamp is on. */
  mil: Types.BOOL({ serializedName: 'mil_status' }),
}

type Measurement = keyof typeof measurements

/** A record from an ELD module, which was streamed live or had been stored by the module. */
export class RawData extends mapTable({
  name: 'RawData',
  tableName: 'rawData',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    remoteId: Types.STR(),
    ...measurements,
    /** The module waits for confirmation that the phone has stored this record. */
    ackRequired: Types.TRANSIENT<boolean>(),
    isLive: Types.TRANSIENT<boolean>(),
    receivedAt: Types.TRANSIENT<Temporal.Instant>(),
    /** The module didn't know the time, so the record has the phone's time. */
    isTimedByPhone: Types.TRANSIENT<boolean>(),
  },
}) {
  /** The fields that the backend takes, in its order. */
  static readonly backendFieldNames = Object.keys(measurements) as readonly Measurement[]

  toBackendRow(
    names: readonly Measurement[],
    { devicesById, vehiclesById }: KnownRecords,
  ): unknown[] {
    const values = {
      ...this,
      // Never send a local ID: on the backend, it could belong to another module or vehicle.
      deviceId: devicesById.get(this.deviceId!)?.remoteId ?? null,
      vehicleId: vehiclesById.get(this.vehicleId!)?.remoteId ?? null,
      time: this.time && formatInstant(this.time),
      gpsDateTime: this.gpsDateTime && formatInstant(this.gpsDateTime),
      dtcType: this.dtcType ?? 'UNKNOWN',
      dtc: this.dtc ?? [],
      mil: this.mil === null ? 'UNKNOWN' : this.mil ? 'ON' : 'OFF',
    }
    return names.map(name => values[name])
  }
}

/** The phone's modules and vehicles by their local IDs. */
interface KnownRecords {
  devicesById: ReadonlyMap<number, Device>
  vehiclesById: ReadonlyMap<number, Vehicle>
}
