/*
 * Names header fields, reads their current values and turns values into text. Both functions take
 * the same dotted paths that serve as keys of the labels. Reading and describing are separate
 * steps, so a value from elsewhere, such as a requested one, can be described in the same way.
 */
import type { EnteredField } from 'app/models/log/DailyLog'
import type { DailyLog } from 'app/models/ModelRegistry'
import { CDLStateOptions } from 'app/models/profile/ProfileOptions'

/**
 * The second half of the type makes the compiler demand a label for each `EnteredField`. The first
 * half allows a lookup by any string, and a path that isn't listed gives undefined.
 */
export const headerLabels: Readonly<Record<string, string> & Record<EnteredField, string>> = {
  currentLocationDescription: 'LOCATION',
  totalVehicleMiles: 'TOTAL VEHICLE MILES',
  totalEngineHours: 'TOTAL ENGINE HOURS',
  dailyDriverMiles: 'VEHICLE MILES DRIVEN TODAY',
  coDriver: 'CO-DRIVER',
  'coDriver.firstName': 'CO-DRIVER FIRST NAME',
  'coDriver.lastName': 'CO-DRIVER LAST NAME',
  'coDriver.email': 'CO-DRIVER LOGIN EMAIL',
  'driver.firstName': 'DRIVER FIRST NAME',
  'driver.lastName': 'DRIVER LAST NAME',
  'driver.licenseNumber': 'DRIVER LICENSE NUMBER',
  'driver.state': 'DRIVER LICENSE STATE',
  cmvPowerUnitNumber: 'CMV POWER UNIT NUMBER',
  vin: 'CMV VIN',
  trailerInfo: 'TRAILER NUMBER(S)',
  shippingInfo: 'SHIPPING DOCUMENT NUMBER',
}

/** Returns the current value of a field in the log's header. An example path is "driver.state". */
export function getHeaderValue(log: DailyLog | undefined, path: string): unknown {
  // Without a log or a vehicle, the vehicle's fields become undefined, except for the total miles,
  // which become dashes.
  const vehicle = log?.currentVehicle
  switch (path) {
    case 'totalVehicleMiles':
      return vehicle?.currentTotalVehicleMiles?.toFixed(0) ?? '----'
    case 'totalEngineHours':
      return vehicle?.currentTotalEngineHours?.toFixed(1)
    case 'dailyDriverMiles':
      return log?.getMilesDriven().toFixed(0)
    case 'cmvPowerUnitNumber':
      return vehicle?.vehiclePowerUnitNumber
    case 'vin':
      return vehicle?.vehicleVin
    default:
      // Walks down one name at a time: "driver.state" reads `log.driver`, then its `state`. If a
      // part is null or undefined on the way, the result is undefined instead of an error.
      return path
        .split('.')
        .reduce<unknown>((part, name) => (part as Record<string, unknown> | null)?.[name], log)
  }
}

export function describeHeaderValue(path: string, value: unknown): string {
  if (path === 'coDriver') return describeCoDriver(value as Person | null)
  if (path === 'driver.state') {
    return (
      CDLStateOptions.find(option => option.value === value)?.label ??
      (describeParts(value) || '--')
    )
  }
  // Only an empty text becomes dashes. The number 0 is described as "0", which counts as filled.
  return describeParts(value) || '---'
}

interface Person {
  firstName: string | null
  lastName: string | null
  email: string | null
}

/**
 * The trim removes the blank and the line break that missing parts leave at the ends, so a
 * co-driver with only an email is shown as just that email.
 */
const describeCoDriver = (coDriver: Person | null | undefined) =>
  coDriver
    ? `${coDriver.firstName ?? ''} ${coDriver.lastName ?? ''}\n${coDriver.email ?? ''}`.trim()
    : '----'

/** Describes all parts of a value. For example, the value can be a whole carrier. */
function describeParts(value: unknown): string {
  // Nested values are flattened and empty ones dropped: `{ a: 'X', b: { c: null, d: 5 } }` becomes
  // "X, 5".
  if (value === null || typeof value !== 'object') return String(value ?? '')
  return Object.values(value).map(describeParts).filter(Boolean).join(', ')
}
