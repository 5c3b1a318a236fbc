/*
 * Checks the driver's logs against the rules and records the differences as daily log events.
 * Everything happens in one log update: the findings are compared with the violations already in
 * the logs, and the resulting events are added through the updater. The cycles and shifts found on
 * the way reach the store after the commit.
 */
import { UPDATE_CYCLES_SHIFTS } from 'app/actions/violations/types'
import { getLogger } from 'app/core/logging'
import { getLogNow } from 'app/models/log/logClock'
import { findViolations, recordViolations } from 'app/models/log/violations'
import { DailyLogEvents } from 'app/models/ModelRegistry'
import type { AsyncAction } from 'app/types'
import { updateDailyLogs } from './updateDailyLogs'

const logger = getLogger('app.actions.dailyLog')

/** Records where the driver's logs break the rules, for the days that may still be edited. */
export const computeViolations = (): AsyncAction =>
  updateDailyLogs(updater => {
    logger.trace('in computeViolations')
    const { dailyLogs, state } = updater
    const { user, carrier } = state
    // Without a driver, a carrier or logs there is nothing to check, and the cycles and shifts in
    // the store stay as they were.
    if (!user || !carrier || dailyLogs.length === 0) return
    const found = findViolations(dailyLogs, carrier, user, getLogNow(state))
    const { findings, cycles, shifts } = found
    // The events are worked out from the logs as they were at the start. Adding one replaces
    // `updater.dailyLogs`, not this array.
    for (const event of recordViolations(dailyLogs, carrier, user, findings)) {
      logger.debug(describeEvent(event))
      updater.addDailyLogEvent(event)
    }
    // Added even if no event was, because shifts can change without a new violation.
    updater.addSuccessAction({ type: UPDATE_CYCLES_SHIFTS, cycles, shifts })
    logger.trace('end computeViolations')
  })

function describeEvent(event: ReturnType<typeof recordViolations>[number]) {
  if (event instanceof DailyLogEvents.AddViolation) {
    return `add violation ${JSON.stringify(event.payload)}`
  }
  const { instanceId, endTime, isCleared } = event.payload
  // An update with an end time is described by it alone, and `isCleared` is logged only without
  // one.
  const change = endTime ? `endTime=${endTime}` : `isCleared=${isCleared}`
  return `update violation ${instanceId} to ${change}`
}
