/*
 * Changes the status of one event that is already in the log, such as driving that becomes a yard
 * move. After refusing a connected vehicle and pairs of statuses that don't fit, it replaces the
 * event with an edited copy and adapts the use type changes around it, all in one update of the
 * logs. The date comes from the wizard's state, so that wizard has to be open with a date set.
 */
import { withBusyFlag } from 'app/actions/busy'
import {
  type DailyLogUpdater,
  updateDailyLogs,
  uploadLogs,
  type VehicleChoice,
} from 'app/actions/dailyLog'
import { assert } from 'app/core/assert'
import { getLogger } from 'app/core/logging'
import { DutyStatus, SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import { convertDutyStatusEventFields, type DutyStatusEvent } from 'app/models/log/dailyLogUtils'
import type { AsyncAction } from 'app/types'
import { createVehicleChanger, findEditedEvent, replaceEvent } from './recording'
import { beginSpecialUse, changeSpecialUse, endSpecialUse } from './specialUse'

const { Driving, PersonalConveyance, YardMove } = DutyStatus

const logger = getLogger('app.actions.reviewLog')

/**
 * Turns driving into personal conveyance or a yard move, or one of these into another. `entry`
 * already has its new status.
 */
export const reclassifyDutyStatusEvent =
  (
    entry: DutyStatusEvent,
    from: DutyStatus,
    to: DutyStatus,
    choice: VehicleChoice = {},
  ): AsyncAction =>
  async ({ dispatch }) => {
    assert(
      choice.vehicleType !== SelectedVehicleTypes.Connected,
      'Selected vehicle for reclassifying a past duty status event should not be the currently connected vehicle.',
    )
    // Checked before the update is created, so a refused pair leaves neither a busy flag nor a
    // changed log.
    checkStatuses(from, to)
    const update = updateDailyLogs(updater => reclassify(updater, entry, from, to, choice))
    await dispatch(withBusyFlag('UPDATING DUTY STATUS CHANGE EVENT', update))
  }

/**
 * Equal statuses pass, whatever they are. Otherwise both must be special use, or one of them
 * driving and the other special use: driving to yardMove passes, offDuty to yardMove throws.
 */
function checkStatuses(from: DutyStatus, to: DutyStatus) {
  const isSpecial = (status: DutyStatus) => status === PersonalConveyance || status === YardMove
  if (from === to) {
    logger.debug(
      `reclassifyDutyStatusEvent: old and new duty statuses are both ${from}, no actual reclassification will be done.`,
    )
  } else if (from === Driving) {
    assert(
      isSpecial(to),
      `reclassifyDutyStatusEvent: ELD driving event can only be reclassified as yard move or personal conveyance, but is set to ${to}.`,
    )
  } else if (to === Driving) {
    assert(
      isSpecial(from),
      `reclassifyDutyStatusEvent: only yard move or personal conveyance status can be reclassified as driving, but the current status is ${from}.`,
    )
  } else {
    assert(
      isSpecial(from) && isSpecial(to),
      `reclassifyDutyStatusEvent: invalid reclassification, attempting to reclassify from ${from} to ${to}.`,
    )
  }
}

function reclassify(
  updater: DailyLogUpdater,
  entry: DutyStatusEvent,
  from: DutyStatus,
  to: DutyStatus,
  choice: VehicleChoice,
) {
  const { logDate: date } = updater.state.wizard.reviewLog!
  // Taken before the replacement, because the steps for special use look up here which events
  // shared the old event's time.
  const log = updater.getDailyLogForDate(date)
  const stored = findEditedEvent(log, entry.sequenceNo)
  const vehicle = createVehicleChanger(updater, date, choice)(stored)
  const event = replaceEvent(updater, date, stored, {
    ...convertDutyStatusEventFields(entry),
    ...vehicle,
  })
  logger.debug(
    `When reclassifying duty status event #${stored.sequenceNo} on ${date} from ${from} to ${to}, its event code was updated to ${event.eventCode}.`,
  )
  const change = { updater, date, log, stored, event, from, to }
  // Driving has no special use type of its own yet, so one is started and ended around it. Between
  // special uses, or back to driving, the existing use type change gets a new code instead. Equal
  // statuses need neither.
  if (from === Driving && to !== Driving) {
    beginSpecialUse(change)
    endSpecialUse(change)
  } else if (from !== to) {
    changeSpecialUse(change, vehicle)
  }
  updater.addSuccessAction(uploadLogs())
}
