import { nameTable } from 'app/core/nameTable'
import { Types, type Values } from '../RecordBase'

export const HosRulesMode = nameTable('FMCSA', 'INTRA_US_AK', 'INTRA_US_CA', 'INTRA_US_TX')
export type HosRulesMode = keyof typeof HosRulesMode

export const HosVehicleType = { PROPERTY: 'property', PASSENGER: 'passenger' } as const
export type HosVehicleType = (typeof HosVehicleType)[keyof typeof HosVehicleType]

export const HosCycleType = {
  US_60_7: '60/7',
  US_70_8: '70/8',
  US_AK_70_7: 'AK_70/7',
  US_AK_80_8: 'AK_80/8',
  US_CA_80_8: 'CA_80/8',
  US_TX_70_7: 'TX_70/7',
} as const
export type HosCycleType = (typeof HosCycleType)[keyof typeof HosCycleType]

/** Which two rests can replace one full shift break. */
export const SBProvisionMode = {
  /** A long rest in the sleeper berth and a short one anywhere off duty. */
  US_SB_8: 'us_sb_8',
  /** Two rests in the sleeper berth that add up to the full break. */
  US_SB_2X2: 'us_sb_2x2',
  /**
   * Like `US_SB_8`, but the rests must add up to the full break, and neither counts as shift time.
   */
  US_SB_7X2: 'us_sb_7x2',
} as const

type SBProvisionMode = (typeof SBProvisionMode)[keyof typeof SBProvisionMode]

/** The values of each rule set. Durations are in seconds. */
export const ruleFields = {
  revision: Types.STR(),
  cycleDays: Types.INT({ required: true }),
  /** The limit for work, which is time on duty and driving, within the days of the cycle. */
  cycleOnDutyTimeAllowed: Types.INT({ required: true }),
  /** True if the shift limit only counts work, and not all time since the shift started. */
  onDutyShiftClock: Types.BOOL({ required: true }),
  shiftTimeAllowed: Types.INT({ required: true }),
  shiftDrivingTimeAllowed: Types.INT({ required: true }),
  /** The length of the rest that ends a shift. */
  shiftBreakTime: Types.INT({ required: true }),
  sleeperBerthProvision: Types.STR<SBProvisionMode>({ required: true }),
  /**
   * The shortest rests that count as part of a split break: in the sleeper berth, and anywhere off
   * duty.
   */
  shiftBreakMinSBTime: Types.INT({ required: true }),
  shiftBreakMinOFFSBTime: Types.INT(),
  /**
   * True if the 30-minute break is due after a certain driving time, and any time without driving
   * counts as a break.
   */
  driveTime30MinuteBreakMode: Types.BOOL({ required: true }),
  timeAfter30MinuteBreakAllowed: Types.INT(),
  /** The length of the rest that restarts the cycle. Null if no rest does. */
  weekendLength: Types.INT(),
  /** True if a long rest in the sleeper berth doesn't count as shift time. */
  hasSBTimeExtension: Types.BOOL({ required: true }),
  hasRiderTimeExtension: Types.BOOL({ required: true }),
}

export type RuleValues = Values<typeof ruleFields>

export interface RuleRevision {
  startDateTime: Temporal.Instant
  updates: Partial<RuleValues>
}

type RuleRow = RuleValues & { revisions: readonly RuleRevision[] }
type RuleTable = Record<string, Record<string, Record<string, RuleRow>>>
/** The type of a table whose keys all have a label, so that a driver can choose them. */
type NamedRules = Record<
  HosRulesMode,
  Record<HosVehicleType, Partial<Record<HosCycleType, RuleRow>>>
>

const HOUR = 3600

const september2020: RuleRevision = {
  startDateTime: Temporal.Instant.from('2020-09-29T04:00:00Z'),
  updates: {
    revision: '2020-09-29_FMCSA',
    driveTime30MinuteBreakMode: true,
    sleeperBerthProvision: SBProvisionMode.US_SB_7X2,
    shiftBreakMinSBTime: 7 * HOUR,
  },
}

