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
 * What the driver enters in the log's header; the rest of that follows the profile. The next day begins with
 * it, a signature covers it, and the driver is told when it was lost, or when the carrier wants it changed.
 */
const enteredFields = {
  /** The trailers' numbers, empty until the driver has entered them. Null says: no trailer. */
  trailerInfo: Types.STR(),
  shippingInfo: Types.STR({ default: '' }),
  coDriver: Types.MODEL(DailyLogCoDriver, { deserialize: readCoDriver }),
}
export type EnteredField = keyof typeof enteredFields
export const enteredFieldNames = Object.keys(enteredFields) as EnteredField[]

/** What the driver signs besides the events. */
export const signedFieldNames = [
  'initialDutyStatus',
  'initialUseType',
  ...enteredFieldNames,
] as const

/** A driver's log of one log day, as the daily log events up to `sourceSequenceNo` made it. */
export class DailyLog extends mapTable({
  name: 'DailyLog',
  tableName: 'dailyLog',
  snakeCase: true,
  fields: {
    id: Types.ID(),
    userId: Types.INT(),
    date: Types.DATE({ required: true }),
    /** The log's span, its end excluded. */
    startTime: Types.DATETIME({ required: true }),
    endTime: Types.DATETIME({ required: true }),

    carrier: Types.MODEL(DailyLogCarrier, { default: () => new DailyLogCarrier() }),
    driver: Types.MODEL(DailyLogDriver, { default: () => new DailyLogDriver() }),
    ...enteredFields,

    users: Types.LISTOF(DailyLogUserInfo),
    vehicles: Types.LISTOF(DailyLogVehicle),
    locks: Types.LISTOF(DailyLogLock),
    violations: Types.LISTOF(Violation),
    /** By time, then in the order in which they were recorded. */
    eldEvents: Types.LISTOF(ELDEvent),
    hasUnidentifiedEldEvents: Types.BOOL({ default: false }),
    changeRequestRemoteIds: Types.LISTOF(Types.STR(), { serializedName: 'change_request_ids' }),
    /** Certified by the driver. */
    isSigned: Types.BOOL({ default: false }),

    // At the start of the day.
    initialDutyStatus: Types.INT({ default: EventCode.DutyStatusChange.OffDuty }),
    initialDutyStatusEvent: Types.MODEL(ELDEvent),
    initialUseType: Types.INT({ default: EventCode.UseTypeChange.Normal }),
    initialUseTypeEvent: Types.MODEL(ELDEvent),
    initialActiveDiagnostics: Types.LISTOF(Types.STR()),
    initialActiveMalfunctions: Types.LISTOF(Types.STR()),
    initialDSHistory: Types.MODEL(DSHistory, { serializedName: 'initial_duty_status_history' }),

    // At the end of the log.
    currentDutyStatus: Types.INT({ default: EventCode.DutyStatusChange.OffDuty }),
    currentUseType: Types.INT({ default: EventCode.UseTypeChange.Normal }),
    currentActiveDiagnostics: Types.LISTOF(Types.STR()),
    currentActiveMalfunctions: Types.LISTOF(Types.STR()),
    currentLatitude: Types.NUMBER_OR_STRING(),
    currentLongitude: Types.NUMBER_OR_STRING(),
    currentLocationDescription: Types.STR(),
    currentVehicleInstanceId: Types.STR(),

    /** The first and the last daily log event that made this log. */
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

  // Over a driver's logs, oldest first.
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
  static readonly isLockedAtTime = search.isLockedAtTime
  static readonly getMaxSequenceNo = search.getMaxSequenceNo
  static readonly getMaxEldSequenceNo = search.getMaxEldSequenceNo

  /** Like the back-end's data, a row without events is damaged. A part of a log may lack them. */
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

  /** What can be read of a log, and which of its fields make no sense. Without a day it is null. */
  static partFromBackend(data: object) {
    // Only a null says that there was no trailer.
    const { record, damaged } = Model.deserializePart({ trailer_info: '', ...data }, DailyLog)
    // Without its events a log looks like a day off.
    return { record, damaged: 'eld_events' in data ? damaged : [...damaged, 'eld_events'] }
  }

  /** Reads a change of one header field, named by its serialised path. */
  static headerFieldFromBackendChangeRequest(request: { field: string; value: unknown }) {
    const field = DailyLog.fieldPathFromSerializedKeyPath(request.field)
    assert(DailyLog.headerFields.has(field.split('.')[0]), `field=${field} is not a valid header`)
    const isCoDriver = field === 'coDriver' && request.value
    return { field, value: isCoDriver ? readCoDriver(request.value) : request.value }
  }

  /** The field of a serialised path, if it is the driver who enters it. */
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
  /** The vehicles driven, in order; one that was left and taken again is there twice. */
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
  /** Since when the use type is what it is now; null when it never changed. */
  get useTypeChangedAt() {
    const isChange = ({ eventType }: ELDEvent) => eventType === EventType.UseTypeChange
    const event = this.activeEldEvents.findLast(isChange) ?? this.initialUseTypeEvent
    return event?.eventDateTime ?? null
  }
  /** The use type during an event; a change at the very same time counts. */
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

  /** The duty statuses before and in this log, up to a time if one is given. */
  computeDSHistory(upTo?: Temporal.Instant) {
    const last = this.eldEvents.at(-1)
    const isPartial = upTo && last && isBefore(upTo, last.eventDateTime)
    return isPartial ? computeHistory(this, upTo) : getWholeHistory(this)
  }

  /** New header values, by their paths, where the driver's or the carrier's data has changed. */
  getHeaderFieldEditsFromUser(user: User, carrier: Carrier) {
    const newCarrier = DailyLogCarrier.fromCarrier(carrier)
    const { startTime, timezone } = this.carrier
    return {
      ...findEdits('driver', this.driver, DailyLogDriver.fromUser(user)),
      // The log keeps the day and zone that it was begun with.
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
      // By the ELD's own clock, or after damage, it may lie before what was recorded earlier.
      if (isBefore(event.eventDateTime, endTime)) return event.clone({ eventDateTime: endTime })
      endTime = event.eventDateTime
      return event
    }),
    log,
  )
}

function findEdits<T extends DailyLogDriver | DailyLogCarrier>(part: string, from: T, to: T) {
  // Each upload of a profile counts its version on. That alone must not cost a log its signature.
  if (to.clone({ version: from.version }).equals(from)) return {}
  return Object.fromEntries(
    Object.keys(Model.getType(to).fields)
      .map(name => [name, to[name as keyof T]] as const)
      .filter(([name, value]) => !recordEquals(value, from[name as keyof T]))
      .map(([name, value]) => [`${part}.${name}`, value]),
  )
}

/** The back-end sends an empty one where there is none. */
function readCoDriver(data: unknown): DailyLogCoDriver | null {
  const coDriver = Model.deserialize(data as object, DailyLogCoDriver)
  return Object.values(coDriver).some(Boolean) ? coDriver : null
}
