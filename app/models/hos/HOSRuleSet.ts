import { assert } from 'app/core/assert'
import { isBefore } from 'app/core/time/instant'
import type { DailyLog } from '../log/DailyLog'
import type { LogDay } from '../log/LogDate'
import { Model, Types } from '../RecordBase'
import { findCycles } from './cycles'
import { getDutyRecord } from './DutyRecord'
import {
  HosRulesMode,
  HosRulesValues,
  type RuleRevision,
  ruleFields,
  SBProvisionMode,
} from './hosRulesValues'
import type { RuledDriver } from './ruledDriver'
import { findShifts } from './shifts'
import { measureShift } from './shiftTimes'

/** The carrier has chosen rules that this version of the app doesn't know. */
export class UnknownRulesError extends TypeError {}

const SHORT_WEEKEND = 24 * 3600

/** The hours-of-service rules in force for one driver at one time. */
export class HOSRuleSet extends Model.createType({
  name: 'HOSRules',
  fields: {
    ...ruleFields,
    isExempt: Types.BOOL({ default: false }),
    /** Every revision of these rules, in force or not. */
    revisions: Types.TRANSIENT<readonly RuleRevision[]>({ default: [] }),
    // Filled by `populateData`.
    dailyLogs: Types.TRANSIENT<readonly DailyLog[]>(),
    carrier: Types.TRANSIENT<LogDay>(),
  },
}) {
  static get(driver: RuledDriver, time: Temporal.Instant) {
    const { vehicleType, dutyCycleType } = driver
    const mode = driver.hosRulesMode || HosRulesMode.FMCSA
    const row = HosRulesValues[mode]?.[String(vehicleType)]?.[String(dutyCycleType)]
    if (!row) {
      const names = `${mode} ${vehicleType} ${dutyCycleType}`
      throw new UnknownRulesError(`HOSRuleSet not defined for ${names}`)
    }
    const updates = row.revisions
      .filter(revision => !isBefore(time, revision.startDateTime))
      .map(revision => revision.updates)
    return new HOSRuleSet({
      ...Object.assign({}, row, ...updates),
      ...(driver.exUs24HourCycleReset && row.weekendLength && { weekendLength: SHORT_WEEKEND }),
      ...(driver.exUs30MinuteBreak && { timeAfter30MinuteBreakAllowed: null }),
      isExempt: driver.exemptFromHosRules ?? false,
    })
  }

  get isRestBreakRequired() {
    return this.timeAfter30MinuteBreakAllowed !== null
  }

  /**
   * Returns true if a rest extends the shift even before a second one completes the split break.
   */
  get usingPendingShiftTimeDeduction() {
    return this.sleeperBerthProvision === SBProvisionMode.US_SB_7X2 && !this.onDutyShiftClock
  }

  /** Returns the rules with the logs, oldest first, for which they calculate cycles and shifts. */
  populateData(dailyLogs: readonly DailyLog[], carrier: LogDay) {
    return this.clone({ dailyLogs, carrier })
  }

  calculateCycles(now: Temporal.Instant) {
    const { dailyLogs, carrier } = this
    assert(dailyLogs && carrier, 'need to call populateData first')
    return findCycles(this, getDutyRecord(dailyLogs, now), dailyLogs, carrier)
  }

  calculateShifts(now: Temporal.Instant) {
    assert(this.dailyLogs, 'need to call populateData first')
    const record = getDutyRecord(this.dailyLogs, now)
    return findShifts(this, record).map(shift => measureShift(this, record, shift))
  }
}
