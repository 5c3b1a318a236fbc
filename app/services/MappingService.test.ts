/*
 * Runs `MappingService` against a real `NavigationEngine` that gets a fake town search and a fake
 * truck position. `createService` wires them together and collects in `heard` what listeners
 * receive, with route status types and latitudes mixed in order of arrival. The tests make single
 * SDK calls fail or record them, then check through `heard`, `isReady` or the recorded calls which
 * state a start or stop leaves behind.
 */
import { deviceInfo } from 'app/platform/deviceInfo'
import { expect, test, vi } from 'vitest'
import { MappingService } from './MappingService'
import { NavigationEngine } from './navigation/NavigationEngine'

function createService() {
  const towns = {
    findTowns: async () => [],
    findLargeTowns: async () => [],
  }
  // Unassigned until the engine calls `watchTruck`, so `goTo` must not be used before that.
  let tell: (position: { latitude: number; longitude: number }) => void
  const watchTruck = ({ onPosition }: { onPosition: typeof tell }) => {
    tell = onPosition
    return () => {}
  }
  const sdk = new NavigationEngine({ towns, watchTruck })
  const mapping = new MappingService(sdk)
  const heard: unknown[] = []
  mapping.addListener('routeStatus', ({ type }) => heard.push(type))
  mapping.addListener('mapPositionUpdated', ({ latitude }) => heard.push(latitude))
  return { sdk, mapping, heard, goTo: (latitude: number) => tell({ latitude, longitude: -90 }) }
}

test('a start that fails late leaves no listeners behind that would report every event twice', async () => {
  const { sdk, mapping, heard, goTo } = createService()
  // This is the last step of a start, so the SDK already counts as started and the second `start`
  // resumes it.
  vi.spyOn(sdk, 'setPOIDisplaySetting').mockRejectedValueOnce(new Error('no display'))
  await expect(mapping.start()).rejects.toThrow('no display')
  expect(mapping.isReady).toBe(false)
  heard.length = 0
  await mapping.start()
  goTo(41)
  expect(heard).toEqual(['singleSearchReady', 'readyToAddStops', 41])
})

test('a stop that fails halfway still stops the navigation', async () => {
  const { sdk, mapping, heard, goTo } = createService()
  await mapping.start()
  vi.spyOn(sdk, 'clearRoute').mockRejectedValueOnce(new Error('no route'))
  await expect(mapping.stop()).rejects.toThrow('no route')
  // Drops the null latitude that `stop` reports even when it fails.
  heard.length = 0
  goTo(41)
  expect(heard).toEqual([])
  await mapping.start()
  expect(mapping.isReady).toBe(true)
})

test('Android only suspends the navigation, unless a full stop is requested', async () => {
  vi.spyOn(deviceInfo, 'os', 'get').mockReturnValue('android' as never)
  const { sdk, mapping } = createService()
  const calls: string[] = []
  for (const name of ['initMaps', 'suspendModule', 'resumeModule', 'stopMaps'] as const) {
    const original = sdk[name].bind(sdk)
    vi.spyOn(sdk, name).mockImplementation(() => {
      calls.push(name)
      return original()
    })
  }
  // The full stop in the second round makes the third one begin with `initMaps` instead of
  // `resumeModule`.
  for (const isFull of [false, true, false]) {
    await mapping.start()
    await mapping.stop(isFull)
  }
  expect(calls).toEqual([
    'initMaps',
    'suspendModule',
    'resumeModule',
    'stopMaps',
    'initMaps',
    'suspendModule',
  ])
})
