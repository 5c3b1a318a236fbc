/*
 * Runs both soaks briefly with a fixed seed; `soak` itself throws when phone and back-end differ,
 * so what remains to check is the number of events.
 */
import { createDataFolder } from 'simulation/testing/application'
import { expect, test } from 'vitest'
import { soak } from './soak'
import { soakTrip } from './soakTrip'

// node tools/run.mjs tools/soak/main.ts does the same for minutes.
test('two phones, a bad connection and power losses leave the logs whole', async () => {
  const { events } = await soak({
    steps: 33,
    seed: 3,
    phoneCount: 2,
    folder: createDataFolder(),
  })
  // Fails a run that passed its comparisons with too little recorded.
  expect(events).toBeGreaterThan(84)
})

test('two drivers write on one trip while the office changes it', async () => {
  const { events } = await soakTrip({ steps: 33, seed: 3, folder: createDataFolder() })
  expect(events).toBeGreaterThan(9)
})
