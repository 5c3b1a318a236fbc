/*
 * Turns a finished report into what a reader sees: titled fields, events grouped by type, a
 * description of the rules and the signature. describeReport converts each event once and then
 * filters that one list, so the groups share the same event objects and keep the report's order.
 * Times are shown in the carrier's time zone, or in UTC if the header has none.
 */
import {
  formatDateForDisplay,
  formatDateForDisplayShort,
  formatTimeForDisplay,
  reformatDateForDisplay,
  reformatDateForDisplayShort,
  reformatTimeForDisplay,
} from 'app/core/format'
import { remember } from 'app/core/remember'
import { parseInstant } from 'app/core/time/instant'
import { formatPattern } from 'app/core/time/pattern'
import { calculateDailyLogPeriod } from 'app/models/log/dailyLogUtils'
import { EventRecordStatus, EventType } from 'app/models/log/eldEventCodes'
import type { DailyReport, ReportEldEvent, ReportHeader } from './DailyReport'

/**
 * A titled value of the report. It holds both versions, so that one list serves the driver's page
 * and that of the unidentified driver.
 */
interface ReportField {
  title: string
  value: string
  /** The value on the page of the unidentified driver. */
  unidentifiedValue: string
}

/** An event in readable form. */
export interface ReportEvent extends Omit<ReportEldEvent, 'clone'> {
  /** The event's number, in decimal. */
  seqId: string
  /** The date and time in the carrier's time zone. */
  date: string
  time: string
}

export type ReportDescription = ReturnType<typeof describeReport>

/** Returns what the screen and the printout show an officer about one day. */
export const describeReport = remember((report: DailyReport) => {
  const { header, eldEvents } = report
  const timezone = header.carrierTimezone ?? 'UTC'
  const events = eldEvents.map(event => describeEvent(event, timezone))
  // The field reader writes event types as texts, so they must become numbers before the
  // comparison.
  const ofTypes = (...types: number[]) =>
    events.filter(({ eventType }) => types.includes(Number(eventType)))
  const { DutyStatusChange, IntermediateLog, UseTypeChange } = EventType
  // These three types are split below by isUnidentified, so a record ends up in one list or the
  // other, not both.
  const records = ofTypes(DutyStatusChange, IntermediateLog, UseTypeChange)
  return {
    date: report.date,
    rules: describeRules(header),
    duration: describeDuration(report, timezone),
    fields: listFields(report, timezone),
    statusEvents: records.filter(event => !event.isUnidentified),
    unidentifiedEvents: records.filter(event => event.isUnidentified),
    certificationEvents: ofTypes(EventType.DriverCertification),
    malfunctionEvents: ofTypes(EventType.Malfunction),
    loginEvents: ofTypes(EventType.DriverLoginLogout),
    engineEvents: ofTypes(EventType.EngineStartStop),
    signature: findSignature(report, timezone),
  }
})

function describeEvent(event: ReportEldEvent, timezone: string): ReportEvent {
  // The event must have a date and time, since the assertion only silences the type checker.
  const time = parseInstant(event.eventDateTime!)
  // The spread comes first so that the readable certifyForDate replaces the raw one. The sequence
  // number is hexadecimal: 1A becomes 26.
  return {
    ...event,
    seqId: String(Number.parseInt(event.sequenceNo ?? '0', 16)),
    date: formatDateForDisplay(time, timezone) ?? '',
    time: formatTimeForDisplay(time, timezone) ?? '',
    certifyForDate: reformatDateForDisplay(event.certifyForDate),
  }
}

function describeRules({ hosRuleDescription, vehicleType, dutyCycleType }: ReportHeader) {
  if (hosRuleDescription) return hosRuleDescription
  const vehicle = vehicleType === 'property' ? 'Property' : 'Passenger'
  // Other values take the second choice, so a missing cycle type reads as 60HR-7Day.
  return `US ${vehicle} ${dutyCycleType === '8' ? '70HR-8Day' : '60HR-7Day'}`
}

function describeDuration({ date, header }: DailyReport, timezone: string) {
  // With || an empty text also leads to midnight, not just null.
  const startTime = reformatTimeForDisplay(header.carrierStartTimeOfDay) || '00:00:00'
  const { startTimeObj, hours } = calculateDailyLogPeriod(date, timezone, startTime)
  return `1 Calendar Day - ${hours} Hours - ${formatPattern(startTimeObj, 'z')}`
}

