import { createDataFolder } from 'simulation/testing/application'
import { expect, test } from 'vitest'
import { soak } from './soak'
import { soakTrip } from './soakTrip'

// node tools/run.mjs tools/soak/main.ts does the same for minutes.
test('two phones, a bad connection and power losses leave logs and messages whole', async () => {
  const { events, messages } = await soak({
    steps: 33,
    seed: 3,
    phoneCount: 2,
    folder: createDataFolder(),
  })
  expect(events).toBeGreaterThan(84)
  expect(messages).toBeGreaterThan(0)
})

test('two drivers write on one trip while the office changes it', async () => {
  const { events } = await soakTrip({ steps: 33, seed: 3, folder: createDataFolder() })
  expect(events).toBeGreaterThan(9)
})
