import { formatDate, formatDay } from 'app/core/format'
import { toInstant } from 'app/core/time/instant'
import { EventCode } from 'app/models/log/eldEventCodes'
import { type ChangeRequest, DailyLog } from 'app/models/ModelRegistry'
import { DailyReport } from '../DailyReport'
import { cleanFileName, cleanLicenseNumber } from '../outputText'
import { createHeader } from './createHeader'
import { DayVehicles } from './DayVehicles'
import { describeEvents, toReportEldEvent } from './describeEvents'
import { listUsers } from './listUsers'
import { describeUnidentified } from './unidentifiedBlocks'

export interface LogBook {
  all: readonly DailyLog[]
  byDate: Readonly<Record<string, DailyLog>>
}

interface DailyReportOptions {
  date: string
  /** The log of the day, or the latest one before it if the day has none. */
  dailyLog: DailyLog
  dailyLogs: LogBook
  comment: string
  /** The day's change requests. */
  requests?: readonly ChangeRequest[]
  isMissingDay?: boolean
  /**
   * The time zone of the newest day. The output file has one header for all days, and all events
   * use the offset in that header.
   */
  fileTimezone?: string
}

/** Returns everything that an officer learns about one day, as the texts of the output file. */
export function buildDailyReport({
  date,
  dailyLog: log,
  dailyLogs,
  comment,
  requests = [],
  isMissingDay = false,
  fileTimezone = log.carrier.timezone,
}: DailyReportOptions) {
  const createdAt = toInstant(Date.now())
  const getOffset = (zone: string) => createdAt.toZonedDateTimeISO(zone).offsetNanoseconds / 6e10
  const utcOffset = getOffset(log.carrier.timezone)
  const common = {
    createdAt,
    date,
    tzOffset: utcOffset,
    filename: createFilename(log, date, formatDate(createdAt, utcOffset) ?? ''),
    header: createHeader(log, {
      comment,
      createdAt,
      utcOffset,
      isMissingDay,
      logs: dailyLogs.all,
    }),
  }
  if (isMissingDay) {
    const { startTime, endTime } = DailyLog.getSlotForDate(dailyLogs.all, log.carrier, date)
    return new DailyReport({ ...common, isSigned: false, startTime, endTime })
  }

  const { initialDutyStatusEvent, startTime, endTime, isSigned } = log
  const isSpecialUse = log.initialUseType !== EventCode.UseTypeChange.Normal
  const initialUseTypeEvent = isSpecialUse ? log.initialUseTypeEvent : null
  const initialEvents = [initialDutyStatusEvent, initialUseTypeEvent].filter(
    event => event !== null,
  )
  const events = [...initialEvents, ...log.eldEvents]
  const users = listUsers(log, events)
  const vehicles = new DayVehicles(log, events, dailyLogs.all)
  const day = { log, users, vehicles, utcOffset: getOffset(fileTimezone) }
  return new DailyReport({
    ...common,
    isSigned,
    startTime,
    endTime,
    users,
    vehicles: vehicles.list,
    eldEvents: describeEvents(day),
    initialDutyStatusEvent: initialDutyStatusEvent && toReportEldEvent(initialDutyStatusEvent, day),
    initialUseTypeEvent: initialUseTypeEvent && toReportEldEvent(initialUseTypeEvent, day),
    unidentifiedBlocks: describeUnidentified(log, requests, dailyLogs.byDate, utcOffset),
  })
}

/** Returns the file's name, whose 25 characters are specified by law. */
function createFilename({ driver, maxEldSequenceNo }: DailyLog, date: string, reportDate: string) {
  const lastName = cleanFileName(driver.lastName ?? '')
  const licenseNumber = cleanLicenseNumber(driver.licenseNumber)
  const digits = licenseNumber.replace(/\D/g, '')
  const digitSum = [...digits].reduce((sum, digit) => sum + Number(digit), 0)
  return [
    `${lastName}_____`.slice(0, 5),
    `__${licenseNumber}`.slice(-2),
    `0${digitSum}`.slice(-2),
    reportDate,
    '-',
    formatDay(date),
    `000${maxEldSequenceNo}`.slice(-3),
  ].join('')
}
