import { SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import type { State } from 'app/types'
import type { VehicleChoice } from './vehicleChoice'

interface FoundVehicle extends VehicleChoice {
  powerUnitNumber: string | null
}

/** The vehicle for an event of now: the connected one, else the driver's choice, else the log's. */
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
