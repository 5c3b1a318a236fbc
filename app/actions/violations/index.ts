import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { isBefore } from 'app/core/time/instant'
import { MAX_DEVICE_CLOCK_DRIFT_MS } from 'app/models/ApplicationError'
import { UnknownRulesError } from 'app/models/hos'
import { EventCode, EventType } from 'app/models/log/eldEventCodes'
import { getLogNow } from 'app/models/log/logClock'
import { DrivingStatus } from 'app/models/log/violationConstants'
import { type DailyLog, HOS, HOSRuleSet, HOSSnapshot } from 'app/models/ModelRegistry'
import type { AsyncAction, State } from 'app/types'
import { computeViolations } from '../dailyLog'
import {
  RESET_HOS,
  UPDATE_DRIVING_BREAK_VIOLATION,
  UPDATE_DRIVING_LIMIT_VIOLATION,
  UPDATE_DUTY_CYCLE_VIOLATION,
  UPDATE_DUTY_SHIFT_VIOLATION,
  UPDATE_HOS,
  UPDATE_HOS_SNAPSHOT,
} from './types'

export * from './types'

const logger = getLogger('app.actions.violations')

/** The latest error about unknown rules, which is reported only once. */
let unknownRules: string | null = null

/** Updates the driver's hours after the logs have changed, or as time passes. */
export const updateHOS =
  (time?: Temporal.Instant): AsyncAction =>
  async ({ dispatch, getState }) => {
    const now = time ?? getLogNow(getState())
    const { carrier, dailyLogs, violations } = getState()
    if (!carrier) return
    try {
      const log = findCurrentLog(dailyLogs, now)
      const { maxSequenceNo: sourceSequenceNo } = dailyLogs
      if (isOutdated(violations.hosSnapshot, log, sourceSequenceNo, now)) {
        const hosSnapshot = log && takeSnapshot(log, now).clone({ sourceSequenceNo })
        dispatch({ type: UPDATE_HOS_SNAPSHOT, hosSnapshot })
      }
      if (getState().violations.hosSnapshot) {
        await dispatch(updateCurrentHOS(now))
      } else {
        logger.debug('No HOS snapshot, resetting all HOS values.')
        dispatch({ type: RESET_HOS })
      }
      if (getState().user?.isLoggedIn) await dispatch(computeViolations())
    } catch (error) {
      if (!(error instanceof UnknownRulesError)) throw error
      // The driver can still record. A newer version of the app will know the rules.
      const message = describeError(error)
      logger.log(
        message === unknownRules ? 'DEBUG' : 'ERROR',
        `no hours of service, error=${message}`,
      )
      unknownRules = message
      dispatch({ type: RESET_HOS })
    }
  }

/** Calculates the hours up to this time from the snapshot, and raises or clears the violations. */
const updateCurrentHOS =
  (time: Temporal.Instant): AsyncAction =>
  async ({ dispatch, getState }) => {
    const before = getState().violations
    assert(before.hosSnapshot, 'Must have an HOS snapshot to update HOS values')
    const hos = HOS.fromSnapshot(before.hosSnapshot, time)
    const drivingBreakStatus = hos.timeAfter30MinuteBreakWarningLevel
    const drivingLimitStatus = hos.shiftDrivingTimeWarningLevel
    const dutyShiftStatus = hos.shiftTimeWarningLevel
    const dutyCycleStatus = hos.cycleOnDutyTimeWarningLevel
    dispatch({
      type: UPDATE_HOS,
      hos,
      drivingBreakStatus,
      drivingLimitStatus,
      dutyShiftStatus,
      dutyCycleStatus,
      expectedHosStatusChangeAt: findNextStatusChange(hos),
    })

    const isDriving = hos.dutyStatus === EventCode.DutyStatusChange.Driving
    const isBroken = (status: DrivingStatus) => status === DrivingStatus.Violation
    const drivingBreak = {
      type: UPDATE_DRIVING_BREAK_VIOLATION,
      before: before.drivingBreakViolation,
      violation: isDriving && isBroken(drivingBreakStatus),
    }
    const dutyShift = {
      type: UPDATE_DUTY_SHIFT_VIOLATION,
      before: before.dutyShiftViolation,
      violation: isDriving && isBroken(dutyShiftStatus),
    }
    const dutyCycle = {
      type: UPDATE_DUTY_CYCLE_VIOLATION,
      before: before.dutyCycleViolation,
      violation: isDriving && isBroken(dutyCycleStatus),
    }
    const drivingLimit = {
      type: UPDATE_DRIVING_LIMIT_VIOLATION,
      before: before.drivingLimitViolation,
      violation: isBroken(drivingLimitStatus),
    }
    const raised = [drivingBreak, dutyShift, dutyCycle, drivingLimit].filter(
      flag => flag.violation && !flag.before,
    )
    const cleared = [drivingBreak, drivingLimit, dutyShift, dutyCycle].filter(
      flag => !flag.violation && flag.before,
    )
    for (const { type, violation } of [...raised, ...cleared]) dispatch({ type, violation })
  }

/**
 * Returns the log of the current day. A clock that was wrong for a while may have left a log for a
 * future day. At the start of a day, when the clocks of phone and module may disagree, the new log
 * counts once it has an event.
 */
function findCurrentLog({ all, today }: State['dailyLogs'], now: Temporal.Instant) {
  const latest = now.add({ milliseconds: MAX_DEVICE_CLOCK_DRIFT_MS })
  const hasBegun = ({ startTime, eldEvents }: DailyLog) =>
    !isBefore(eldEvents.length > 0 ? latest : now, startTime)
  return all.findLast(hasBegun) ?? today
}

/**
 * Returns true if the logs have changed since the snapshot, or a revision of its rules has come
 * into force. Logs from the backend can differ from the previous ones without having higher
 * numbers.
 */
function isOutdated(
  snapshot: HOSSnapshot | null,
  log: DailyLog | null,
  maxSequenceNo: number,
  now: Temporal.Instant,
) {
  return (
    !snapshot ||
    snapshot.dailyLog !== log ||
    snapshot.sourceSequenceNo !== maxSequenceNo ||
    snapshot.hosRulesRevision !== HOSRuleSet.get(snapshot, now).revision
  )
}

/**
 * Takes a snapshot that covers every event of the log, because the module's clock may be ahead of
 * the phone's.
 */
function takeSnapshot(log: DailyLog, now: Temporal.Instant) {
  const lastEvent = log.eldEvents.findLast(
    event => event.eventType !== EventType.DriverCertification,
  )
  const earliest = [log.startTime, lastEvent?.eventDateTime ?? log.startTime]
  const time = [now, ...earliest].reduce((a, b) => (isBefore(a, b) ? b : a))
  return HOSSnapshot.fromDailyLog(log, isBefore(log.endTime, time) ? log.endTime : time)
}

/** Returns when the next remaining time reaches the warning threshold or runs out. */
function findNextStatusChange(hos: HOS) {
  const changes = [
    hos.timeAfter30MinuteBreakRemaining,
    hos.shiftDrivingTimeRemaining,
    hos.shiftTimeRemaining,
    hos.cycleOnDutyTimeRemaining,
  ]
    .flatMap(time => (time === null ? [] : [time - HOS.WarningTime, time]))
    .filter(seconds => seconds > 0)
  return changes.length > 0 ? hos.updatedAt.add({ seconds: Math.min(...changes) }) : null
}
