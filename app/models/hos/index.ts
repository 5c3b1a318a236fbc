export { HOS } from './HOS'
export { HOSRuleSet, UnknownRulesError } from './HOSRuleSet'
export { HOSSnapshot } from './HOSSnapshot'
export * from './hosRulesValues'
