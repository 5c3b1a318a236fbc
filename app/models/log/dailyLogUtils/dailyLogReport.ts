/*
 * Turns the text fields of an inspection report into numbers, instants and duty statuses for a
 * day's graph. The header supplies the status and use type at the start of the day, and the sorted
 * events then update both one after the other. Each entry thus depends on the active events before
 * it, so sorting has to come first. Blocks of unidentified driving are converted separately and
 * don't touch that running state.
 */
import { parseInstant } from 'app/core/time/instant'
import { DutyStatusEventTypes } from 'app/models/log/dailyLogConstants'
import { EventCode, EventRecordStatus, EventType } from 'app/models/log/eldEventCodes'
import type { DailyReport, ReportEldEvent } from 'app/models/reports/DailyReport'
import { mapDutyStatus } from './dutyStatus'

/** Reads a sequence number of an output file, which is hexadecimal. */
const readSequenceNo = (text: string | null) => Number.parseInt(text ?? '', 16)

/**
 * The status is passed in because the code of a use type event isn't a duty status. Such an event
 * shows the status in force under the new use type.
 */
function reduceDailyLogReportEvent(
  event: ReportEldEvent,
  dutyStatus: number,
  useType: number = EventCode.UseTypeChange.Normal,
) {
  const { DutyStatusChange, UseTypeChange } = DutyStatusEventTypes
  const isDutyStatus = Number(event.eventType) === EventType.DutyStatusChange
  return {
    sequenceNo: readSequenceNo(event.sequenceNo),
    time: event.eventDateTime!,
    eventType: isDutyStatus ? DutyStatusChange : UseTypeChange,
    dutyStatus: mapDutyStatus(dutyStatus, useType),
    isUnidentified: event.isUnidentified,
  }
}

/** Returns the data for the graph of a day in an inspection report. */
export function convertDailyLogReportEvents(report: DailyReport): ConvertedReport
/**
 * A missing report gives null, so callers without one needn't check first.
 */
export function convertDailyLogReportEvents(
  report: DailyReport | null | undefined,
): ConvertedReport | null
export function convertDailyLogReportEvents(report: DailyReport | null | undefined) {
  return report ? convertReport(report) : null
}

type ConvertedReport = ReturnType<typeof convertReport>

function convertReport({ header, eldEvents, unidentifiedBlocks, ...report }: DailyReport) {
  const { carrierStartTimeOfDay, initialDutyStatus, initialUseType } = header
  // Header codes are text and may be null. Without them the day starts off duty with normal use.
  const initialCode = Number(initialDutyStatus ?? EventCode.DutyStatusChange.OffDuty)
  const initialType = Number(initialUseType ?? EventCode.UseTypeChange.Normal)
  // "003000" becomes "00:30:00", and a missing start time becomes midnight.
  return {
    startTime: (carrierStartTimeOfDay ?? '000000').replace(/(..)(..)(..)/, '$1:$2:$3'),
    logStartTime: report.startTime,
    logEndTime: report.endTime,
    initialDutyStatus: mapDutyStatus(initialCode, initialType),
    dutyStatusEvents: reduceEvents(eldEvents, initialCode, initialType),
    unidentifiedBlocks: unidentifiedBlocks.map(({ startTime, endTime, dutyStatusEvents }) => ({
      startTime: parseInstant(startTime!),
      endTime: parseInstant(endTime!),
      dutyStatusEvents: dutyStatusEvents.map(event => ({
        sequenceNo: readSequenceNo(event.sequenceNo),
        time: event.eventDateTime!,
        dutyStatus: mapDutyStatus(Number(event.eventCode)),
      })),
    })),
  }
}

/**
 * Both parameters serve as running state: they start with the header's codes, and each later event
 * sees what the earlier ones left.
 */
function reduceEvents(events: readonly ReportEldEvent[], dutyStatus: number, useType: number) {
  const entries = []
  for (const event of events.toSorted(compareEvents)) {
    // Inactive records are skipped before they can change the state, so they neither appear nor
    // affect later entries.
    if (Number(event.eventRecordStatus) !== EventRecordStatus.Active) continue
    const [eventType, eventCode] = [Number(event.eventType), Number(event.eventCode)]
    if (eventType === EventType.UseTypeChange) {
      useType = eventCode
      entries.push(reduceDailyLogReportEvent(event, dutyStatus, useType))
    } else if (eventType === EventType.DutyStatusChange) {
      // Unidentified driving doesn't change the driver's own status, which continues afterward.
      if (!event.isUnidentified) dutyStatus = eventCode
      // Uses the event's own code, since `dutyStatus` still holds the driver's status if the
      // driving is unidentified.
      entries.push(reduceDailyLogReportEvent(event, eventCode, useType))
    }
  }
  return entries
}

/**
 * Sorts events by time, then by number. All times are UTC strings in the same format, so they can
 * be compared as text.
 */
function compareEvents(a: ReportEldEvent, b: ReportEldEvent) {
  if (a.eventDateTime !== b.eventDateTime) return a.eventDateTime! < b.eventDateTime! ? -1 : 1
  // The numbers break ties between events of the same instant: "0009" (9) comes before "000A"
  // (10).
  return readSequenceNo(a.sequenceNo) - readSequenceNo(b.sequenceNo)
}
