/*
 * Turns the events of a daily log into the text records of a report. The event's type picks the
 * fields to read, a field reader formats them, and the positions of the truck and the user in the
 * report's lists are added where the type calls for them. Those positions count from 1, so the
 * users and vehicles passed in must be in the same order as in the report.
 */
import { EventRecordStatus, EventType } from 'app/models/log/eldEventCodes'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { ReportEldEvent, type ReportUser } from '../DailyReport'
import { createFieldReader, type EventField } from '../eventFields'
import { TextLength } from '../outputText'
import type { DayVehicles } from './DayVehicles'

const { DriverCertification, DriverLoginLogout, EngineStartStop, Malfunction } = EventType

const always: readonly EventField[] = [
  'sequenceNo',
  'eventType',
  'eventCode',
  'eventDate',
  'eventTime',
  'eventDateTime',
]

/** The fields of duty status changes, use type changes and intermediate logs. */
const statusFields: readonly EventField[] = [
  'eventRecordStatus',
  'eventRecordOrigin',
  'tripVehicleMiles',
  'tripEngineHours',
  'latitude',
  'longitude',
  'dxSinceLastFix',
  'driver',
  'userType',
  'annotation',
  'locationDescription',
  'malfunctionIndicatorStatus',
  'diagnosticIndicatorStatus',
  'checkCode',
  'isUnidentified',
]

/**
 * Types without an entry use statusFields. List only fields that the type has a value for, because
 * the field reader logs an error for each one that is null.
 */
const fieldsByType: Readonly<Record<number, readonly EventField[]>> = {
  [DriverCertification]: ['certifyForDate', 'signatureData'],
  [DriverLoginLogout]: ['driver', 'totalVehicleMiles', 'totalEngineHours'],
  [EngineStartStop]: [
    'totalVehicleMiles',
    'totalEngineHours',
    'latitude',
    'longitude',
    'locationDescription',
    'vehicle',
    'vin',
    'trailerNumber',
    'shippingInfo',
  ],
  [Malfunction]: ['malfunctionDiagnosticCode', 'totalVehicleMiles', 'totalEngineHours'],
}

interface Day {
  log: DailyLog
  users: readonly ReportUser[]
  vehicles: DayVehicles
  utcOffset: number
}

/** Returns the day's events, newest first. Engine events are only included if they are active. */
export const describeEvents = (day: Day) =>
  [...day.log.eldEvents]
    .filter(
      ({ eventType, eventRecordStatus }) =>
        eventType !== EngineStartStop || eventRecordStatus === EventRecordStatus.Active,
    )
    .sort((a, b) => b.eventDateTime.epochMilliseconds - a.eventDateTime.epochMilliseconds)
    .map(event => toReportEldEvent(event, day))

export function toReportEldEvent(event: ELDEvent, day: Day) {
  const { log, users, utcOffset } = day
  const { eventType } = event
  // If getVehicle returns undefined, the reader's default parameter applies and looks the truck up
  // in the log.
  const getField = createFieldReader(event, log, utcOffset, day.vehicles.getVehicle(event))
  const fields = [...always, ...(fieldsByType[eventType ?? 0] ?? statusFields)]
  const texts = Object.fromEntries(fields.map(field => [field, getField(field)]))
  if (eventType === DriverLoginLogout) return new ReportEldEvent(texts)
  if (eventType === EngineStartStop) {
    // The truck found here replaces the vehicle and VIN just read. If none is found, the spread
    // adds nothing and those texts stay.
    return new ReportEldEvent({ ...texts, ...findEngineVehicle(event, day) })
  }
  const vehicleOrder = findVehicleOrder(event, day)
  if (eventType === DriverCertification || eventType === Malfunction) {
    return new ReportEldEvent({ ...texts, vehicleOrder })
  }
  // listUsers falls back to the driver in the same way, so an identified event with an unknown
  // origin still finds its user.
  const origin = log.getUserByInstanceId(event.originUserInstanceId) ?? log.driver
  const userIndex = users.findIndex(user => (user.email ?? '') === (origin.email ?? ''))
  // The first user has position 1, and a user who isn't in the list gets an empty text.
  const userOrder = userIndex < 0 ? '' : String(userIndex + 1)
  return new ReportEldEvent({ ...texts, vehicleOrder, userOrder })
}

/**
 * Returns the position of the event's truck in the list. If the event has no truck, the one that
 * was used closest to its time counts, except for intermediate logs.
 */
function findVehicleOrder(event: ELDEvent, { vehicles }: Day) {
  const isIntermediate = event.eventType === EventType.IntermediateLog
  const order = vehicles.getOrder(event) ?? (isIntermediate ? null : vehicles.findNearest(event))
  return String(order ?? '')
}

function findEngineVehicle(event: ELDEvent, { vehicles }: Day) {
  const order = vehicles.getOrder(event)
  // Position 2 reads list[1]. With no position at all, the 0 leads to list[-1], which is
  // undefined.
  const found = vehicles.list[(order ?? vehicles.findNearest(event) ?? 0) - 1]
  if (!found) return {}
  const { powerUnitNumber, vin } = found
  const vehicle = order ? powerUnitNumber : powerUnitNumber?.slice(0, TextLength.PowerUnitNumber)
  return { vehicle, vin }
}
