/*
 * Scripts the five days of the dummy log history as functions that take a user, a carrier and a
 * date and return the day's events and change requests. writeDay wraps each script with the steps
 * that are the same for every day, and the script then adds duty status changes and, on some days,
 * unidentified records. The days depend on each other: places carry on from one day to the next,
 * and some records refer to the vehicle of the day before.
 */
import type { Carrier, User } from 'app/models/ModelRegistry'
import { DummyLogBuilder, type DummyLogContext } from './DummyLogBuilder'

type Headers = Readonly<Record<string, string>>

export const day1 = writeDay(
  'day1-1',
  { shipping_info: 'BOL 52001', trailer_info: '53-201' },
  log => {
    log.dutyStatusChange('00:00:00', 'MO Kansas City', 'sleeperBerth', 'driver')
    log.dutyStatusChange('07:00:00', 'MO Kansas City', 'onDuty', 'driver', 'Pre-trip inspection')
    log.dutyStatusChange('07:30:00', 'MO Kansas City', 'driving', 'eld')
    log.dutyStatusChange('12:00:00', 'KS Emporia', 'offDuty', 'driver', 'Lunch')
    log.dutyStatusChange('12:45:00', 'KS Emporia', 'driving', 'eld')
    log.dutyStatusChange('17:15:00', 'KS Wichita', 'onDuty', 'driver', 'Waiting at the dock')
    log.dutyStatusChange('22:00:00', 'KS Wichita', 'offDuty', 'driver')
    // This driving starts ten minutes after the driver went off duty, so it doesn't fit the
    // driver's own events.
    log.unidentifiedRecords('day1-1', 'KS Wichita', { '22:10:00': 'driving', '22:35:00': 'onDuty' })
  },
)

export const day2 = writeDay(
  'day2-1',
  { shipping_info: 'BOL 52014', trailer_info: '53-201' },
  log => {
    log.dutyStatusChange('08:00:00', 'KS Wichita', 'onDuty', 'driver', 'Pre-trip inspection')
    log.dutyStatusChange('08:30:00', 'KS Wichita', 'driving', 'eld')
    log.dutyStatusChange('15:30:00', 'OK Ardmore', 'onDuty', 'driver', 'Unloading')
    log.dutyStatusChange('17:00:00', 'OK Ardmore', 'offDuty', 'driver')
    // Starts at 23:00 on day 1, hence that day's vehicle and the offset of -1, and ends at 01:00
    // on day 2. The keys are no array indices, so JavaScript keeps them in the order written, with
    // 23:00 before 01:00.
    log.unidentifiedRecords(
      'day1-1',
      'KS Wichita',
      { '23:00:00': 'driving', '01:00:00': 'onDuty' },
      { dayOffset: -1, comment: 'Moved to another dock during the night' },
    )
    log.unidentifiedRecords('day2-1', 'OK Ardmore', { '18:20:00': 'driving', '18:45:00': 'onDuty' })
  },
)

export const day3 = writeDay(
  'day3-1',
  { shipping_info: 'BOL 52020', trailer_info: '53-377' },
  log => {
    log.dutyStatusChange('00:00:00', 'OK Ardmore', 'sleeperBerth', 'driver')
    log.dutyStatusChange('06:30:00', 'OK Ardmore', 'onDuty', 'driver', 'Pre-trip inspection')
    log.dutyStatusChange('07:00:00', 'OK Ardmore', 'driving', 'eld')
    log.dutyStatusChange('13:00:00', 'TX Waco', 'offDuty', 'driver')
    log.unidentifiedRecords(
      'day2-1',
      'OK Ardmore',
      { '22:00:00': 'driving', '00:45:00': 'onDuty' },
      { dayOffset: -1 },
    )
    log.unidentifiedRecords(
      'day3-1',
      'TX Waco',
      { '14:00:00': 'driving', '14:30:00': 'onDuty' },
      { comment: 'Was this you?' },
    )
    // The one group with three records, and the one that ends off duty rather than on duty.
    log.unidentifiedRecords('day3-1', 'TX Waco', {
      '16:00:00': 'driving',
      '16:40:00': 'onDuty',
      '16:55:00': 'offDuty',
    })
    // The one group whose town doesn't occur in the driver's own events.
    log.unidentifiedRecords('day3-1', 'TX Hillsboro', {
      '19:00:00': 'driving',
      '19:40:00': 'onDuty',
    })
  },
)