function listFields(report: DailyReport, timezone: string): readonly ReportField[] {
  const { header, createdAt, eldEvents } = report
  // The parts are put together below as month, day and two-digit year: 2024-03-09 becomes 030924.
  const [year, month, day] = report.date.split('-')
  // Records that are no longer active don't count here, although they still appear in
  // unidentifiedEvents.
  const hasUnidentified = eldEvents.some(
    event => event.isUnidentified && Number(event.eventRecordStatus) === EventRecordStatus.Active,
  )
  // A reading of 0 arrives as the text "0", which is truthy, so it still shows as 0 mi. Null and
  // empty texts get no unit.
  const withUnit = (value: string | null, unit: string) => (value ? `${value} ${unit}` : '')
  const shared = (title: string, value: string | null) => {
    const text = value ?? ''
    return { title, value: text, unidentifiedValue: text }
  }
  // Keeps the driver's data off the unidentified driver's page unless a replacement text is given.
  const own = (title: string, value: string | null, unidentifiedValue = '') => ({
    title,
    value: value ?? '',
    unidentifiedValue,
  })
  return [
    shared('Date of report', reformatDateForDisplayShort(`${month}${day}${year.slice(2)}`)),
    shared('Date of report generation', formatDateForDisplayShort(createdAt, timezone)),
    shared('Carrier USDOT No.', header.carrierDotNumber),
    shared('Carrier name', header.carrierName),
    shared('24HR period starting time', reformatTimeForDisplay(header.carrierStartTimeOfDay)),
    shared('Time zone offset from UTC', describeOffset(header.tzOffset)),
    own('Driver last name', header.lastName),
    own('Driver first name', header.firstName),
    own('ELD username', header.email, 'Unknown'),
    own('Driver license issuing state', header.state),
    own('Driver license No.', header.licenseNumber),
    shared('CMV power unit No.', header.powerUnitNumber),
    shared('CMV VIN', header.vin),
    own('Shipping document No.', header.shippingInfo),
    shared('ELD identifier', header.eldIdentifier),
    shared('Provider', 'Korvanta LLC'),
    shared('Location', header.currentGeoLocation),
    shared('Unidentified driving records', hasUnidentified ? '1' : '0'),
    shared('Total Vehicle Miles', withUnit(header.currentTotalVehicleMiles, 'mi')),
    shared('Total Engine Hours', withUnit(header.currentTotalEngineHours, 'hours')),
    shared('Vehicle miles driven today', withUnit(header.todayMilesDriven, 'mi')),
    own('Exempt driver configuration', header.exemptFromHosRules),
    shared('Malfunction indicator status', header.malfunctionIndicatorStatus),
    shared('Diagnostic indicator status', header.diagnosticIndicatorStatus),
    own("Co-driver's last name", header.coDriverLastName),
    own("Co-driver's first name", header.coDriverFirstName),
    own("Co-driver's ELD username", header.coDriverEmail),
  ]
}

/** Turns "05", which means west of UTC, into "UTC−5h". */
function describeOffset(tzOffset: string | null) {
  // Null and empty text both become 0 and give UTC+0h.
  const hours = Number(tzOffset)
  return `UTC${hours > 0 ? '\u2212' : '+'}${hours}h`
}

/** Returns the signature of the newest certification, if the log is still certified. */
function findSignature({ isSigned, eldEvents }: DailyReport, timezone: string) {
  if (!isSigned) return null
  const certifications = eldEvents.filter(
    ({ eventType }) => Number(eventType) === EventType.DriverCertification,
  )
  // Compares sequence numbers, not times. On a tie the later entry in the list wins, and without
  // certifications the result stays null.
  const newest = certifications.reduce<ReportEldEvent | null>(
    (best, event) => (best && readNumber(best) > readNumber(event) ? best : event),
    null,
  )
  // The signature comes from synced logs, so any other URL could lead anywhere.
  if (!newest?.signatureData?.startsWith('data:image/')) return null
  const time = parseInstant(newest.eventDateTime!).toZonedDateTimeISO(timezone)
  return { image: newest.signatureData, signedAt: `Signed ${formatPattern(time, 'M/D/YYYY')}` }
}

/**
 * Parsed as base 16, since comparing the texts would put 9 after 10.
 */
const readNumber = ({ sequenceNo }: ReportEldEvent) => Number.parseInt(sequenceNo ?? '0', 16)
