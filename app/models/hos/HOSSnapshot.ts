import { assert } from 'app/core/assert'
import { isBefore, toInstant } from 'app/core/time/instant'
import type { DailyLog } from '../log/DailyLog'
import { DSBlock } from '../log/DSHistory'
import { Model, Types } from '../RecordBase'
import { getCycleDays } from './cycleDays'
import { DutyRecord } from './DutyRecord'
import { DutyStatusBlock } from './DutyStatusBlock'
import { HOSRuleSet } from './HOSRuleSet'
import { measureBreak, measureCurrentRuns, measureCycle } from './measureHours'
import { pickRuledDriver, ruledDriverFields } from './ruledDriver'
import { describeCurrentShift, measureRiderTime } from './splitBreakMarks'

const HOS_SNAPSHOT_VERSION = 2

/**
 * The driver's hours at a given time. As long as the duty status doesn't change, the duty record is
 * enough to calculate the times left at any later time. The backend only gets the other values:
 * some totals, and the rests that matter for split breaks. Durations are in seconds.
 */
export class HOSSnapshot extends Model.createType({
  name: 'HOSSnapshot',
  snakeCase: true,
  fields: {
    version: Types.INT({ default: HOS_SNAPSHOT_VERSION }),
    updatedAt: Types.DATETIME({ required: true }),
    /**
     * The numbers of the latest daily log event and the latest ELD event that the snapshot covers.
     */
    sourceSequenceNo: Types.INT({ default: 0 }),
    sourceEldSequenceNo: Types.INT(),
    carrierTimezone: Types.TIME_ZONE(),
    carrierStartTime: Types.TIME_OF_DAY({ serializedName: 'carrier_start_time_of_day' }),
    ...ruledDriverFields,
    hosRulesRevision: Types.STR(),
    dutyStatus: Types.INT({ required: true }),
    useType: Types.INT({ required: true }),
    dutyStatusChangedAt: Types.DATETIME({ required: true }),

    /** Null during the rest that restarts the cycle. */
    cycleStartedAt: Types.DATETIME(),
    cycleOnDutyTimeUsed: Types.INT({ default: 0 }),
    minCycleStartDate: Types.DATE({ required: true }),
    cycleRestartDate: Types.DATE(),
    cycleOnDutyTimeByDate: Types.MAPOF(Types.INT({ default: 0 })),

    /** Null during the rest that ends a shift. */
    shiftStartedAt: Types.DATETIME(),
    shiftOnDutyTimeUsed: Types.INT({ default: 0 }),
    shiftDrivingTimeUsed: Types.INT({ default: 0 }),

    /** Null during a 30-minute break. */
    last30MinuteBreakEndedAt: Types.DATETIME(),
    after30MinuteBreakDrivingTimeUsed: Types.INT({ default: 0 }),

    // How long the current status has lasted, or -1 if its start is unknown.
    consecutiveOffDutyTime: Types.INT({ default: -1 }),
    consecutiveSleeperBerthTime: Types.INT({ serializedName: 'consecutive_sb_time', default: 0 }),
    consecutiveNonDrivingTime: Types.INT({ default: -1 }),
    /**
     * The time off duty right before the current rest in the sleeper berth. If the driver is off
     * duty right after a long one, `inRiderOffDutyStatus` is true instead.
     */
    riderOffDutyTime: Types.INT({ default: 0 }),
    inRiderOffDutyStatus: Types.BOOL({ default: false }),

    // Rests in the shift that may become part of a split break, newest first.
    lastLongSBBlock: Types.MODEL(DutyStatusBlock, { serializedName: 'last_long_sb_block' }),
    lastNonCurrentOFFSB2Block: Types.MODEL(DutyStatusBlock, {
      serializedName: 'last_non_current_offsb2_block',
    }),
    SB2Blocks: Types.LISTOF(DutyStatusBlock, { serializedName: 'sb2_blocks' }),
    nonCurrentOFFSB2Blocks: Types.LISTOF(DutyStatusBlock, {
      serializedName: 'non_current_offsb2_blocks',
    }),
    shiftHasViolations: Types.BOOL({ default: false }),
    /** The length of the rest in this shift that is already part of a split break. */
    prevSplitSBShiftTimeDeduction: Types.INT({
      serializedName: 'prev_split_sb_shift_time_deduction',
      default: 0,
    }),
    splitSBIsOngoing: Types.BOOL({ serializedName: 'split_sb_is_ongoing', default: false }),
    // These values aren't sent to the backend.
    dailyLog: Types.TRANSIENT<DailyLog>(),
    ruleSet: Types.TRANSIENT<HOSRuleSet>(),
    dutyRecord: Types.TRANSIENT<DutyRecord>(),
  },
}) {
  /** Calculates the hours at a time within the log, or at its end. */
  static fromDailyLog(log: DailyLog, now = log.endTime) {
    assert(
      !isBefore(now, log.startTime) && !isBefore(log.endTime, now),
      "fromDailyLog: now must fall within the dailyLog's time",
    )
    const { carrier } = log
    const ruleSet = HOSRuleSet.get(log.driver, now)
    const days = getCycleDays(ruleSet.cycleDays, now, carrier)
    const history = log.computeDSHistory(now)
    const record = DutyRecord.join([getEarlierHistory(log), history], now.epochMilliseconds)
    return new HOSSnapshot({
      updatedAt: now,
      sourceSequenceNo: log.sourceSequenceNo,
      sourceEldSequenceNo: history.sourceEldSequenceNo,
      carrierTimezone: carrier.timezone,
      carrierStartTime: carrier.startTime,
      ...pickRuledDriver(log.driver),
      hosRulesRevision: ruleSet.revision,
      dailyLog: log,
      ruleSet,
      dutyRecord: record,
      dutyStatus: log.getDutyStatusAt(now),
      useType: log.getUseTypeAt(now),
      dutyStatusChangedAt: toInstant(record.isEmpty ? days[0].start : record.last.start),
      ...measureCycle(ruleSet, record, days),
      ...measureBreak(ruleSet, record),
      ...measureCurrentRuns(record),
      ...measureRiderTime(ruleSet, record),
      ...describeCurrentShift(ruleSet, record),
    })
  }

  toBackend() {
    return Model.serialize(this)
  }
}

/**
 * Returns the duty statuses before a log. A log from an earlier version of the app only has the
 * last one.
 */
function getEarlierHistory({ initialDSHistory, initialDutyStatusEvent: event }: DailyLog) {
  if (initialDSHistory) return initialDSHistory
  return {
    blocks: event
      ? [new DSBlock({ dutyStatus: event.eventCode, startTime: event.eventDateTime })]
      : [],
  }
}
