/*
 * Writes reports of one or more days as one text file of titled sections. Users and vehicles are
 * numbered first, across all days, since the events refer to them by these numbers. The events are
 * then merged into one list and distributed to sections by type, and joinSections turns everything
 * into text with the check values. Until then, a line is a list of fields without its check value.
 * Each field keeps its place even if it is empty, because a reader finds it by its position.
 */
import { compareTexts } from 'app/core/compareTexts'
import { EventType } from 'app/models/log/eldEventCodes'
import {
  eld8bitCheckCode,
  eld16bitCheckCode,
  eldSimpleChecksum,
  FileCheckXor,
  LineCheckXor,
} from './checkValues'
import type { DailyReport, ReportEldEvent } from './DailyReport'
import { cleanLicenseNumber, cleanText, TextLength } from './outputText'

type Fields = readonly string[]

interface Section {
  title: string
  lines: readonly Fields[]
}

const { DutyStatusChange, IntermediateLog, UseTypeChange, DriverCertification } = EventType
const { DriverLoginLogout, EngineStartStop, Malfunction } = EventType

/**
 * Writes the file that the law prescribes for officers. `reports` have to be sorted, oldest first.
 * The backend signs the file, so the phone leaves the check values empty. They are only filled in
 * if `isSigned`.
 */
export function writeOutputFile(reports: readonly DailyReport[], isSigned = false): string {
  // The key decides who is the same user. Users without an email share one key and so get a single
  // line.
  const users = numberEntries(reports, report =>
    report.users.map(({ email, accountType, lastName, firstName }) => ({
      key: email ?? '',
      fields: [
        accountType ?? '',
        cleanText(lastName, TextLength.Name),
        cleanText(firstName, TextLength.Name),
      ],
    })),
  )
  // A vehicle is only the same if both its number and its VIN are equal. A truck whose number was
  // changed gets a second line.
  const vehicles = numberEntries(reports, report =>
    report.vehicles.map(({ powerUnitNumber, vin }) => ({
      key: `${powerUnitNumber}_${vin}`,
      fields: [
        cleanText(powerUnitNumber, TextLength.PowerUnitNumber),
        cleanText(vin, TextLength.Vin),
      ],
    })),
  )
  const events = listEvents(reports, users.numbers, vehicles.numbers)
  // The order of the sections is part of the format. The header comes from the newest report, so
  // `reports` must not be empty.
  const sections = [
    { title: 'ELD File Header Segment:', lines: writeHeader(reports.at(-1)!) },
    { title: 'User List:', lines: users.lines },
    { title: 'CMV List:', lines: vehicles.lines },
    ...writeEvents(events),
  ]
  return joinSections(sections, isSigned)
}

/**
 * Joins the sections with carriage returns and adds the check values. Titles have no check value
 * and don't count for the one of the file.
 */
function joinSections(sections: readonly Section[], isSigned: boolean) {
  let sum = 0
  // Returns the check value of a line and also adds it to `sum`. It must be called exactly once
  // for each line, otherwise the file's check value is wrong.
  const sign = (line: string) => {
    const value = eld8bitCheckCode(eldSimpleChecksum(line), LineCheckXor)
    // Check values are hexadecimal, so "4A" adds 74.
    sum += Number.parseInt(value, 16)
    return value
  }
  const lines = sections.flatMap(({ title, lines }) => [
    title,
    ...lines.map(fields => {
      const line = fields.join(',')
      // The check value is calculated from the line without this last comma. The comma is also
      // written if there is no value, which keeps the column.
      return `${line},${isSigned ? sign(line) : ''}`
    }),
  ])
  // This has to come after `lines`, because `sum` is only complete when all lines are signed.
  const fileCheck = isSigned ? eld16bitCheckCode(sum, FileCheckXor) : ''
  // The empty text at the end makes the file end with a carriage return.
  return [...lines, 'End of File:', fileCheck, ''].join('\r')
}

/**
 * Returns the seven lines of the header. Missing values become empty fields, so a day without a
 * co-driver still has a line for one. Typed texts are cleaned and cut here, before joinSections
 * signs them.
 */
