import type { DutyRecord } from './DutyRecord'
import type { HOSRuleSet } from './HOSRuleSet'
import { SBProvisionMode } from './hosRulesValues'
import { rememberFound } from './rememberFound'
import { searchShifts } from './shiftSearch'
import type { ShiftRun } from './shiftTimes'
import { walkShifts } from './shiftWalk'

/**
 * The shifts, oldest first. Each ends with a full break or a split one; after a split one, the next
 * shift begins between its two rests, so that the two shifts overlap.
 */
export const findShifts = rememberFound(
  (rules: HOSRuleSet, record: DutyRecord): readonly ShiftRun[] => {
    if (!record.earlier) return []
    return rules.sleeperBerthProvision === SBProvisionMode.US_SB_7X2
      ? searchShifts(rules, record)
      : walkShifts(rules, record, findShifts(rules, record.earlier))
  },
)
