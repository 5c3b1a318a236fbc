import { SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import type { State } from 'app/types'
import type { VehicleChoice } from './vehicleChoice'

interface FoundVehicle extends VehicleChoice {
  powerUnitNumber: string | null
}

/**
 * Returns the vehicle for an event that happens now. This is the connected one, otherwise the one
 * that the driver has searched for, otherwise the log's current one.
 */
export function findVehicle({ vehicle, wizard, dailyLogs }: State): FoundVehicle {
  if (vehicle) {
    const { Connected } = SelectedVehicleTypes
    return { powerUnitNumber: vehicle.cmvPowerUnitNumber, vehicleType: Connected, vehicle }
  }
  const searched = wizard.vehicleSearch?.selectedVehicle
  if (searched) {
    const { Searched } = SelectedVehicleTypes
    return {
      powerUnitNumber: searched.cmvPowerUnitNumber,
      vehicleType: Searched,
      vehicle: searched,
    }
  }
  const logged = dailyLogs.today?.currentVehicle
  if (logged) {
    const { DailyLog } = SelectedVehicleTypes
    return {
      powerUnitNumber: logged.vehiclePowerUnitNumber,
      vehicleType: DailyLog,
      vehicle: logged,
    }
  }
  return { powerUnitNumber: null }
}
