import { assert } from 'app/core/assert'
import { remember } from 'app/core/remember'
import { isBefore } from 'app/core/time/instant'
import { MAX_DEVICE_CLOCK_DRIFT_MS } from '../ApplicationError'
import type { Carrier } from '../profile/Carrier'
import type { User } from '../profile/User'
import { Model, mapTable, type Row, Types } from '../RecordBase'
import { recordEquals } from '../recordEquals'
import {
  DailyLogCarrier,
  DailyLogCoDriver,
  DailyLogDriver,
  DailyLogLock,
  DailyLogUserInfo,
  DailyLogVehicle,
} from './DailyLogParts'
import { DSHistory } from './DSHistory'
import * as search from './dailyLogSearch'
import { ELDEvent } from './ELDEvents'
import { EventCode, EventType } from './eldEventCodes'
import { Violation } from './Violation'

/**
 * The header fields that the driver enters. All others are copied from the profile. The next day
 * starts with the same values, and a signature covers them. The driver is notified if a value was
 * lost, or if the carrier asks to change it.
 */
const enteredFields = {
  /** The trailer numbers. Empty until the driver has entered them, null if there is no trailer. */
  trailerInfo: Types.STR(),
  shippingInfo: Types.STR({ default: '' }),
  coDriver: Types.MODEL(DailyLogCoDriver, { deserialize: readCoDriver }),
}
export type EnteredField = keyof typeof enteredFields
export const enteredFieldNames = Object.keys(enteredFields) as EnteredField[]

/** The fields that a signature covers, in addition to the events. */
export const signedFieldNames = [
  'initialDutyStatus',
  'initialUseType',
  ...enteredFieldNames,
] as const

