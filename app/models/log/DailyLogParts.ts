/*
 * Defines the carrier, people, vehicles and locks that belong to a daily log. The field groups are
 * shared with the event payloads, so a change to one alters both the stored events and the parts
 * of the log. Carrier and driver are copied from the profile models through adapters. A vehicle
 * has initial and current readings, from which its distance and its continuity between logs are
 * worked out.
 */
import { isBefore } from 'app/core/time/instant'
import { Carrier } from '../profile/Carrier'
import { User } from '../profile/User'
import { Model, Types } from '../RecordBase'
import { recordEquals } from '../recordEquals'
import type { Device } from '../vehicle/Device'
import type { Vehicle } from '../vehicle/Vehicle'
import { LogDate } from './LogDate'

export const personFields = {
  remoteId: Types.STR({ serializedName: 'id' }),
  firstName: Types.STR(),
  lastName: Types.STR(),
  email: Types.STR(),
}

/** A vehicle, and the ELD module ("logger") that recorded its data. */
export const vehicleFields = {
  vehicleRemoteId: Types.STR({ serializedName: 'vehicle_id' }),
  vehicleVin: Types.STR(),
  vehiclePowerUnitNumber: Types.STR(),
  loggerRemoteId: Types.STR({ serializedName: 'logger_id' }),
  loggerProductName: Types.STR(),
  loggerSerialNumber: Types.STR(),
  loggerDisplayName: Types.STR(),
}
/**
 * Covers the vehicle and its logger, but none of the readings. `Object.keys` is typed as
 * `string[]`, hence the cast.
 */
export const vehicleFieldNames = Object.keys(vehicleFields) as (keyof typeof vehicleFields)[]

export const initialReadings = {
  initialTotalVehicleMiles: Types.NUMBER(),
  initialTotalEngineHours: Types.NUMBER(),
  initialTripVehicleMiles: Types.NUMBER(),
  initialTripEngineHours: Types.NUMBER(),
}

/**
 * Returns the `vehicleFields` and `initialReadings` of a vehicle and the module connected to it.
 */
export function describeVehicle(vehicle: Vehicle, device: Device | null) {
  // The vehicle's readings at the moment of the call become the initial ones. Without a device the
  // logger fields are undefined, while the vehicle's values are still filled in.
  return {
    vehicleRemoteId: vehicle.remoteId,
    vehicleVin: vehicle.vin,
    vehiclePowerUnitNumber: vehicle.cmvPowerUnitNumber,
    loggerRemoteId: device?.remoteId,
    loggerProductName: device?.productName,
    loggerSerialNumber: device?.serialNumber,
    loggerDisplayName: device?.displayName,
    initialTotalVehicleMiles: vehicle.vehicleMiles,
    initialTotalEngineHours: vehicle.engineHours,
    initialTripVehicleMiles: vehicle.tripVehicleMiles,
    initialTripEngineHours: vehicle.tripEngineHours,
  }
}

export const currentReadings = {
  currentTotalVehicleMiles: Types.NUMBER(),
  currentTotalEngineHours: Types.NUMBER(),
  currentTripVehicleMiles: Types.NUMBER(),
  currentTripEngineHours: Types.NUMBER(),
}

/**
 * `startTime` and `timezone` are what `LogDate` needs to find a log day, so the record itself can
 * be passed as its `LogDay`.
 */
export class DailyLogCarrier extends Model.createType({
  name: 'DailyLogCarrier',
  snakeCase: true,
  fields: {
    remoteId: Types.STR({ serializedName: 'id' }),
    version: Types.INT(),
    name: Types.STR(),
    streetAddress: Types.STR(),
    city: Types.STR(),
    state: Types.STR(),
    phoneNumber: Types.STR(),
    dotNumber: Types.STR(),
    zipcode: Types.STR(),
    timezone: Types.TIME_ZONE(),
    startTime: Types.TIME_OF_DAY({ serializedName: 'start_time_of_day' }),
  },
}) {
  /**
   * The arrow function delays the reading of `copyCarrier` until the first call. That constant is
   * assigned further down, after this class exists, so reading it directly in the initializer
   * would throw while the module loads.
   */
  static fromCarrier = (carrier: Carrier) => copyCarrier(carrier)

  /** Returns the date of the log day that includes the instant. */
  getDateForTime(time: Temporal.Instant) {
    return LogDate.at(time, this)
  }
}

