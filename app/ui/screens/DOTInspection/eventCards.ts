/*
 * Turns a report event into rows of titled cells that ReportFields can draw. The event type picks
 * the layout: certifications, malfunctions, logins and engine events have their own, and the other
 * types share the default one. Codes are looked up in text maps, and the raw code stays visible in
 * parentheses, so a code without a known text can still be read.
 */
import { EventRecordOrigin, EventType } from 'app/models/log/eldEventCodes'
import type { ReportEvent } from 'app/models/reports/describeReport'
import {
  dutyStatusMap,
  errorMap,
  eventSourceMap,
  findCodeText,
  intermediateLogMap,
  loginLogoutMap,
  powerUpDownMap,
  recordStatusMap,
  useTypeMap,
} from 'app/models/reports/eldCodeTexts'
import type { FieldCell } from './ReportFields'

type Rows = readonly (readonly FieldCell[])[]

/** Returns what the officer sees of an event, row by row. */
export function describeCard(event: ReportEvent): Rows {
  const id: FieldCell = ['Seq Id', event.seqId]
  const time: FieldCell[] = [
    ['Time', event.time],
    ['Date', event.date],
  ]
  // Takes the event's total values. The default layout uses the same titles for the trip values,
  // so the two aren't interchangeable.
  const totals: FieldCell[] = [
    ['Vehicle Miles', event.totalVehicleMiles],
    ['Engine Hours', event.totalEngineHours],
    ...time,
  ]
  // The conversion lets a type that arrives as text match the enum: "2" is compared as 2.
  switch (Number(event.eventType)) {
    case EventType.DriverCertification:
      return [
        [id],
        [
          ['Time', event.time],
          ['Date', event.date, 3],
        ],
        [
          ['Certify for Date', event.certifyForDate],
          describeType(event, `${ordinals[Number(event.eventCode)] ?? '9th+'} Certification`),
        ],
      ]
    case EventType.Malfunction:
      return [
        [id],
        totals,
        [
          ['Malfunction/Diagnostic Code', event.malfunctionDiagnosticCode],
          describeType(event, findCodeText(errorMap, event.eventCode)),
        ],
      ]
    case EventType.DriverLoginLogout:
      return [
        [id],
        totals,
        [['Driver', event.driver]],
        [describeType(event, findCodeText(loginLogoutMap, event.eventCode))],
      ]
    case EventType.EngineStartStop:
      return [
        [id],
        totals,
        [['CMV VIN', event.vin]],
        [describeType(event, findCodeText(powerUpDownMap, event.eventCode))],
        [['Location', event.locationDescription]],
      ]
    // Record Status has a share of 3 beside a cell with a share of 1, so it gets about three
    // quarters of the row for its longer text.
    default:
      return [
        [id, ['Record Status', withCode(recordStatusMap, event.eventRecordStatus), 3]],
        [
          ['Vehicle Miles', event.tripVehicleMiles],
          ['Engine Hours', event.tripEngineHours],
          ...time,
        ],
        [
          ['Origin', describeOrigin(event)],
          describeType(event, findCodeText(getStatusTexts(event), event.eventCode)),
        ],
        [['Location', event.locationDescription]],
        [['Annotation', event.annotation]],
      ]
  }
}

/**
 * The event code is the index, and the empty first entry shifts the list so that code 1 finds
 * "1st". Code 9 is past the end, so describeCard falls back to "9th+".
 */
const ordinals = ['', '1st', '2nd', '3rd', '4th', '5th', '6th', '7th', '8th']

/**
 * Without a text, trim removes the leading space: type 1 with code 9 gives "(1/9)".
 */
const describeType = (event: ReportEvent, text = ''): FieldCell => [
  'Event (Type/Code)',
  `${text} (${event.eventType}/${event.eventCode})`.trim(),
]

/**
 * Types other than duty status changes and intermediate logs get their texts from useTypeMap.
 */
function getStatusTexts({ eventType }: ReportEvent) {
  if (Number(eventType) === EventType.DutyStatusChange) return dutyStatusMap
  return Number(eventType) === EventType.IntermediateLog ? intermediateLogMap : useTypeMap
}

function describeOrigin({ eventRecordOrigin, userType }: ReportEvent) {
  // An edit by someone other than the driver counts as the co-driver's if the user type is "D".
  // Other user types get the general text for that origin.
  const isCoDriver =
    Number(eventRecordOrigin) === EventRecordOrigin.NonDriverEdit && userType === 'D'
  return isCoDriver ? 'co-driver (3)' : withCode(eventSourceMap, eventRecordOrigin)
}

/**
 * Puts the text before its code. If the map has no text for code 9, just "(9)" remains.
 */
const withCode = (texts: Readonly<Record<string, string>>, code: string | null) =>
  `${findCodeText(texts, code) ?? ''} (${code})`.trim()