/** A driver's log of one log day: the result of all daily log events up to `sourceSequenceNo`. */
export class DailyLog extends mapTable({
  name: 'DailyLog',
  tableName: 'dailyLog',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    userId: Types.INT(),
    date: Types.DATE({ required: true }),
    /** The period that the log covers, excluding `endTime`. */
    startTime: Types.DATETIME({ required: true }),
    endTime: Types.DATETIME({ required: true }),

    carrier: Types.MODEL(DailyLogCarrier, { default: () => new DailyLogCarrier() }),
    driver: Types.MODEL(DailyLogDriver, { default: () => new DailyLogDriver() }),
    ...enteredFields,

    users: Types.LISTOF(DailyLogUserInfo),
    vehicles: Types.LISTOF(DailyLogVehicle),
    locks: Types.LISTOF(DailyLogLock),
    violations: Types.LISTOF(Violation),
    /** Sorted by time, then in the order in which they were recorded. */
    eldEvents: Types.LISTOF(ELDEvent),
    hasUnidentifiedEldEvents: Types.BOOL({ default: false }),
    changeRequestRemoteIds: Types.LISTOF(Types.STR(), { serializedName: 'change_request_ids' }),
    /** True if the driver has certified the log. */
    isSigned: Types.BOOL({ default: false }),

    // The values at the start of the day.
    initialDutyStatus: Types.INT({ default: EventCode.DutyStatusChange.OffDuty }),
    initialDutyStatusEvent: Types.MODEL(ELDEvent),
    initialUseType: Types.INT({ default: EventCode.UseTypeChange.Normal }),
    initialUseTypeEvent: Types.MODEL(ELDEvent),
    initialActiveDiagnostics: Types.LISTOF(Types.STR()),
    initialActiveMalfunctions: Types.LISTOF(Types.STR()),
    initialDSHistory: Types.MODEL(DSHistory, { serializedName: 'initial_duty_status_history' }),

    // The values at the end of the log.
    currentDutyStatus: Types.INT({ default: EventCode.DutyStatusChange.OffDuty }),
    currentUseType: Types.INT({ default: EventCode.UseTypeChange.Normal }),
    currentActiveDiagnostics: Types.LISTOF(Types.STR()),
    currentActiveMalfunctions: Types.LISTOF(Types.STR()),
    currentLatitude: Types.NUMBER_OR_STRING(),
    currentLongitude: Types.NUMBER_OR_STRING(),
    currentLocationDescription: Types.STR(),
    currentVehicleInstanceId: Types.STR(),

    /** The numbers of the event that created this log and of the latest one that changed it. */
    initialSequenceNo: Types.INT(),
    sourceSequenceNo: Types.INT({ default: 0 }),
    maxEldSequenceNo: Types.INT({ default: 0 }),
    createdAt: Types.DATETIME(),
    updatedAt: Types.DATETIME(),
  },
}) {
  static readonly headerFields: ReadonlySet<string> = new Set([
    'carrier',
    'driver',
    ...enteredFieldNames,
  ])
  static readonly serializedHeaderFields = Array.from(
    DailyLog.headerFields,
    name => DailyLog.fields[name].serializedName,
  )

  // These functions take all logs of a driver, oldest first.
  static readonly findIndexForDate = search.findIndexForDate
  static readonly getNewIndexForDate = search.getNewIndexForDate
  static readonly findIndexForTime = search.findIndexForTime
  static readonly getSlotForDate = search.getSlotForDate
  static readonly getDateForTime = search.getDateForTime
  static readonly findLastEvent = search.findLastEvent
  static readonly findNextEvent = search.findNextEvent
  static readonly findActiveEventAfterTime = search.findActiveEventAfterTime
  static readonly findLastActiveEventBeforeDate = search.findLastActiveEventBeforeDate
  static readonly getEventsInTimeRange = search.getEventsInTimeRange
  static readonly getActiveEventsInTimeRange = search.getActiveEventsInTimeRange
  static readonly findVehicleByInstanceId = search.findVehicleByInstanceId
  static readonly isLockedAtTime = search.isLockedAtTime
  static readonly getMaxSequenceNo = search.getMaxSequenceNo
  static readonly getMaxEldSequenceNo = search.getMaxEldSequenceNo

  /**
   * Reads a log from its row in the database. Throws if the row has no events, because the log is
   * then damaged. Events may only be missing if the row was read without that column.
   */
  static override fromRow<R>(row: Row) {
    assert(row.eldEvents !== null, 'the events of a log are missing')
    // biome-ignore lint/complexity/noThisInStatic: it reads a row as the class that it is called on
    return super.fromRow(row) as R
  }

  static fromBackend(data: object) {
    const { record, damaged } = DailyLog.partFromBackend(data)
    assert(record && damaged.length === 0, `a log makes no sense, unusable fields=${damaged}`)
    return record
  }

  /**
   * Returns the readable part of a log, and the names of its invalid fields. The record is null if
   * not even the log's day can be read.
   */
  static partFromBackend(data: object) {
    // Null means that there was no trailer, so a missing value counts as "not entered yet".
    const { record, damaged } = Model.deserializePart({ trailer_info: '', ...data }, DailyLog)
    // Without its events, the log would look like a day off.
    return { record, damaged: 'eld_events' in data ? damaged : [...damaged, 'eld_events'] }
  }

  /**
   * Reads the backend's request to change one header field. The field is named by its serialized
   * path.
   */
  static headerFieldFromBackendChangeRequest(request: { field: string; value: unknown }) {
    const field = DailyLog.fieldPathFromSerializedKeyPath(request.field)
    assert(DailyLog.headerFields.has(field.split('.')[0]), `field=${field} is not a valid header`)
    const isCoDriver = field === 'coDriver' && request.value
    return { field, value: isCoDriver ? readCoDriver(request.value) : request.value }
  }

  /** Returns the field that a serialized path leads to, if it's one that the driver enters. */
  static findEnteredField(path: string) {
    const [key] = path.split('.')
    return enteredFieldNames.find(name => DailyLog.fields[name].serializedName === key)
  }

  get timezone() {
    return this.carrier.timezone
  }
  get activeEldEvents() {
    return getActiveEldEvents(this)
  }
  get malfunctionIndicator() {
    return this.currentActiveMalfunctions.length > 0
  }
  get diagnosticIndicator() {
    return this.currentActiveDiagnostics.length > 0
  }
  get currentVehicle() {
    return this.getVehicleByInstanceId(this.currentVehicleInstanceId)
  }
  /** The vehicles driven, in order. A vehicle is listed again if the driver returned to it. */
  get activeVehicles() {
    return getActiveVehicles(this)
  }

  getEldEventBySequenceNo(sequenceNo: number | null | undefined) {
    return this.eldEvents.find(event => event.sequenceNo === sequenceNo)
  }
  getUserByInstanceId(instanceId: string | null) {
    return this.users.find(user => user.instanceId === instanceId)
  }
  getVehicleByInstanceId(instanceId: string | null) {
    return this.vehicles.find(vehicle => vehicle.instanceId === instanceId)
  }
  findLockByInstanceId(instanceId: string | null) {
    return this.locks.find(lock => lock.instanceId === instanceId)
  }

  isLockedAtTime(time: Temporal.Instant) {
    return this.locks.some(lock => lock.isActive && lock.includesTime(time))
  }
  isHeaderFieldLocked(name: string) {
    assert(DailyLog.headerFields.has(name), `invalid header field name=${name}`)
    const { serializedName } = DailyLog.fields[name]
    return this.locks.some(lock => lock.isActive && lock.headerFields.includes(serializedName))
  }

  getDutyStatusAt(time: Temporal.Instant) {
    return this.getActiveCodeAt(time, EventType.DutyStatusChange) ?? this.initialDutyStatus
  }
  getUseTypeAt(time: Temporal.Instant) {
    return this.getActiveCodeAt(time, EventType.UseTypeChange) ?? this.initialUseType
  }
  /** When the current use type started. Null if the use type has never changed. */
  get useTypeChangedAt() {
    const isChange = ({ eventType }: ELDEvent) => eventType === EventType.UseTypeChange
    const event = this.activeEldEvents.findLast(isChange) ?? this.initialUseTypeEvent
    return event?.eventDateTime ?? null
  }
  /** Returns the use type during an event. A change at exactly the same time counts. */
  getEventUseType(event: { eventDateTime: Temporal.Instant }) {
    return this.getUseTypeAt(event.eventDateTime)
  }

  getMalfunctionsAt(time: Temporal.Instant) {
    const { ELDMalfunctionLogged, ELDMalfunctionCleared } = EventCode.Malfunction
    const initial = this.initialActiveMalfunctions
    return this.getConditionsAt(time, initial, ELDMalfunctionLogged, ELDMalfunctionCleared)
  }
  getDiagnosticsAt(time: Temporal.Instant) {
    const { DataDiagnosticEventLogged, DataDiagnosticEventCleared } = EventCode.Malfunction
    const initial = this.initialActiveDiagnostics
    return this.getConditionsAt(
      time,
      initial,
      DataDiagnosticEventLogged,
      DataDiagnosticEventCleared,
    )
  }
  getMalfunctionIndicatorAt(time: Temporal.Instant) {
    return this.getMalfunctionsAt(time).length > 0
  }
  getDiagnosticIndicatorAt(time: Temporal.Instant) {
    return this.getDiagnosticsAt(time).length > 0
  }

  getMilesDriven() {
    const ids = new Set(this.activeEldEvents.map(event => event.vehicleInstanceId))
    return this.vehicles
      .filter(vehicle => ids.has(vehicle.instanceId))
      .reduce((miles, vehicle) => miles + vehicle.milesDriven, 0)
  }

  /** Returns the duty statuses before and in this log, up to the given time if there is one. */
  computeDSHistory(upTo?: Temporal.Instant) {
    const last = this.eldEvents.at(-1)
    const isPartial = upTo && last && isBefore(upTo, last.eventDateTime)
    return isPartial ? computeHistory(this, upTo) : getWholeHistory(this)
  }

  /**
   * Returns new values, by path, for the header fields that differ from the driver's and the
   * carrier's profile.
   */
  getHeaderFieldEditsFromUser(user: User, carrier: Carrier) {
    const newCarrier = DailyLogCarrier.fromCarrier(carrier)
    const { startTime, timezone } = this.carrier
    return {
      ...findEdits('driver', this.driver, DailyLogDriver.fromUser(user)),
      // The log keeps the start of its day and the time zone that it was created with.
      ...findEdits('carrier', this.carrier, newCarrier.clone({ startTime, timezone })),
    }
  }

  toBackend() {
    const { id, user_id, ...data } = Model.serialize(this)
    return data
  }

  private getActiveCodeAt(time: Temporal.Instant, eventType: number) {
    return this.activeEldEvents.findLast(
      event => event.eventType === eventType && !isBefore(time, event.eventDateTime),
    )?.eventCode
  }

  private getConditionsAt(
    time: Temporal.Instant,
    initial: readonly string[],
    logged: number,
    cleared: number,
  ) {
    const conditions = new Set(initial)
    for (const event of this.eldEvents) {
      const { eventType, eventCode, malfunctionDiagnosticCode: condition } = event
      if (eventType !== EventType.Malfunction || !condition) continue
      if (isBefore(time, event.eventDateTime)) continue
      if (eventCode === logged) conditions.add(condition)
      if (eventCode === cleared) conditions.delete(condition)
    }
    return [...conditions]
  }
}

