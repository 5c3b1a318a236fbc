/*
 * Turns a report into the sheets that are printed as a PDF. describeReport prepares the texts and
 * sorts the events into groups once, and both sheets take their fields and rows from that
 * description, while the graphs are drawn from the report itself. The tables are defined as lists
 * of columns, each of which knows how to get its text from an event, and printTable applies them
 * to a group of events. A new column therefore only needs a heading, a width and a function.
 */
import { EventType } from 'app/models/log/eldEventCodes'
import type { PrintedDay, PrintedTable } from 'app/platform/pdf/types'
import { logo } from '../../../assets/images/logo'
import type { DailyReport } from './DailyReport'
import { describeReport, type ReportDescription, type ReportEvent } from './describeReport'
import { findCodeText, shortCodeTexts } from './eldCodeTexts'
import { drawPrintedGraph } from './printedGraph'

/**
 * Returns the printout of a day for an officer, with a second sheet if there was unidentified
 * driving. For today's log, `now` is the time until which it continues. For earlier days, it is
 * null.
 */
export function printDay(report: DailyReport, now: Temporal.Instant | null): readonly PrintedDay[] {
  const day = describeReport(report)
  const driver = printDriver(report, day, now)
  // The second sheet depends on the events and not on the graph. The driver's sheet is always
  // there and always first.
  return day.unidentifiedEvents.length > 0
    ? [driver, printUnidentified(report, day, now)]
    : [driver]
}

/**
 * Creates the driver's sheet. Its tables are printed even if they have no events, so an officer
 * can see that there were none.
 */
function printDriver(
  report: DailyReport,
  day: ReportDescription,
  now: Temporal.Instant | null,
): PrintedDay {
  // Without a signature, the sheet has neither the statement nor an image, because the statement
  // is only true of a day that was signed.
  const { signature } = day
  return {
    title: "Driver's Daily Log",
    subtitle: day.rules,
    note: day.duration,
    logo,
    fields: day.fields,
    graph: drawPrintedGraph(report, { now, isUnidentified: false }),
    tables: [
      printTable(
        'Change of Duty Status & Intervening Interval Records',
        statusColumns,
        day.statusEvents,
      ),
      printTable(
        "Driver's Record Certification Events",
        certificationColumns,
        day.certificationEvents,
      ),
      printTable(
        'ELD Malfunctions and Data Diagnostic Events',
        [...totalColumns, ['Malf/Diag Code', 34, event => event.malfunctionDiagnosticCode]],
        day.malfunctionEvents,
      ),
      printTable(
        'ELD Login/Logout Events',
        [...totalColumns, ['Username', 34, event => event.driver]],
        day.loginEvents,
      ),
      printTable(
        'CMV Engine Power Up/Shut Down Events',
        [...totalColumns, ['Location', 34, event => event.locationDescription]],
        day.engineEvents,
      ),
    ],
    signature: signature && {
      statement:
        'I hereby certify that my data entries and my record of duty status for this 24-hour period are true and correct.',
      image: signature.image,
      caption: signature.signedAt,
    },
  }
}

/**
 * Creates the second sheet. It has the same field titles as the first, but with the values that
 * apply to unidentified driving. It has no signature, since no driver certifies these records.
 */
const printUnidentified = (
  report: DailyReport,
  day: ReportDescription,
  now: Temporal.Instant | null,
): PrintedDay => ({
  title: 'Unidentified Driver Profile Log',
  subtitle: '',
  note: day.duration,
  logo,
  fields: day.fields.map(({ title, unidentifiedValue }) => ({ title, value: unidentifiedValue })),
  graph: drawPrintedGraph(report, { now, isUnidentified: true }),
  tables: [
    printTable('Unidentified Driver Profile Records', statusColumns, day.unidentifiedEvents),
  ],
  signature: null,
})

/**
 * The width is a share in relation to the other columns of the same table, not a measure in points
 * or percent.
 */
type Column = readonly [
  heading: string,
  width: number,
  getText: (event: ReportEvent) => string | null,
]

/**
 * Creates a table with one row for each event, in the order of `events`. A text that is null
 * becomes an empty cell, so each row has as many cells as there are columns.
 */
function printTable(
  title: string,
  columns: readonly Column[],
  events: readonly ReportEvent[],
): PrintedTable {
  // Widths become percentages of this sum. Those of the status columns add up to 86.25, so 5.75
  // becomes 6.67% and 17.25 becomes 20%.
  const total = columns.reduce((sum, [, width]) => sum + width, 0)
  return {
    title,
    columns: columns.map(([heading, width]) => ({ heading, width: (width / total) * 100 })),
    rows: events.map(event => columns.map(([, , getText]) => getText(event) ?? '')),
  }
}

/** Returns a text such as "1: OFF". */
function describeCode({ eventType, eventCode }: ReportEvent) {
  // The code of a certification isn't looked up. Code 2 is printed as "2: CERTIFICATION".
  if (Number(eventType) === EventType.DriverCertification) return `${eventCode}: CERTIFICATION`
  const text = findCodeText(shortCodeTexts[eventType ?? ''], eventCode)
  // A code without a known text is printed alone, so it isn't lost.
  return text ? `${eventCode}: ${text}` : eventCode
}

const date: Column = ['Date', 11, event => event.date]
const time: Column = ['Time', 11, event => event.time]

/**
 * Nine narrow columns and two that are three times as wide, because places and annotations are
 * longer texts.
 */
const statusColumns: readonly Column[] = [
  ['Seq ID', 5.75, event => event.seqId],
  ['Record Status', 5.75, event => event.eventRecordStatus],
  ['Date', 5.75, event => event.date],
  ['Time', 5.75, event => event.time],
  ['Location', 17.25, event => event.locationDescription],
  ['Vehicle Miles', 5.75, event => event.tripVehicleMiles],
  ['Engine Hours', 5.75, event => event.tripEngineHours],
  ['Event Type', 5.75, event => event.eventType],
  ['Event Code', 5.75, describeCode],
  ['Origin', 5.75, event => event.eventRecordOrigin],
  ['Annotation', 17.25, event => event.annotation],
]

const certificationColumns: readonly Column[] = [
  date,
  time,
  ['Certify For Date', 78, event => event.certifyForDate],
]

/**
 * The start of three tables. These widths add up to 66, and each table adds a last column of 34,
 * so the shared columns are equally wide in all three.
 */
const totalColumns: readonly Column[] = [
  date,
  time,
  ['Odometer', 11, event => event.totalVehicleMiles],
  ['Engine Hours', 11, event => event.totalEngineHours],
  ['Event', 11, event => event.eventType],
  ['Code', 11, describeCode],
]
