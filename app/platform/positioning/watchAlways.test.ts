// @vitest-environment happy-dom
import type { LocationObject } from 'expo-location'
import { expect, test, vi } from 'vitest'
import { watchAlways } from './watchAlways'

interface Watch {
  isPaused: boolean
  tell(position: Pick<LocationObject, 'timestamp'>): void
}

const watches = vi.hoisted(() => new Set<Watch>())

vi.mock('expo-location', () => ({
  async watchPositionAsync(_: unknown, tell: Watch['tell']) {
    const watch = { isPaused: false, tell }
    watches.add(watch)
    return { remove: () => watches.delete(watch) }
  },
}))

/** Android pauses the watches that there are until the application is in front again. */
async function show(visibility: DocumentVisibilityState) {
  for (const watch of watches) watch.isPaused = visibility === 'hidden'
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(visibility)
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(Array.from(watches, watch => watch.isPaused)).toEqual([false]))
}

function moveTo(timestamp: number) {
  for (const { isPaused, tell } of watches) if (!isPaused) tell({ timestamp })
}

test('each position comes once, whatever application is in front', async () => {
  const times: number[] = []
  const watch = await watchAlways({}, ({ timestamp }) => times.push(timestamp))
  moveTo(1)
  await show('hidden')
  moveTo(2)
  await show('visible')
  moveTo(3)
  await show('hidden')
  moveTo(4)
  expect(times).toEqual([1, 2, 3, 4])

  watch.remove()
  await vi.waitFor(() => expect(watches.size).toBe(0))
})
