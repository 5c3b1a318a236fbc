import { Slices } from 'app/core/async/Slices'
import { call } from './calls'

/** Converts many records in slices, so that the screen can respond in between. */
export function* mapInSlices<T, R>(items: readonly T[], convert: (item: T) => R) {
  const results: R[] = []
  const slices = new Slices()
  for (const item of items) {
    results.push(convert(item))
    if (slices.isOver) yield* call(() => slices.rest())
  }
  return results
}
