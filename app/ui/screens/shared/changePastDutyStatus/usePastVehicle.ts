import type { VehicleChoice } from 'app/actions/dailyLog'
import { setSelectedVehicle } from 'app/actions/vehicleSearch'
import { SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import { type DutyStatusEvent, retrieveVehicleInfoAtTime } from 'app/models/log/dailyLogUtils'
import type { State } from 'app/types'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useMemo } from 'react'

interface FoundVehicle extends VehicleChoice {
  powerUnitNumber: string | null
}

/**
 * Returns the vehicle of a past event. That's the one that the driver has searched for, or else the
 * one in the log. For a new event, the log provides the vehicle that the driver had at its time.
 */
export function usePastVehicle(
  date: string,
  event: DutyStatusEvent | undefined,
  time: Temporal.Instant | null,
) {
  const dispatch = useAppDispatch()
  const dailyLogs = useAppSelector(state => state.dailyLogs)
  const searched = useAppSelector(state => state.wizard.vehicleSearch?.selectedVehicle)
  const logged = useMemo(
    () => (event ? event.vehicle : findVehicleAt(time, date, dailyLogs)),
    [event, time, date, dailyLogs],
  )
  const loggedNumber = logged?.vehiclePowerUnitNumber ?? null
  const { Searched, DailyLog } = SelectedVehicleTypes
  const found: FoundVehicle =
    searched && searched.cmvPowerUnitNumber !== loggedNumber
      ? {
          powerUnitNumber: searched.cmvPowerUnitNumber,
          vehicleType: Searched,
          vehicle: searched,
        }
      : { powerUnitNumber: loggedNumber, vehicleType: DailyLog, vehicle: logged }
  return {
    ...found,
    /** Discards the result of the search if the log has a vehicle for the newly picked time. */
    forgetSearch: (picked: Temporal.Instant | null) => {
      if (!event && findVehicleAt(picked, date, dailyLogs)) dispatch(setSelectedVehicle(null))
    },
  }
}

const findVehicleAt = (
  time: Temporal.Instant | null,
  date: string,
  { all, byDate }: State['dailyLogs'],
) => time && retrieveVehicleInfoAtTime(date, time, byDate[date], all).vehicle
