/*
 * Builds the header of a daily report from a driver's log and the moment the report is made.
 * createHeader fills in what a log from an earlier day can supply too, and leaves the rest to
 * describeDay, or to a set of empty texts when the day has no log. describeDay needs the list of
 * logs because a truck without an odometer or engine reading borrows one from an earlier entry for
 * the same truck. The cycle length comes from the driver's rule set, with a fallback so that a
 * failed lookup doesn't stop the report.
 */
import { Config } from 'app/core/Config'
import { describeError } from 'app/core/errors'
import {
  boolToIntString,
  formatDate,
  formatNumber,
  formatPosition,
  formatTime,
  formatTzOffset,
} from 'app/core/format'
import { getLogger } from 'app/core/logging'
import { formatInstant } from 'app/core/time/instant'
import { HOSRuleSet } from 'app/models/hos'
import type { DailyLogDriver, DailyLogVehicle } from 'app/models/log/DailyLogParts'
import type { DailyLog } from 'app/models/ModelRegistry'
import { DutyCycleMap, VehicleTypeMap } from 'app/models/profile/ProfileOptions'
import { ReportHeader } from '../DailyReport'

interface HeaderOptions {
  comment: string
  /**
   * Also the moment for which the cycle rules and the carrier's UTC offset are looked up.
   */
  createdAt: Temporal.Instant
  /** Minutes east of UTC. */
  utcOffset: number
  /** True if the day has no log. The log is then from an earlier day. */
  isMissingDay: boolean
  /** All of the driver's logs, oldest first. */
  logs: readonly DailyLog[]
}

const logger = getLogger('app.models.reports')

export function createHeader(
  log: DailyLog,
  { comment, createdAt, utcOffset, isMissingDay, logs }: HeaderOptions,
) {
  const { driver, carrier } = log
  // A code that has no entry in the map is shown as it is, so the rule description doesn't lose
  // it.
  const cycle = DutyCycleMap[driver.dutyCycleType ?? ''] ?? driver.dutyCycleType ?? ''
  const vehicleType = VehicleTypeMap[driver.vehicleType ?? ''] ?? driver.vehicleType ?? ''
  // On a missing day, the log's current status and use type replace the initial ones, because the
  // log's initial values describe the start of an earlier day.
  return new ReportHeader({
    firstName: driver.firstName,
    lastName: driver.lastName,
    email: driver.email,
    state: driver.state,
    licenseNumber: driver.licenseNumber,
    carrierDotNumber: carrier.dotNumber,
    carrierName: carrier.name,
    carrierStartTimeOfDay: carrier.startTime.replaceAll(':', ''),
    carrierTimezone: carrier.timezone,
    dutyCycleType: String(getCycleDays(driver, createdAt)),
    hosCycleType: driver.dutyCycleType,
    hosRuleDescription: `${cycle} ${vehicleType}`,
    tzOffset: formatTzOffset(createdAt, carrier.timezone),
    exemptFromHosRules: driver.exemptFromHosRules ? 'E' : '0',
    reportDateTime: formatInstant(createdAt),
    reportDate: formatDate(createdAt, utcOffset),
    reportTime: formatTime(createdAt, utcOffset),
    currentLatitude: formatPosition(log.currentLatitude ?? 'X'),
    currentLongitude: formatPosition(log.currentLongitude ?? 'X'),
    currentGeoLocation: log.currentLocationDescription,
    eldRegistrationId: Config.ELD_REGISTRATION_ID,
    eldIdentifier: Config.ELD_IDENTIFIER,
    outputFileComment: comment,
    initialDutyStatus: String(isMissingDay ? log.currentDutyStatus : log.initialDutyStatus),
    initialUseType: String(isMissingDay ? log.currentUseType : log.initialUseType),
    malfunctionIndicatorStatus: boolToIntString(log.malfunctionIndicator),
    diagnosticIndicatorStatus: boolToIntString(log.diagnosticIndicator),
    ...(isMissingDay ? nothing : describeDay(log, logs)),
  })
}