function writeHeader({ header }: DailyReport): readonly Fields[] {
  const { Name, Username } = TextLength
  return [
    [
      cleanText(header.lastName, Name),
      cleanText(header.firstName, Name),
      cleanText(header.email, Username),
      cleanText(header.state, 2),
      cleanLicenseNumber(header.licenseNumber),
    ],
    [
      cleanText(header.coDriverLastName, Name),
      cleanText(header.coDriverFirstName, Name),
      cleanText(header.coDriverEmail, Username),
    ],
    [
      cleanText(header.powerUnitNumber, TextLength.PowerUnitNumber),
      cleanText(header.vin, TextLength.Vin),
      cleanText(header.trailerNumber, TextLength.TrailerNumber),
    ],
    [
      cleanText(header.carrierDotNumber, TextLength.DotNumber),
      cleanText(header.carrierName, TextLength.CarrierName),
      header.dutyCycleType ?? '',
      header.carrierStartTimeOfDay ?? '',
      header.tzOffset ?? '',
    ],
    [cleanText(header.shippingInfo, TextLength.ShippingInfo), header.exemptFromHosRules ?? ''],
    [
      header.reportDate ?? '',
      header.reportTime ?? '',
      header.currentLatitude ?? '',
      header.currentLongitude ?? '',
      header.currentTotalVehicleMiles ?? '',
      header.currentTotalEngineHours ?? '',
    ],
    [
      cleanText(header.eldRegistrationId),
      cleanText(header.eldIdentifier),
      // The authentication value is missing because it requires the provider's key.
      '',
      cleanText(header.outputFileComment, TextLength.Annotation),
    ],
  ]
}

interface Entry {
  /**
   * Identifies an entry across days. It is never written to the file.
   */
  key: string
  /**
   * The fields after the number, already cleaned.
   */
  fields: Fields
}

/**
 * Lists the entries of all days without duplicates, starting with the newest day. `numbers`
 * contains the file's numbers for each day, in the order of that day's own list.
 */
function numberEntries(
  reports: readonly DailyReport[],
  getEntries: (report: DailyReport) => readonly Entry[],
) {
  // The number in the file for each key.
  const listed = new Map<string, string>()
  const lines: Fields[] = []
  const numbers = new Map<DailyReport, readonly string[]>()
  // toReversed leaves the array of the caller as it is, which listEvents needs to recognize the
  // oldest day.
  for (const report of reports.toReversed()) {
    // This has one number for each entry of the day, including duplicates, so positions stay
    // valid: vehicles A, B, A give 1, 2, 1.
    const found = getEntries(report).map(({ key, fields }) => {
      let number = listed.get(key)
      // Only the first entry with a key is written, so if a user's name has changed, the file has
      // the name of the newest day.
      if (!number) {
        number = String(listed.size + 1)
        listed.set(key, number)
        lines.push([number, ...fields])
      }
      return number
    })
    // The key is the report object itself, so listEvents has to get the same objects and not
    // copies.
    numbers.set(report, found)
  }
  return { lines, numbers }
}

type Numbers = ReadonlyMap<DailyReport, readonly string[]>

/** Returns the events of all days, newest first, with the file's numbers for users and vehicles. */
function listEvents(reports: readonly DailyReport[], users: Numbers, vehicles: Numbers) {
  // Translates a position in the day's own list to the number in the file. Positions start at 1,
  // and an empty one counts as 1, the day's first entry. The result is undefined if there is no
  // such entry.
  const translate = (numbers: Numbers, report: DailyReport, order: string | null) =>
    numbers.get(report)?.[Number(order || 1) - 1]
  // Days are merged by time. Events with the same time are ordered by sequence number, which is
  // hexadecimal: 000A is 10 and stands above 0009.
  return reports
    .toReversed()
    .flatMap(report => {
      const { initialDutyStatusEvent, initialUseTypeEvent, eldEvents } = report
      // Only the oldest day adds the status and use type with which it starts. On later days, they
      // would stand among the events of the day before.
      const initial = report === reports[0] ? [initialDutyStatusEvent, initialUseTypeEvent] : []
      // The numbers of the file are set on clones, so the reports keep the positions in their own
      // lists. An event without a user stays without one, while a missing vehicle becomes 1.
      return [...initial, ...eldEvents]
        .filter(event => event !== null)
        .map(event =>
          event.clone({
            vehicleOrder: translate(vehicles, report, event.vehicleOrder) ?? '1',
            userOrder: event.userOrder ? (translate(users, report, event.userOrder) ?? '') : '',
          }),
        )
    })
    .sort(
      (a, b) =>
        compareTexts(b.eventDateTime, a.eventDateTime) ||
        Number.parseInt(b.sequenceNo ?? '', 16) - Number.parseInt(a.sequenceNo ?? '', 16),
    )
}

/**
 * Distributes the events to their sections. Filtering keeps their order, so each section is newest
 * first as well. A section without events still has its title.
 */
