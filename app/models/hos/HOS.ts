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

/** Seconds; null where the rule doesn't apply. */
const time = Types.INT()
const level = Types.STR<DrivingStatus>({ default: DrivingStatus.Normal })

/** What a driver has left of the hours of service at one moment, and how near each limit is. */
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
    /** The time of a rest that is part of a split break, or may become so: it is no shift time. */
    shiftTimeDeduction: time,
    /** Of the rest that may become so: whether it is the long half, and its length. */
    shiftTimeDeductionIsFromSB: Types.BOOL({ default: false }),
    pendingRestLength: Types.TRANSIENT<number>(),
    /** The part of the deduction that is certain. */
    prevSplitSBShiftTimeDeduction: Types.INT({
      serializedName: 'prev_split_sb_shift_time_deduction',
    }),
    shiftDrivingTimeRemaining: time,
    shiftDrivingTimeWarningLevel: level,
    shiftDrivingTimeUsed: time,
    shiftHasViolations: Types.BOOL({ default: false }),
    /** There is none if the driver takes the other part of the split break. */
    shiftHasPendingViolation: Types.BOOL({ default: false }),

    timeAfter30MinuteBreakRemaining: time,
    timeAfter30MinuteBreakWarningLevel: level,
    timeAfter30MinuteBreakUsed: time,

    /** As far as the other limits allow. */
    timeToBreakRemaining: time,
    timeToBreakWarningLevel: level,
    cappedDrivingTimeRemaining: time,
    cappedDrivingTimeWarningLevel: level,
    /** What is left without the part of the deduction that isn't certain, if there is one. */
    withoutPendingDeduction: Types.TRANSIENT<TimesWithinShift>(),

    // How long the current status has lasted; -1 when it is unknown since when.
    consecutiveOffDutyTime: time,
    consecutiveSleeperBerthTime: Types.INT({ serializedName: 'consecutive_sb_time' }),
    consecutiveNonDrivingTime: time,
  },
}) {
  /** With this much time left or less, the driver is warned. */
  static readonly WarningTime = 3600

  /** Goes on from a snapshot, whose duty status has not changed since. */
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

  /** The times to show. Capped ones take account of all limits. */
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

  /** What the driver can still do about a shift that is too long. */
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
