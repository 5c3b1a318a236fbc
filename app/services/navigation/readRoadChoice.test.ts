import { KmToMiles } from 'app/core/units'
import { expect, test } from 'vitest'
import { readRoadChoice } from './readRoadChoice'

// With a speed below 0, the search for a route would never end.
test.each([
  [65, false, 65],
  [100, true, 100 * KmToMiles],
  [0, false, Number.POSITIVE_INFINITY],
  [-5, false, Number.POSITIVE_INFINITY],
  ['fast', true, Number.POSITIVE_INFINITY],
])('with a governor at %s (metric: %s), the truck drives up to %d mph', (limit, metric, mph) => {
  expect(readRoadChoice({ governorSpeedLimit: limit, metric }).maxMph).toBe(mph)
})
