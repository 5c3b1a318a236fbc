/*
 * Records a change of use type as one or two ELD events within a single log update. beginChange
 * checks the request and supplies the log and the values that the events share. The use type comes
 * first, and the duty status, if there is one, follows 100 ms later.
 */
import { updateDailyLogs, type VehicleChoice } from 'app/actions/dailyLog'
import { ELDEvents } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { beginChange } from './eventValues'
import { NEW_DUTY_STATUS, NEW_USE_TYPE } from './types'

const { DutyStatusChange, UseTypeChange } = ELDEvents

/** Starts or ends personal conveyance or a yard move, with the duty status that goes with it. */
export const setCurrentUseType = (
  useType: number,
  dutyStatus: number | null,
  byDriver: boolean,
  annotation: string | null = null,
  manualLocation: string | null = null,
  time: Temporal.Instant | null = null,
  choice: VehicleChoice = {},
): AsyncAction =>
  updateDailyLogs(updater => {
    const change = { byDriver, annotation, manualLocation, time, choice }
    const { log, values } = beginChange(updater, change)
    updater.addEldEvent(log.date, new UseTypeChange({ ...values, eventCode: useType }))
    updater.addSuccessAction({ type: NEW_USE_TYPE })
    if (dutyStatus === null) return
    // Both events go into the log chosen for the use type. A use type at 08:00:00.0 puts the duty
    // status at 08:00:00.1, so sorting by time keeps their order.
    updater.addEldEvent(
      log.date,
      new DutyStatusChange({
        ...values,
        eventCode: dutyStatus,
        eventDateTime: values.eventDateTime.add({ milliseconds: 100 }),
      }),
    )
    if (dutyStatus !== log.currentDutyStatus) updater.addSuccessAction({ type: NEW_DUTY_STATUS })
  })
