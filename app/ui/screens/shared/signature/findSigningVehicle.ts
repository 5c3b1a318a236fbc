import type { VehicleChoice } from 'app/actions/dailyLog'
import { SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import type { State } from 'app/types'

interface SigningVehicle extends VehicleChoice {
  powerUnitNumber: string | null
  /** True if neither the ELD nor the logs have a vehicle, so that the driver has to pick one. */
  mustBePicked?: boolean
}

/** Returns the vehicle for certifying a date's log. Vehicles without a number don't count. */
export function findSigningVehicle(state: State, date: string): SigningVehicle {
  const { vehicle, dailyLogs, wizard } = state
  const { Connected, DailyLog, Searched } = SelectedVehicleTypes
  const number = vehicle?.cmvPowerUnitNumber ?? null
  if (number !== null) return { powerUnitNumber: number, vehicleType: Connected, vehicle }

  const log = dailyLogs.byDate[date] ?? dailyLogs.all.findLast(log => log.date < date)
  const logged = log?.currentVehicle
  const loggedNumber = logged?.vehiclePowerUnitNumber ?? null
  if (loggedNumber !== null) {
    return { powerUnitNumber: loggedNumber, vehicleType: DailyLog, vehicle: logged }
  }
  const picked = wizard.vehicleSearch?.selectedVehicle
  return {
    powerUnitNumber: picked?.cmvPowerUnitNumber ?? null,
    vehicleType: Searched,
    vehicle: picked,
    mustBePicked: true,
  }
}
