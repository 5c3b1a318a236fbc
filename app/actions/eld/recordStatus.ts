import { findVehicle, uploadLogs } from 'app/actions/dailyLog'
import { updateHOS } from 'app/actions/violations'
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { mapDutyStatus } from 'app/models/log/dailyLogUtils'
import { EventCode } from 'app/models/log/eldEventCodes'
import type { AsyncAction, State } from 'app/types'
import { getChoiceTime } from './changeTime'
import { setCurrentDutyStatus } from './dutyStatus'
import { setCurrentUseType } from './useType'

export interface CurrentStatus {
  dutyStatus: number
  useType: number
}

const { OnDuty } = EventCode.DutyStatusChange
const { Normal } = EventCode.UseTypeChange

/** Returns the current duty status and use type from the log. */
export const getCurrentStatus = ({ dailyLogs: { today } }: State): CurrentStatus => ({
  dutyStatus: today?.currentDutyStatus ?? EventCode.DutyStatusChange.OffDuty,
  useType: today?.currentUseType ?? Normal,
})

/** Makes this the driver's current status. If no location was typed, the ELD's location is used. */
export const recordStatus =
  (status: CurrentStatus, notes: string, location: string | null): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { vehicleType, vehicle } = findVehicle(getState())
    const choice = { vehicleType, vehicle }
    // Only the ELD records driving. If the driver saves "driving" again, the truck has stopped, so
    // record on duty.
    const shown = mapDutyStatus(status.dutyStatus, status.useType)
    const hasStopped = shown === DutyStatus.Driving && !getState().user?.isELogging
    const { dutyStatus, useType } = hasStopped ? { dutyStatus: OnDuty, useType: Normal } : status
    const now = getChoiceTime(getState())
    if (useType === Normal && getCurrentStatus(getState()).useType === Normal) {
      await dispatch(setCurrentDutyStatus(dutyStatus, true, notes, location, now, choice))
    } else {
      // The duty status is recorded 0.1 s after the use type, and should get the current time.
      const time = now.subtract({ milliseconds: 100 })
      await dispatch(setCurrentUseType(useType, dutyStatus, true, notes, location, time, choice))
    }
    // The dashboard opens next and should show the new status right away. The status is recorded
    // even if this update fails.
    void dispatch(updateHOS()).finally(() => dispatch(uploadLogs()))
  }
