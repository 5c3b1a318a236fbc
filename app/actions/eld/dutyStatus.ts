import { updateDailyLogs, type VehicleChoice } from 'app/actions/dailyLog'
import { hasRecordedDrivingAt } from 'app/models/log/dailyLogUtils'
import { EventCode, EventRecordOrigin, EventRecordStatus } from 'app/models/log/eldEventCodes'
import { type DailyLog, ELDEvents, type Vehicle } from 'app/models/ModelRegistry'
import type { EldState } from 'app/reducers/eld'
import type { AsyncAction } from 'app/types'
import { followLastChange, isBeforeChoice } from './changeTime'
import { beginChange, getIndicators, getLocationValues, getVehicleValues } from './eventValues'
import { NEW_DUTY_STATUS, NEW_INACTIVE_DUTY_STATUS } from './types'

const { DutyStatusChange } = ELDEvents
const { Driving } = EventCode.DutyStatusChange

export const setCurrentDutyStatus = (
  eventCode: number,
  byDriver: boolean,
  annotation: string | null = null,
  manualLocation: string | null = null,
  time: Temporal.Instant | null = null,
  choice: VehicleChoice = {},
): AsyncAction =>
  updateDailyLogs(updater => {
    const change = { byDriver, annotation, manualLocation, time, choice }
    const { log, values } = beginChange(updater, change)
    updater.addEldEvent(log.date, new DutyStatusChange({ ...values, eventCode }))
    updater.addSuccessAction({ type: NEW_DUTY_STATUS })
  })

/**
 * Records that driving started or ended at the time of an ELD record, with the vehicle and position
 * at that time. An event with an annotation is only an inactive placeholder.
 */
export const setDutyStatusAt = (
  eventCode: number,
  time: Temporal.Instant,
  log: DailyLog,
  vehicle: Vehicle | null,
  eld: EldState | null = null,
  annotation: string | null = null,
): AsyncAction =>
  updateDailyLogs(updater => {
    const { Active, InactiveChanged } = EventRecordStatus
    // The driver may have chosen a status before the module reported its time.
    const eventDateTime = followLastChange(updater, time, false)
    // Another task or the driver may already have recorded the same start or end.
    const isKnown =
      eventCode === Driving
        ? hasRecordedDrivingAt(updater.dailyLogs, eventDateTime)
        : updater.today?.currentDutyStatus !== Driving
    if (!annotation && isKnown) return
    // Record all driving, even if the driver has chosen a status with a clock that was ahead.
    const wasMoved = eventDateTime !== time && eventCode === Driving && !annotation
    const begins =
      wasMoved && isBeforeChoice(updater, log, time) ? [time, eventDateTime] : [eventDateTime]
    for (const begin of begins) {
      const target = begin === time ? log : updater.getOrCreateDailyLogForTime(begin)
      const event = new DutyStatusChange({
        eventCode,
        eventDateTime: begin,
        eventRecordStatus: annotation ? InactiveChanged : Active,
        eventRecordOrigin: EventRecordOrigin.Automatic,
        annotation,
        ...getIndicators(target),
        ...getVehicleValues(vehicle, target),
        ...getLocationValues(eld ?? updater.state.eld, target),
      })
      updater.addEldEvent(target.date, event)
    }
    updater.addSuccessAction({ type: annotation ? NEW_INACTIVE_DUTY_STATUS : NEW_DUTY_STATUS })
  })