const getActiveEldEvents = remember((log: DailyLog) =>
  log.eldEvents.filter(event => event.isActiveForDriver),
)

const getActiveVehicles = remember((log: DailyLog) =>
  log.activeEldEvents
    .map(event => event.vehicleInstanceId)
    .filter(id => id !== null)
    .filter((id, index, ids) => id !== ids[index - 1])
    .map(id => log.getVehicleByInstanceId(id))
    .filter(vehicle => vehicle !== undefined),
)

const getWholeHistory = remember((log: DailyLog) => computeHistory(log))

function computeHistory(log: DailyLog, upTo?: Temporal.Instant): DSHistory {
  const earliest = log.startTime.epochMilliseconds - MAX_DEVICE_CLOCK_DRIFT_MS
  const latest = log.endTime.epochMilliseconds + MAX_DEVICE_CLOCK_DRIFT_MS
  const events = log.activeEldEvents.filter(event => {
    const time = event.eventDateTime.epochMilliseconds
    return (
      event.eventType === EventType.DutyStatusChange &&
      time > earliest &&
      time < latest &&
      !(upTo && time > upTo.epochMilliseconds)
    )
  })
  const history = log.initialDSHistory ?? DSHistory.initialize(log.startTime, log.carrier)
  let { endTime } = history
  return history.updateWithEvents(
    events.map(event => {
      // The event can be earlier than the previous one if the ELD's clock has timed it, or if the
      // log was damaged.
      if (isBefore(event.eventDateTime, endTime)) return event.clone({ eventDateTime: endTime })
      endTime = event.eventDateTime
      return event
    }),
    log,
  )
}

function findEdits<T extends DailyLogDriver | DailyLogCarrier>(part: string, from: T, to: T) {
  // Each upload of a profile increases its version. That alone must not remove the log's signature.
  if (to.clone({ version: from.version }).equals(from)) return {}
  return Object.fromEntries(
    Object.keys(Model.getType(to).fields)
      .map(name => [name, to[name as keyof T]] as const)
      .filter(([name, value]) => !recordEquals(value, from[name as keyof T]))
      .map(([name, value]) => [`${part}.${name}`, value]),
  )
}

/** Returns null for an empty co-driver, which the backend sends if there is none. */
function readCoDriver(data: unknown): DailyLogCoDriver | null {
  const coDriver = Model.deserialize(data as object, DailyLogCoDriver)
  return Object.values(coDriver).some(Boolean) ? coDriver : null
}
