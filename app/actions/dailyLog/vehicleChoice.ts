import { pick } from 'app/core/pick'
import { DailyLogVehicle, vehicleFieldNames } from 'app/models/log/DailyLogParts'
import { SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import type { Vehicle } from 'app/models/ModelRegistry'
import { markAsTyped } from 'app/models/vehicle/VIN'

export type VehicleType = (typeof SelectedVehicleTypes)[keyof typeof SelectedVehicleTypes]
export type SelectedVehicle = Vehicle | DailyLogVehicle

/** The vehicle that a screen lets the driver choose for an event. */
export interface VehicleChoice {
  vehicleType?: VehicleType | null
  vehicle?: SelectedVehicle | null
}

/**
 * Returns what a log stores about the chosen vehicle, and whether an existing entry can be reused.
 */
export function describeVehicleChoice(
  type: VehicleType,
  vehicle: SelectedVehicle,
  forceNew: boolean,
) {
  if (vehicle instanceof DailyLogVehicle) {
    if (type !== SelectedVehicleTypes.DailyLog) return undefined
    return { identity: pick(vehicle, vehicleFieldNames), mayReuse: !forceNew }
  }
  const { remoteId, cmvPowerUnitNumber, vin } = vehicle
  const identity = { vehicleRemoteId: remoteId, vehiclePowerUnitNumber: cmvPowerUnitNumber }
  switch (type) {
    case SelectedVehicleTypes.Connected:
      return { identity: { ...identity, vehicleVin: vin }, mayReuse: true }
    case SelectedVehicleTypes.Searched:
      // No module has confirmed the VIN.
      return { identity: { ...identity, vehicleVin: vin && markAsTyped(vin) }, mayReuse: false }
    default:
      return undefined
  }
}
