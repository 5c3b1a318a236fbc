import type { DutyRecord } from './DutyRecord'
import type { HOSRuleSet } from './HOSRuleSet'

/** Caches the function's result for each duty record until the rules change. */
export function rememberFound<Found>(find: (rules: HOSRuleSet, record: DutyRecord) => Found) {
  const results = new WeakMap<DutyRecord, { rules: HOSRuleSet; found: Found }>()
  return (rules: HOSRuleSet, record: DutyRecord): Found => {
    let result = results.get(record)
    if (!result?.rules.equals(rules)) {
      result = { rules, found: find(rules, record) }
      results.set(record, result)
    }
    return result.found
  }
}