function writeEvents(events: readonly ReportEldEvent[]): readonly Section[] {
  // Event types are texts in the report, so they are converted before they are compared.
  const ofTypes = (...types: number[]) =>
    events.filter(({ eventType }) => types.includes(Number(eventType)))
  const statuses = ofTypes(DutyStatusChange, IntermediateLog, UseTypeChange)
  const own = statuses.filter(event => !event.isUnidentified)
  // An event with a typed location, which has M as its latitude, is listed even without an
  // annotation, because this is the only section with the text of the location. Intermediate logs
  // are never listed.
  const annotated = own.filter(
    event =>
      Number(event.eventType) !== IntermediateLog && (event.annotation || event.latitude === 'M'),
  )
  return [
    { title: 'ELD Event List:', lines: own.map(event => writeStatus(event)) },
    {
      title: 'ELD Event Annotations or Comments:',
      lines: annotated.map(event => [
        pick(event, 'sequenceNo'),
        cleanText(event.driver, TextLength.Username),
        cleanText(event.annotation, TextLength.Annotation),
        pick(event, 'eventDate'),
        pick(event, 'eventTime'),
        cleanText(event.locationDescription, TextLength.Annotation),
      ]),
    },
    {
      title: "Driver's Certification/Recertification Actions:",
      lines: ofTypes(DriverCertification).map(event =>
        pickAll(event, [...moment, 'certifyForDate', 'vehicleOrder']),
      ),
    },
    {
      title: 'Malfunctions and Data Diagnostic Events:',
      lines: ofTypes(Malfunction).map(event =>
        pickAll(event, [
          'sequenceNo',
          'eventCode',
          'malfunctionDiagnosticCode',
          'eventDate',
          'eventTime',
          ...totals,
          'vehicleOrder',
        ]),
      ),
    },
    {
      title: 'ELD Login/Logout Report:',
      lines: ofTypes(DriverLoginLogout).map(event => [
        ...pickAll(event, ['sequenceNo', 'eventCode']),
        cleanText(event.driver, TextLength.Username),
        ...pickAll(event, ['eventDate', 'eventTime', ...totals]),
      ]),
    },
    {
      title: 'CMV Engine Power-Up and Shut Down Activity:',
      lines: ofTypes(EngineStartStop).map(event => [
        ...pickAll(event, [...moment, ...totals, 'latitude', 'longitude']),
        cleanText(event.vehicle, TextLength.PowerUnitNumber),
        cleanText(event.vin, TextLength.Vin),
        cleanText(event.trailerNumber, TextLength.TrailerNumber),
        cleanText(event.shippingInfo, TextLength.ShippingInfo),
      ]),
    },
    {
      title: 'Unidentified Driver Profile Records:',
      lines: statuses.filter(event => event.isUnidentified).map(event => writeStatus(event)),
    },
  ]
}

/**
 * The names of the fields that are a text or null. This makes it a type error to write a field
 * such as isUnidentified directly.
 */
type TextField = {
  [Name in keyof ReportEldEvent]: ReportEldEvent[Name] extends string | null ? Name : never
}[keyof ReportEldEvent]

/**
 * The order of these names is the order of the columns, here and in `totals`.
 */
const moment = ['sequenceNo', 'eventCode', 'eventDate', 'eventTime'] as const
const totals = ['totalVehicleMiles', 'totalEngineHours'] as const

/**
 * Returns the fields of a status event. Unidentified driving has no user and no diagnostic status,
 * because no driver has accepted it.
 */
const writeStatus = (event: ReportEldEvent) =>
  pickAll(event, [
    'sequenceNo',
    'eventRecordStatus',
    'eventRecordOrigin',
    'eventType',
    'eventCode',
    'eventDate',
    'eventTime',
    'tripVehicleMiles',
    'tripEngineHours',
    'latitude',
    'longitude',
    'dxSinceLastFix',
    'vehicleOrder',
    ...(event.isUnidentified ? [] : ['userOrder' as const]),
    'malfunctionIndicatorStatus',
    ...(event.isUnidentified ? [] : ['diagnosticIndicatorStatus' as const]),
    'checkCode',
  ])

/**
 * Null becomes an empty field. The value isn't cleaned, so texts that a driver can type, such as
 * annotations, go through cleanText instead.
 */
const pick = (event: ReportEldEvent, field: TextField) => event[field] ?? ''
const pickAll = (event: ReportEldEvent, fields: readonly TextField[]) =>
  fields.map(field => pick(event, field))
