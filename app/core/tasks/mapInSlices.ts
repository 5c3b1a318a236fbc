import { delay } from './calls'

/** Too short to notice, even if a slow phone exceeds it. */
const sliceMs = 8

/** Converts many records in slices, so that the screen can respond in between. */
export function* mapInSlices<T, R>(items: readonly T[], convert: (item: T) => R) {
  const results: R[] = []
  let start = performance.now()
  for (const item of items) {
    results.push(convert(item))
    if (performance.now() - start < sliceMs) continue
    yield* delay(0)
    start = performance.now()
  }
  return results
}