const days7 = (hours: number) => ({ cycleDays: 7, cycleOnDutyTimeAllowed: hours * HOUR })
const days8 = (hours: number) => ({ cycleDays: 8, cycleOnDutyTimeAllowed: hours * HOUR })

const property = {
  revision: null,
  onDutyShiftClock: false,
  shiftTimeAllowed: 14 * HOUR,
  shiftDrivingTimeAllowed: 11 * HOUR,
  shiftBreakTime: 10 * HOUR,
  sleeperBerthProvision: SBProvisionMode.US_SB_8,
  shiftBreakMinSBTime: 8 * HOUR,
  shiftBreakMinOFFSBTime: 2 * HOUR,
  driveTime30MinuteBreakMode: false,
  timeAfter30MinuteBreakAllowed: 8 * HOUR,
  weekendLength: 34 * HOUR,
  hasSBTimeExtension: true,
  hasRiderTimeExtension: true,
  revisions: [september2020],
}
const passenger = {
  revision: null,
  onDutyShiftClock: true,
  shiftTimeAllowed: 15 * HOUR,
  shiftDrivingTimeAllowed: 10 * HOUR,
  shiftBreakTime: 8 * HOUR,
  sleeperBerthProvision: SBProvisionMode.US_SB_2X2,
  shiftBreakMinSBTime: 2 * HOUR,
  shiftBreakMinOFFSBTime: null,
  driveTime30MinuteBreakMode: false,
  timeAfter30MinuteBreakAllowed: null,
  weekendLength: null,
  hasSBTimeExtension: false,
  hasRiderTimeExtension: false,
  revisions: [],
}

const alaska = {
  onDutyShiftClock: true,
  shiftTimeAllowed: 20 * HOUR,
  shiftDrivingTimeAllowed: 15 * HOUR,
  timeAfter30MinuteBreakAllowed: null,
  hasSBTimeExtension: false,
  hasRiderTimeExtension: false,
}
const california = {
  shiftTimeAllowed: 16 * HOUR,
  shiftDrivingTimeAllowed: 12 * HOUR,
  revisions: [],
}
const texas = { ...passenger, shiftDrivingTimeAllowed: 12 * HOUR, weekendLength: 34 * HOUR }

/**
 * By mode, vehicle type and cycle. Freight: 49 CFR 395.3; passengers: 395.5; Alaska: 395.1(h);
 * California: 13 CCR 1212.5; Texas: 37 TAC 4.12.
 */
export const HosRulesValues: RuleTable = {
  FMCSA: {
    property: { '60/7': { ...property, ...days7(60) }, '70/8': { ...property, ...days8(70) } },
    passenger: { '60/7': { ...passenger, ...days7(60) }, '70/8': { ...passenger, ...days8(70) } },
  },
  INTRA_US_AK: {
    property: {
      'AK_70/7': { ...property, ...alaska, ...days7(70) },
      'AK_80/8': { ...property, ...alaska, ...days8(80) },
    },
    passenger: {
      'AK_70/7': { ...passenger, ...alaska, ...days7(70) },
      'AK_80/8': { ...passenger, ...alaska, ...days8(80) },
    },
  },
  INTRA_US_CA: {
    property: { 'CA_80/8': { ...property, ...california, ...days8(80) } },
    passenger: { 'CA_80/8': { ...passenger, ...days8(80) } },
  },
  INTRA_US_TX: {
    property: { 'TX_70/7': { ...texas, ...days7(70) } },
    passenger: { 'TX_70/7': { ...texas, ...days7(70) } },
  },
} satisfies NamedRules

/** The cycles that can be chosen under each mode. */
export const ValidCyclesFor: Readonly<Record<string, ReadonlySet<string>>> = Object.fromEntries(
  Object.entries(HosRulesValues).map(([mode, { property }]) => [
    mode,
    new Set(Object.keys(property)),
  ]),
)
