/*
 * Gathers the values for automatic form filling from the app state into one plain object, without
 * changing the state. Small helpers shape the times, people and position, so that the same kind of
 * value has the same keys wherever it appears. The co-driver, logger and vehicle are left out
 * entirely when they are unknown, while other entries stay with an empty value.
 */
import { formatNumber } from 'app/core/format'
import { getPhoneZone } from 'app/core/time/zone'
import { timezoneMap } from 'app/models/forms/formTimeZones'
import { findCurrentStop } from 'app/models/tripWorkflow/currentStep'
import type { State } from 'app/types'

/**
 * Returns the values with which form fields are filled in automatically, under the names that form
 * templates use.
 */
export function getTripFormExecutionContext(state: State) {
  const { carrier, dailyLogs, device, user, vehicle } = state
  const { activeWorkflow } = state.tripWorkflow
  const zone = getPhoneZone()
  // Phone and carrier times come from this one instant. Their dates can still differ: 23:30 in
  // Chicago is 00:30 of the next day in New York.
  const now = Temporal.Now.zonedDateTimeISO(zone)
  const coDriver = dailyLogs.today?.coDriver
  const logger = device.connectedTo
  return {
    ...describeTime(now),
    timezone: timezoneMap[zone] ?? zone,
    carrier: {
      ...describeTime(now.withTimeZone(carrier?.timezone ?? zone)),
      timezone: carrier?.timezone,
      company_name: carrier?.name,
      dot_number: carrier?.dotNumber,
    },
    trailer_info: dailyLogs.today?.trailerInfo,
    shipping_info: dailyLogs.today?.shippingInfo,
    ...(coDriver && { co_driver: describePerson(coDriver) }),
    driver: user && { ...describePerson(user), phone_number: user.phoneNumber },
    location: describeLocation(state),
    ...(logger && {
      logger: {
        id: logger.remoteId,
        product_name: logger.productName,
        serial_number: logger.serialNumber,
      },
    }),
    ...(vehicle && {
      vehicle: {
        id: vehicle.remoteId,
        vin: vehicle.vin,
        power_unit_number: vehicle.cmvPowerUnitNumber,
        odometer: formatNumber(vehicle.vehicleMiles, Infinity, 1),
        object_ref: {
          remoteId: vehicle.remoteId,
          displayName: vehicle.cmvPowerUnitNumber,
          type: 'Vehicle',
        },
      },
    }),
    hours_of_service: {},
    config: activeWorkflow?.config.context ?? {},
    waypoint: findCurrentStop(activeWorkflow) ?? {},
  }
}

/**
 * Returns the truck's position, or null if it is unknown. The ELD state may then have a letter that
 * says why.
 */
export function getPosition({ eld: { latitude, longitude } }: State) {
  // Checking the type instead of truthiness keeps a coordinate of 0 valid.
  return typeof latitude === 'number' && typeof longitude === 'number'
    ? { latitude, longitude }
    : null
}

/**
 * For 14:05:09 on 15 January 2024 in Chicago this gives "2024-01-15", "14:05:09" and "-06:00".
 * Fractions of a second are cut off.
 */
const describeTime = (time: Temporal.ZonedDateTime) => ({
  date: time.toPlainDate().toString(),
  time: time.toPlainTime().toString({ smallestUnit: 'second' }),
  timezone_offset: time.offset,
})

/**
 * The fields that the user and the co-driver have in common.
 */
interface Person {
  remoteId: string | null
  firstName: string | null
  lastName: string | null
  email: string | null
}

const describePerson = ({ remoteId, firstName, lastName, email }: Person) => ({
  id: remoteId,
  first_name: firstName,
  last_name: lastName,
  email,
})

/**
 * The description and jurisdiction are passed on even if the position is unknown. Only the
 * coordinates are then left out.
 */
function describeLocation(state: State) {
  const { locationDescription, currentJurisdiction } = state.eld
  const position = getPosition(state)
  return {
    description: locationDescription,
    jurisdiction: currentJurisdiction,
    ...(position && {
      ...position,
      coords_string: [
        writeDegrees(position.latitude, 'N', 'S'),
        writeDegrees(position.longitude, 'E', 'W'),
      ].join(' '),
    }),
  }
}

/** Formats a coordinate, for example as 41°30'0"N. */
function writeDegrees(coordinate: number, positive: string, negative: string) {
  // The sign is dropped before the split and expressed by the letter alone. A longitude of -87.625
  // gives 87 degrees, 0.625 * 60 = 37.5 and so 37 minutes, then 0.5 * 60 = 30 seconds: 87°37'30"W.
  const degrees = Math.abs(coordinate)
  const minutes = (degrees % 1) * 60
  const seconds = (minutes % 1) * 60
  const hemisphere = coordinate > 0 ? positive : negative
  return `${Math.trunc(degrees)}°${Math.trunc(minutes)}'${Math.round(seconds)}"${hemisphere}`
}
