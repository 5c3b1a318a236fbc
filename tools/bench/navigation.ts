import { interpolate, type Point } from 'app/core/sphere'
import { NavigationEngine } from 'app/services/navigation/NavigationEngine'
import { measureHeap, time } from './measure'

const seattle = { latitude: 47.6062, longitude: -122.3321 }
const miami = { latitude: 25.7743, longitude: -80.1937 }
const hours = 10

/** The longest way there is with its alternatives, and a day of guidance along it. */
export async function bench(report: (line: string) => void) {
  let tell: (position: Point) => void = () => {}
  const engine = new NavigationEngine({
    towns: { findTowns: async () => [], findLargeTowns: async () => [] },
    watchTruck: ({ onPosition }) => {
      tell = onPosition
      return () => {}
    },
  })
  await engine.initMaps()
  tell(seattle)

  const done = new Promise<void>(resolve =>
    engine.addListener('routeStatus', ({ type }) => {
      if (type === 'completeRouteCalculation') resolve()
    }),
  )
  let longest = 0
  let last = performance.now()
  const timer = setInterval(() => {
    longest = Math.max(longest, performance.now() - last)
    last = performance.now()
  }, 0)
  const ms = await time(async () => {
    await engine.addNewRoute([miami], 'routePreviewModeTripMapNoWidgets', false)
    await done
  })
  clearInterval(timer)
  const { ways } = engine.scene.get()
  report(
    `${ways.length} ways from Seattle to Miami: ${ms.toFixed(0)} ms, longest stretch ${longest.toFixed(0)} ms`,
  )

  await engine.resumeNavigation()
  const before = measureHeap()
  const { segments } = ways[0]!
  const steps = hours * 3600
  const driving = await time(async () => {
    for (let step = 0; step < steps; step++) {
      const place = (step / steps) * segments.length
      const { from, to } = segments[Math.floor(place)]!
      tell(interpolate(from, to, place % 1))
    }
  })
  report(
    `${hours} hours of guidance: ${(driving / steps).toFixed(3)} ms a position, heap ${(measureHeap() - before).toFixed(1)} MB more`,
  )
  await engine.stopMaps()
}