/** Returns the values that only the day's own log has. */
function describeDay(log: DailyLog, logs: readonly DailyLog[]) {
  const { coDriver, driver, currentVehicle: vehicle } = log
  // Later days are left out, so that a report on a past day doesn't show a reading made after it.
  // The oldest-first order survives here, and findTotal depends on it.
  const vehicles = logs.filter(({ date }) => date <= log.date).flatMap(day => day.activeVehicles)
  const miles = findTotal(vehicles, vehicle, 'currentTotalVehicleMiles')
  const hours = findTotal(vehicles, vehicle, 'currentTotalEngineHours')
  return {
    coDriverFirstName: coDriver?.firstName ?? '',
    coDriverLastName: coDriver?.lastName ?? '',
    coDriverEmail: coDriver?.email ?? '',
    powerUnitNumber: vehicle?.vehiclePowerUnitNumber ?? '',
    vin: vehicle?.vehicleVin ?? '',
    trailerNumber: log.trailerInfo ?? '',
    shippingInfo: log.shippingInfo ?? '',
    vehicleType: driver.vehicleType,
    currentTotalVehicleMiles: formatNumber(miles, 9_999_999),
    currentTotalEngineHours: formatNumber(hours, 99_999.9, 1),
    currentTripVehicleMiles: formatNumber(vehicle?.currentTripVehicleMiles, 9999),
    todayMilesDriven: formatNumber(log.getMilesDriven()),
  }
}

/**
 * Has the same keys as the result of describeDay, so a field added there belongs here too.
 * Otherwise the header of a missing day would lack it.
 */
const nothing = Object.fromEntries(
  [
    'coDriverFirstName',
    'coDriverLastName',
    'coDriverEmail',
    'powerUnitNumber',
    'vin',
    'trailerNumber',
    'shippingInfo',
    'vehicleType',
    'currentTotalVehicleMiles',
    'currentTotalEngineHours',
    'currentTripVehicleMiles',
    'todayMilesDriven',
  ].map(name => [name, '']),
)

/**
 * Returns the truck's total. A truck that was just connected, or that the driver has entered, has none
 * yet. In that case, its latest earlier reading counts.
 */
function findTotal(
  vehicles: readonly DailyLogVehicle[],
  vehicle: DailyLogVehicle | undefined,
  field: 'currentTotalVehicleMiles' | 'currentTotalEngineHours',
) {
  // A total of 0 counts as no reading, just like null.
  if (!vehicle || vehicle[field]) return vehicle?.[field]
  // Searching from the end finds the newest usable reading: with 1200, 1350 and 0 for the same
  // truck, the result is 1350.
  const earlier = vehicles.findLast(
    other => identify(other) === identify(vehicle) && (other[field] ?? 0) > 0,
  )
  return earlier?.[field] ?? vehicle[field]
}

/** Returns a value that identifies the truck, even if the backend doesn't know it yet. */
const identify = ({ vehicleRemoteId, vehicleVin, vehiclePowerUnitNumber }: DailyLogVehicle) =>
  vehicleRemoteId || vehicleVin || vehiclePowerUnitNumber

/** Returns the number of days in the driver's cycle. The file only allows 7 and 8. */
function getCycleDays(driver: DailyLogDriver, time: Temporal.Instant) {
  try {
    // A cycle of 5 days becomes 7 and one of 14 becomes 8.
    return Math.min(8, Math.max(7, HOSRuleSet.get(driver, time).cycleDays))
  } catch (error) {
    logger.error(`cannot tell the length of the duty cycle, error=${describeError(error)}`)
    // Without rules, the ending of the code decides: 60/7 gives 7, while 70/8 or a missing code
    // gives 8.
    return driver.dutyCycleType?.endsWith('/7') ? 7 : 8
  }
}
