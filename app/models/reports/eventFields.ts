import {
  boolToIntString,
  formatDate,
  formatDay,
  formatNumber,
  formatPosition,
  formatText,
  formatTime,
  to16bitHexString,
} from 'app/core/format'
import { getLogger } from 'app/core/logging'
import { formatInstant } from 'app/core/time/instant'
import { ChangeRequestUserRoles } from 'app/models/log/changeRequestConstants'
import type { DailyLogVehicle } from 'app/models/log/DailyLogParts'
import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import type { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { EventCheckXor, eld8bitCheckCode, eldSimpleChecksum } from './checkValues'
import type { ReportEldEvent } from './DailyReport'
import { cleanText, TextLength } from './outputText'

export type EventField = Exclude<keyof ReportEldEvent, 'userOrder' | 'vehicleOrder' | 'clone'>

/** The data that the texts of an event depend on, in addition to the event. */
interface Context {
  log: DailyLog
  /** Minutes east of UTC. */
  utcOffset: number
  /** True during personal conveyance, when the ELD reports the truck's position less precisely. */
  isPersonal: boolean
  vehicle: DailyLogVehicle | undefined
}

type Format = (event: ELDEvent, context: Context) => string | boolean | null

const logger = getLogger('app.models.reports')

/**
 * Returns a function that reads the fields of an event as the output file shows them. If the log's
 * own entry doesn't identify the vehicle, pass the one under which the event is listed.
 */
export function createFieldReader(
  event: ELDEvent,
  log: DailyLog,
  utcOffset: number,
  vehicle = log.getVehicleByInstanceId(event.vehicleInstanceId),
) {
  const isPersonal = log.getEventUseType(event) === EventCode.UseTypeChange.APU
  const context = { log, utcOffset, isPersonal, vehicle }
  return (field: EventField) => formatField(event, field, context)
}

function formatField(event: ELDEvent, field: EventField, context: Context) {
  const format = formats[field]
  const text = format ? format(event, context) : event[field as keyof ELDEvent]
  if (text != null) return typeof text === 'boolean' ? text : String(text)
  // An event with a missing value must not keep the officer from seeing the others.
  logger.error(`event ${event.sequenceNo} of ${context.log.date} has no ${field}`)
  return ''
}

const formats: { readonly [Field in EventField]?: Format } = {
  sequenceNo: event => to16bitHexString(event.sequenceNo),
  eventCode: ({ eventType, eventCode }, { isPersonal }) => {
    if (eventType === EventType.IntermediateLog) return isPersonal ? '2' : '1'
    if (eventType !== EventType.EngineStartStop || eventCode < 1 || eventCode > 4) {
      return eventCode == null ? null : String(eventCode)
    }
    // Codes 1 and 3 come with the exact position, 2 and 4 with a less precise one.
    const isPowerUp = eventCode <= 2
    return String((isPowerUp ? 1 : 3) + Number(isPersonal))
  },
  eventDate: ({ eventDateTime }, { utcOffset }) => formatDate(eventDateTime, utcOffset),
  eventTime: ({ eventDateTime }, { utcOffset }) => formatTime(eventDateTime, utcOffset),
  eventDateTime: event => formatInstant(event.eventDateTime),
  tripVehicleMiles: reading('tripVehicleMiles', 9999, 0),
  tripEngineHours: reading('tripEngineHours', 99.9, 1),
  totalVehicleMiles: reading('totalVehicleMiles', 9_999_999, 0),
  totalEngineHours: reading('totalEngineHours', 99_999.9, 1),
  latitude: (event, { isPersonal }) => formatPosition(event.latitude, isPersonal),
  longitude: (event, { isPersonal }) => formatPosition(event.longitude, isPersonal),
  dxSinceLastFix: event => formatNumber(event.dxSinceLastFix ?? 0, 6),
  malfunctionIndicatorStatus: event => boolToIntString(event.malfunctionIndicatorStatus),
  diagnosticIndicatorStatus: event => boolToIntString(event.diagnosticIndicatorStatus),
  isUnidentified: event => event.isUnidentified,
  annotation: event => formatText(event.annotation, TextLength.Annotation),
  locationDescription: event => formatText(event.locationDescription, TextLength.Annotation),
  certifyForDate: (_, { log }) => formatDay(log.date),
  signatureData: event => event.signatureData ?? '',
  driver: (event, { log }) => (findOrigin(event, log) ?? log.driver).email ?? '',
  userType: (event, { log }) =>
    findOrigin(event, log)?.role === ChangeRequestUserRoles.MANAGER ? 'S' : 'D',
  vehicle: (_, { vehicle }) =>
    formatText(vehicle?.vehiclePowerUnitNumber, TextLength.PowerUnitNumber),
  vin: (_, { vehicle }) => vehicle?.vehicleVin ?? '',
  trailerNumber: (_, { log }) => formatText(log.trailerInfo, TextLength.TrailerNumber),
  shippingInfo: (_, { log }) => formatText(log.shippingInfo, TextLength.ShippingInfo),
  checkCode: (event, context) => {
    const texts = [
      ...checkedFields.map(field => formatField(event, field, context)),
      // Cut these texts as in the file: after cleaning them, which can turn one special character
      // into two.
      cleanText(context.vehicle?.vehiclePowerUnitNumber, TextLength.PowerUnitNumber),
      cleanText(String(formatField(event, 'driver', context)), TextLength.Username),
    ]
    return eld8bitCheckCode(eldSimpleChecksum(texts.join('')), EventCheckXor)
  },
}

const checkedFields = [
  'eventType',
  'eventCode',
  'eventDate',
  'eventTime',
  'tripVehicleMiles',
  'tripEngineHours',
  'latitude',
  'longitude',
] as const

function reading(
  field: 'tripVehicleMiles' | 'tripEngineHours' | 'totalVehicleMiles' | 'totalEngineHours',
  max: number,
  decimals: number,
): Format {
  return (event, { isPersonal }) =>
    isPersonal && event.eventType !== EventType.EngineStartStop
      ? ''
      : formatNumber(event[field], max, decimals)
}

const findOrigin = (event: ELDEvent, log: DailyLog) =>
  event.originUserInstanceId ? log.getUserByInstanceId(event.originUserInstanceId) : undefined
