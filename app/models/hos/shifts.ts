import type { DutyRecord } from './DutyRecord'
import type { HOSRuleSet } from './HOSRuleSet'
import { SBProvisionMode } from './hosRulesValues'
import { searchShifts } from './shiftSearch'
import type { ShiftRun } from './shiftTimes'
import { walkShifts } from './shiftWalk'

/**
 * Finds the shifts, oldest first. Each one ends with a full or a split break. After a split break,
 * the next shift starts between the two rests, so the two shifts overlap.
 */
export function findShifts(rules: HOSRuleSet, record: DutyRecord): readonly ShiftRun[] {
  return rules.sleeperBerthProvision === SBProvisionMode.US_SB_7X2
    ? searchShifts(rules, record)
    : walkShifts(rules, record)
}
