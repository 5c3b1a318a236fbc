import { fuzzyMatch } from 'app/core/fuzzyMatch'
import type { DVIRUnit } from './dvirConstants'

/** The parts that a driver may mean, in their order; all of them without a pattern. */
export function findUnits(units: readonly DVIRUnit[], searchPattern: string) {
  const pattern = searchPattern.trim()
  return pattern ? units.filter(({ label }) => fuzzyMatch(pattern, label)) : units
}
