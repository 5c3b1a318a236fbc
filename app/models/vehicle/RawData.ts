import { formatInstant } from 'app/core/time/instant'
import { mapTable, Types } from '../RecordBase'
import type { Device } from './Device'
import type { Vehicle } from './Vehicle'

/** A module whose clock was never set tells earlier times. */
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
  /** Speeds are km/h, distances km, engine hours hours. */
  speed: Types.NUMBER(),
  inMotion: Types.BOOL(),
  odometer: Types.NUMBER(),
  /** The odometer was worked out from the distance driven with the malfunction lamp on. */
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
  /** The module counts its records by a number within a generation. */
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

/** A record of an ELD module, streamed or from its store. */
export class RawData extends mapTable({
  name: 'RawData',
  tableName: 'rawData',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    remoteId: Types.STR(),
    ...measurements,
    /** The module waits to hear that this record is safe. */
    ackRequired: Types.TRANSIENT<boolean>(),
    isLive: Types.TRANSIENT<boolean>(),
    receivedAt: Types.TRANSIENT<Temporal.Instant>(),
    /** The module had no time to tell: that of the record is the phone's. */
    isTimedByPhone: Types.TRANSIENT<boolean>(),
  },
}) {
  /** What the back-end takes, in its order. */
  static readonly backendFieldNames = Object.keys(measurements) as readonly Measurement[]

  toBackendRow(
    names: readonly Measurement[],
    { devicesById, vehiclesById }: KnownRecords,
  ): unknown[] {
    const values = {
      ...this,
      // A local id could be that of another one there.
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

/** By their local ids. */
interface KnownRecords {
  devicesById: ReadonlyMap<number, Device>
  vehiclesById: ReadonlyMap<number, Vehicle>
}
