// @vitest-environment happy-dom
import type { LocationObject } from 'expo-location'
import { holdClock } from 'simulation/testing/clock'
import { expect, test, vi } from 'vitest'
import { watchAlways } from './watchAlways.ios'

type Locations = Pick<LocationObject, 'timestamp'>[]

/**
 * Hoisted, because the mock factories below use it before the imports are evaluated.
 */
const phone = vi.hoisted(() => ({
  isLocating: false,
  runTask: async (_: { data: { locations: Locations } }) => {},
}))

vi.mock('expo-task-manager', () => ({
  // Keeps the task that the module defines on import, so that `moveTo` can run it like the system.
  defineTask(_: string, run: typeof phone.runTask) {
    phone.runTask = run
  },
}))

vi.mock('expo-location', () => ({
  ActivityType: {},
  // Behind another app, this can only change how the phone is located.
  async startLocationUpdatesAsync() {
    // Behind another app, a call can't start locating, but it leaves locating on if it already
    // was.
    phone.isLocating ||= document.visibilityState === 'visible'
  },
  async stopLocationUpdatesAsync() {
    phone.isLocating = false
  },
}))

async function moveTo(timestamp: number) {
  if (phone.isLocating) await phone.runTask({ data: { locations: [{ timestamp }] } })
}

test('guidance to a new destination continues behind another app, and the task ends if there is none', async () => {
  holdClock('2024-03-10T12:00Z')
  const times: number[] = []
  const tell = ({ timestamp }: LocationObject) => times.push(timestamp)
  const first = await watchAlways({}, tell)
  await moveTo(1)
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  // The app is hidden and the pause has just begun, so locating continues. Position 2 finds no
  // watch and is reported to nobody.
  first.remove()
  await moveTo(2)
  const second = await watchAlways({}, tell)
  await moveTo(3)
  expect(times).toEqual([1, 3])

  second.remove()
  // Two minutes exceed the pause of 60 seconds, so position 4 makes the task stop locating.
  vi.setSystemTime('2024-03-10T12:02Z')
  await moveTo(4)
  expect(phone.isLocating).toBe(false)
})