export const day4 = writeDay(
  'day4-1',
  { shipping_info: 'BOL 52033', trailer_info: '53-377' },
  log => {
    log.dutyStatusChange('00:00:00', 'TX Waco', 'sleeperBerth', 'driver')
    log.dutyStatusChange('06:00:00', 'TX Waco', 'onDuty', 'driver', 'Pre-trip inspection')
    log.dutyStatusChange('06:30:00', 'TX Waco', 'driving', 'eld')
    log.dutyStatusChange('13:30:00', 'TX Texarkana', 'onDuty', 'driver', 'Loading')
    log.dutyStatusChange('15:00:00', 'TX Texarkana', 'sleeperBerth', 'driver')
  },
)

/**
 * Flat keys with dots, since headers map strings to strings. They are spread into day 5, the one
 * day with a co-driver.
 */
const coDriver = {
  'co_driver.id': 'codriver:1',
  'co_driver.first_name': 'Odell',
  'co_driver.last_name': 'Brannigan',
  'co_driver.email': 'odell@korvanta.example',
}

export const day5 = writeDay(
  'day5-1',
  { shipping_info: 'BOL 52041', trailer_info: '53-402', ...coDriver },
  log => {
    // Off duty comes half a minute earlier, because personal conveyance is a kind of off-duty
    // time. A yard move counts as on duty, so that one follows the change at 07:00. Both go back
    // to normal before the next duty status.
    log.dutyStatusChange('05:59:30', 'TX Texarkana', 'offDuty', 'driver')
    log.useTypeChange('06:00:00', 'TX Texarkana', 'personalConveyance', 'driver', 'Breakfast')
    log.useTypeChange('06:45:00', 'TX Texarkana', 'normal', 'driver')
    log.dutyStatusChange('07:00:00', 'TX Texarkana', 'onDuty', 'driver', 'Pre-trip inspection')
    log.useTypeChange('07:05:00', 'TX Texarkana', 'yardMove', 'driver', 'Hooking up')
    log.useTypeChange('07:25:00', 'TX Texarkana', 'normal', 'driver')
    log.dutyStatusChange('07:30:00', 'TX Texarkana', 'driving', 'eld')
    // The script covers the full day. Events that are still in the future are dropped when the
    // days are saved, not here.
    log.dutyStatusChange('12:00:00', 'AR Little Rock', 'offDuty', 'driver', 'Lunch')
    log.dutyStatusChange('14:30:00', 'AR Little Rock', 'driving', 'eld')
    log.dutyStatusChange('20:45:00', 'MO Springfield', 'sleeperBerth', 'driver')
  },
)

/**
 * Returns the function for one day without running the script. A script gets no date, so it works
 * with times of the day, and the builder learns the date when the day is created.
 */
function writeDay(instanceId: string, headers: Headers, write: (log: DummyLogBuilder) => void) {
  return (user: User, carrier: Carrier, date: string, context?: DummyLogContext) => {
    // A new builder for each call, so creating a day twice doesn't mix events. What has to
    // continue across days goes through the context.
    const log = new DummyLogBuilder(user, carrier, date, context)
    // These steps come before the script, which then adds to a log that has its headers and
    // vehicle.
    log.initLog()
    log.editHeaders(headers)
    log.vehicle(instanceId, 100, 3)
    write(log)
    const { changeRequests, dailyLogEvents } = log
    return { changeRequests, dailyLogEvents }
  }
}
