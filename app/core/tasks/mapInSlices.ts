import { delay } from './calls'

/** Less than the eye notices, even on a slow phone that is late. */
const sliceMs = 8

/** Maps records that take long to convert, and lets the screen answer in between. */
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
