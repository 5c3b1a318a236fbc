import { assert } from 'app/core/assert'
import { isBefore } from 'app/core/time/instant'
import { DrivingAlertTypes, DrivingStatus } from '../log/violationConstants'
import { Model, Types } from '../RecordBase'
import { getCycleDays } from './cycleDays'
import { HOSRuleSet } from './HOSRuleSet'
import type { HOSSnapshot } from './HOSSnapshot'
import { measureBreak, measureCurrentRuns, measureCurrentShift, measureCycle } from './measureHours'
import { pickRuledDriver, ruledDriverFields } from './ruledDriver'

type TimeLeft<Name extends string> = Record<`${Name}Remaining`, number | null> &
  Record<`${Name}WarningLevel`, DrivingStatus>

type TimesWithinShift = TimeLeft<
  'shiftTime' | 'shiftDrivingTime' | 'timeToBreak' | 'cappedDrivingTime'
>

/** In seconds. Null if the rule doesn't apply. */
const time = Types.INT()
const level = Types.STR<DrivingStatus>({ default: DrivingStatus.Normal })

/** The hours of service that a driver has left at a given time, and how close each limit is. */
export class HOS extends Model.createType({
  name: 'HOS',
  snakeCase: true,
  fields: {
    updatedAt: Types.DATETIME({ required: true }),
    ...ruledDriverFields,
    hosRulesRevision: Types.STR(),
    cachedRuleSet: Types.TRANSIENT<HOSRuleSet>(),
    dutyStatus: Types.INT({ required: true }),
    useType: Types.INT({ required: true }),
    dutyStatusChangedAt: Types.DATETIME({ required: true }),

    cycleOnDutyTimeRemaining: time,
    cycleOnDutyTimeWarningLevel: level,
    cycleOnDutyTimeUsed: time,
    minCycleStartDate: Types.DATE(),
    cycleRestartDate: Types.DATE(),
    cycleOnDutyTimeByDate: Types.MAPOF(Types.INT({ default: 0 })),

    shiftTimeRemaining: time,
    shiftTimeWarningLevel: level,
    shiftTimeUsed: time,
    /**
     * The length of the rests that are part of a split break, or may become part of one. They don't
     * count as shift time.
     */
    shiftTimeDeduction: time,
    /**
     * For a rest that may become part of a split break: whether it is the long half, and its length
     * in seconds.
     */
    shiftTimeDeductionIsFromSB: Types.BOOL({ default: false }),
    pendingRestLength: Types.TRANSIENT<number>(),
    /** The part of `shiftTimeDeduction` that is certain. */
    prevSplitSBShiftTimeDeduction: Types.INT({
      serializedName: 'prev_split_sb_shift_time_deduction',
    }),
    shiftDrivingTimeRemaining: time,
    shiftDrivingTimeWarningLevel: level,
    shiftDrivingTimeUsed: time,
    shiftHasViolations: Types.BOOL({ default: false }),
    /**
     * True if there will be a violation unless the driver takes the other part of the split break.
     */
    shiftHasPendingViolation: Types.BOOL({ default: false }),

    timeAfter30MinuteBreakRemaining: time,
    timeAfter30MinuteBreakWarningLevel: level,
    timeAfter30MinuteBreakUsed: time,

    /** The times left until the next break and for driving, capped by all other limits. */
    timeToBreakRemaining: time,
    timeToBreakWarningLevel: level,
    cappedDrivingTimeRemaining: time,
    cappedDrivingTimeWarningLevel: level,
    /**
     * The times left without the uncertain part of `shiftTimeDeduction`. Null if there is no such
     * part.
     */
    withoutPendingDeduction: Types.TRANSIENT<TimesWithinShift>(),

    // How long the current status has lasted, or -1 if its start is unknown.
    consecutiveOffDutyTime: time,
    consecutiveSleeperBerthTime: Types.INT({ serializedName: 'consecutive_sb_time' }),
    consecutiveNonDrivingTime: time,
  },
}) {
  /** The driver is warned when there are this many seconds left, or fewer. */
  static readonly WarningTime = 3600

  /**
   * Calculates the hours at a time from an earlier snapshot. The duty status must not have changed
   * since.
   */
  static fromSnapshot(snapshot: HOSSnapshot, at: Temporal.Instant) {
    const { updatedAt, ruleSet: rules, dutyRecord } = snapshot
    assert(rules && dutyRecord, "the back-end's data is not enough for the hours of service")
    const now = isBefore(at, updatedAt) ? updatedAt : at
    const record = dutyRecord.at(now.epochMilliseconds)
    const { carrierTimezone: timezone, carrierStartTime: startTime } = snapshot
    const cycleDays = getCycleDays(rules.cycleDays, now, { timezone, startTime })
    const cycle = measureCycle(rules, record, cycleDays)
    const { certain, ...shift } = measureCurrentShift(rules, record)
    const { timeAfter30MinuteBreakUsed } = measureBreak(rules, record)

    const getLeft = (allowed: number | null, used: number | null) =>
      allowed === null || rules.isExempt ? null : allowed - (used ?? 0)
    const cycleTime = getLeft(rules.cycleOnDutyTimeAllowed, cycle.cycleOnDutyTimeUsed)
    const breakTime = getLeft(rules.timeAfter30MinuteBreakAllowed, timeAfter30MinuteBreakUsed)
    const getTimesWithinShift = (
      used: Pick<HOS, 'shiftTimeUsed' | 'shiftDrivingTimeUsed'>,
    ): TimesWithinShift => {
      const drivingTime = getLeft(rules.shiftDrivingTimeAllowed, used.shiftDrivingTimeUsed)
      const shiftTime = getLeft(rules.shiftTimeAllowed, used.shiftTimeUsed)
      return {
        ...withLevel('shiftTime', shiftTime),
        ...withLevel('shiftDrivingTime', drivingTime),
        ...withLevel('timeToBreak', findLeast([cycleTime, shiftTime, drivingTime, breakTime])),
        ...withLevel('cappedDrivingTime', findLeast([cycleTime, shiftTime, drivingTime])),
      }
    }
    return new HOS({
      updatedAt: now,
      ...pickRuledDriver(snapshot),
      hosRulesRevision: rules.revision,
      cachedRuleSet: rules,
      dutyStatus: snapshot.dutyStatus,
      useType: snapshot.useType,
      dutyStatusChangedAt: snapshot.dutyStatusChangedAt,
      ...measureCurrentRuns(record),
      ...cycle,
      ...shift,
      timeAfter30MinuteBreakUsed: breakTime === null ? null : timeAfter30MinuteBreakUsed,
      ...withLevel('cycleOnDutyTime', cycleTime),
      ...withLevel('timeAfter30MinuteBreak', breakTime),
      ...getTimesWithinShift(shift),
      withoutPendingDeduction: certain && !rules.isExempt ? getTimesWithinShift(certain) : null,
    })
  }

  get ruleSet() {
    return this.cachedRuleSet ?? HOSRuleSet.get(this, this.updatedAt)
  }

  /** Returns the times to show. Capped times take all limits into account. */
  remainingTimesAndStatuses({
    splitBerthEnabled = this.splitBerthEnabled ?? false,
    useCappedBreakTime = false,
    useCappedDrivingTime = false,
  } = {}) {
    const withinShift = (!splitBerthEnabled && this.withoutPendingDeduction) || this
    const breakLeft = {
      time: this.timeAfter30MinuteBreakRemaining,
      status: this.timeAfter30MinuteBreakWarningLevel,
    }
    const drivingLeft = {
      time: withinShift.shiftDrivingTimeRemaining,
      status: withinShift.shiftDrivingTimeWarningLevel,
    }
    const cappedBreak = {
      time: withinShift.timeToBreakRemaining,
      status: withinShift.timeToBreakWarningLevel,
    }
    const cappedDriving = {
      time: withinShift.cappedDrivingTimeRemaining,
      status: withinShift.cappedDrivingTimeWarningLevel,
    }
    const shownBreak = useCappedBreakTime ? cappedBreak : breakLeft
    const shownDriving = useCappedDrivingTime ? cappedDriving : drivingLeft
    return {
      timeToBreakRemaining: shownBreak.time,
      drivingBreakStatus: shownBreak.status,
      timeToBreakRemainingWithoutCapping: breakLeft.time,
      drivingBreakStatusWithoutCapping: breakLeft.status,
      drivingBreakAlertType: this.ruleSet.driveTime30MinuteBreakMode
        ? DrivingAlertTypes.DrivingBreakInDrivingTimeMode
        : DrivingAlertTypes.DrivingBreak,
      shiftDrivingTimeRemaining: shownDriving.time,
      drivingLimitStatus: shownDriving.status,
      shiftDrivingTimeRemainingWithoutCapping: drivingLeft.time,
      drivingLimitStatusWithoutCapping: drivingLeft.status,
      shiftTimeRemaining: withinShift.shiftTimeRemaining,
      dutyShiftStatus: withinShift.shiftTimeWarningLevel,
      cycleOnDutyTimeRemaining: this.cycleOnDutyTimeRemaining,
      dutyCycleStatus: this.cycleOnDutyTimeWarningLevel,
      ...this.getShiftAlert(splitBerthEnabled),
    }
  }

  /**
   * Returns the alert for a shift that is too long, and the length of the rest that would still
   * make up for it. The length is null if no rest can.
   */
  private getShiftAlert(splitBerthEnabled: boolean) {
    if (!splitBerthEnabled || !this.shiftHasPendingViolation) {
      return {
        dutyShiftAlertType: DrivingAlertTypes.DutyShift,
        secondSplitSleeperBreakLength: null,
      }
    }
    const { shiftBreakTime, shiftBreakMinSBTime, shiftBreakMinOFFSBTime } = this.ruleSet
    const missing = shiftBreakTime - (this.pendingRestLength ?? 0)
    return this.shiftTimeDeductionIsFromSB
      ? {
          dutyShiftAlertType: DrivingAlertTypes.DutyShiftPendingLongSBDeduction,
          secondSplitSleeperBreakLength: Math.max(shiftBreakMinOFFSBTime ?? 0, missing),
        }
      : {
          dutyShiftAlertType: DrivingAlertTypes.DutyShiftPendingShortOFFSBDeduction,
          secondSplitSleeperBreakLength: Math.max(shiftBreakMinSBTime, missing),
        }
  }
}

function withLevel<Name extends string>(name: Name, time: number | null) {
  return {
    [`${name}Remaining`]: time,
    [`${name}WarningLevel`]: getWarningLevel(time),
  } as TimeLeft<Name>
}

function getWarningLevel(time: number | null): DrivingStatus {
  if (time === null || time > HOS.WarningTime) return DrivingStatus.Normal
  return time > 0 ? DrivingStatus.Warning : DrivingStatus.Violation
}

function findLeast(times: readonly (number | null)[]) {
  const applying = times.filter(time => time !== null)
  return applying.length > 0 ? Math.min(...applying) : null
}
