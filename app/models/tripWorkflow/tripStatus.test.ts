/*
 * Checks when the title of the last stop changes to the end of the trip, and that an active task
 * prevents this.
 */
import { createTripAfter } from 'simulation/testing/driverActions'
import { expect, test } from 'vitest'
import { getTripTaskStatusDescription } from './tripStatus'

test('the last stop is shown as the end of the trip once nothing is left to do there', () => {
  const atStop = createTripAfter('ARRIVED at wp-2')
  const { progress } = atStop
  // Only nextTaskId changes. The active step stays the stop, so the title doesn't become 'Trip
  // Complete'.
  const steps = progress!.steps.map(step => ({ ...step, nextTaskId: null }))
  const idle = atStop.clone({ progress: { ...progress!, steps } })
  const describe = (trip: typeof idle, taskId: string | null) =>
    getTripTaskStatusDescription(trip, true, taskId).title
  expect(describe(idle, null)).toBe('End of Trip')
  expect(describe(idle, 'accident')).toBe('At Dropoff')
  expect(describe(atStop, null)).toBe('At Dropoff')
})
