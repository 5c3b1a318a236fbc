/*
 * Provides Node's deepStrictEqual, which throws a plain error without a diff.
 */
import { isDeepStrictEqual } from './util'

export function deepStrictEqual(actual: unknown, expected: unknown) {
  if (!isDeepStrictEqual(actual, expected)) throw new Error('the values are not the same')
}
