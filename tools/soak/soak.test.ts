import { createDataFolder } from 'simulation/testing/application'
import { expect, test } from 'vitest'
import { soak } from './soak'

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
