import { fuzzyMatch } from 'app/core/fuzzyMatch'
import type { DVIRUnit } from './dvirConstants'

/** Returns the parts that match the search, in their original order, or all without a pattern. */
export function findUnits(units: readonly DVIRUnit[], searchPattern: string) {
  const pattern = searchPattern.trim()
  return pattern ? units.filter(({ label }) => fuzzyMatch(pattern, label)) : units
}