export class DailyLogDriver extends Model.createType({
  name: 'DailyLogDriver',
  snakeCase: true,
  fields: {
    version: Types.INT(),
    ...personFields,
    state: Types.STR(),
    licenseNumber: Types.STR(),
    phoneNumber: Types.STR(),
    allowYardMove: Types.BOOL(),
    allowPersonalConveyance: Types.BOOL(),
    exemptFromHosRules: Types.BOOL(),
    dutyCycleType: Types.STR(),
    vehicleType: Types.STR(),
    hosRulesMode: Types.STR(),
    exUs30MinuteBreak: Types.BOOL(),
    exUs24HourCycleReset: Types.BOOL(),
    splitBerthEnabled: Types.BOOL(),
  },
}) {
  /**
   * Wrapped for the same reason as `fromCarrier`.
   */
  static fromUser = (user: User) => copyDriver(user)
}

export class DailyLogCoDriver extends Model.createType({
  name: 'DailyLogCoDriver',
  snakeCase: true,
  fields: personFields,
}) {}

/** A co-driver from a log, or from a search among the carrier's drivers. */
export type CoDriver = Pick<DailyLogCoDriver, keyof typeof personFields>

/** A person who has contributed to a log: its driver, a co-driver or one of the carrier's staff. */
export class DailyLogUserInfo extends Model.createType({
  name: 'DailyLogUserInfo',
  snakeCase: true,
  fields: {
    instanceId: Types.STR(),
    role: Types.STR(),
    ...personFields,
    changeRequestRemoteId: Types.STR({ serializedName: 'change_request_id' }),
    initialActivityTime: Types.DATETIME(),
    lastActivityTime: Types.DATETIME(),
  },
}) {}

export class DailyLogVehicle extends Model.createType({
  name: 'DailyLogVehicle',
  snakeCase: true,
  fields: {
    instanceId: Types.STR(),
    ...vehicleFields,
    ...initialReadings,
    ...currentReadings,
    connectionStartTime: Types.DATETIME(),
    connectionEndTime: Types.DATETIME(),
  },
}) {
  get milesDriven() {
    // Trip miles take precedence, and total miles count only if a trip reading is null. Trip
    // readings of 12 and 57 give 45, whatever the totals are. If the trip start is null and the
    // totals are 1000 and 1030, the result is 30. `??` keeps a trip distance of 0, where `||`
    // would go on to the totals.
    return (
      difference(this.currentTripVehicleMiles, this.initialTripVehicleMiles) ??
      difference(this.currentTotalVehicleMiles, this.initialTotalVehicleMiles) ??
      0
    )
  }

  /**
   * Returns true if this vehicle continues with the readings that it had at the end of an earlier
   * log.
   */
  isDerivativeOf(earlier: DailyLogVehicle) {
    const { mileage, engineHours } = recordEquals
    // Each initial reading here is compared with the current reading of the earlier record: if
    // that one stopped at 57 trip miles, this one has to start there. An earlier record that is
    // still connected matches whatever end time this one has, but once it has an end time, both
    // must agree.
    return (
      this.instanceId === earlier.instanceId &&
      (!earlier.connectionEndTime ||
        recordEquals(this.connectionEndTime, earlier.connectionEndTime)) &&
      mileage(this.initialTripVehicleMiles, earlier.currentTripVehicleMiles) &&
      engineHours(this.initialTripEngineHours, earlier.currentTripEngineHours) &&
      mileage(this.initialTotalVehicleMiles, earlier.currentTotalVehicleMiles) &&
      engineHours(this.initialTotalEngineHours, earlier.currentTotalEngineHours)
    )
  }
}

/** Prevents edits to header fields and to a stretch of time. */
export class DailyLogLock extends Model.createType({
  name: 'DailyLogLock',
  snakeCase: true,
  fields: {
    instanceId: Types.STR(),
    isActive: Types.BOOL(),
    startTime: Types.DATETIME(),
    endTime: Types.DATETIME(),
    reason: Types.STR(),
    /** The serialized names of the locked header fields. */
    headerFields: Types.LISTOF(Types.STR()),
    properties: Types.OBJECT({ default: () => ({}) }),
  },
}) {
  includesTime(time: Temporal.Instant) {
    const { startTime, endTime } = this
    // The start is included and the end is not: a lock from 10:00 to 11:00 covers 10:00 but not
    // 11:00. A lock that lacks either time covers no instant.
    return !!startTime && !!endTime && !isBefore(time, startTime) && isBefore(time, endTime)
  }
}

/**
 * The adapters need the finished classes, so they are created below them.
 */
const copyCarrier = Model.createAdapter(DailyLogCarrier, Carrier)
const copyDriver = Model.createAdapter(DailyLogDriver, User)

function difference(current: number | null, initial: number | null) {
  // Null means that the distance is unknown, as opposed to 0, and makes `milesDriven` try its next
  // source.
  return current === null || initial === null ? null : current - initial
}
