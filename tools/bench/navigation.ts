/*
 * Runs the navigation engine on positions fed through a captured callback, and reports durations,
 * event loop delays and heap growth. Order matters: the maps are opened and the truck is put in
 * Seattle before the route is requested, and the points of the planned route then serve as the
 * drive. Reading and planning are watched for blocking, while the drive is only timed as a whole.
 */
import { interpolate, type Point } from 'app/core/sphere'
import { bundledFiles } from 'app/platform/bundledFiles'
import { NavigationEngine } from 'app/services/navigation/NavigationEngine'
import { openRoads } from 'app/services/navigation/roads/openRoads'
import { readNetwork } from 'app/services/navigation/roads/readNetwork'
import { measureHeap, time } from './measure'

const seattle = { latitude: 47.6062, longitude: -122.3321 }
const miami = { latitude: 25.7743, longitude: -80.1937 }
const hours = 10

/** Measures opening the roads, planning the longest route there is, and a day of guidance. */
export async function bench(report: (line: string) => void) {
  // Another benchmark may have opened the roads already.
  const reading = await watchSlices(async () => readNetwork(await bundledFiles.read('roads.bin')))
  report(`reading the roads: ${reading}`)
  await openRoads()

  // Does nothing until the engine calls `watchTruck`, which puts the engine's own callback here.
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

  // Subscribed before the route is requested, so that a completion during the request isn't
  // missed.
  const done = new Promise<void>(resolve =>
    engine.addListener('routeStatus', ({ type }) => {
      if (type === 'completeRouteCalculation') resolve()
    }),
  )
  const planning = await watchSlices(async () => {
    await engine.addNewRoute([miami], 'routePreviewModeTripMapNoWidgets', false)
    await done
  })
  const { routes } = engine.scene.get()
  report(`${routes.length} ways from Seattle to Miami: ${planning}`)

  await engine.resumeNavigation()
  // Taken after planning, so that the memory of the route doesn't count as growth during the
  // drive.
  const before = measureHeap()
  const line = routes[0].segments.flatMap(({ points }) => points)
  const steps = hours * 3600
  const driving = await time(async () => {
    for (let step = 0; step < steps; step++) {
      // Steps are spread evenly over the points, not over the distance. With 1,001 points, step
      // 18,054 of 36,000 gives 501.5, halfway between points 501 and 502. The place stays below
      // the last index, so `index + 1` exists.
      const place = (step / steps) * (line.length - 1)
      const index = Math.floor(place)
      tell(interpolate(line[index], line[index + 1], place % 1))
    }
  })
  report(
    `${hours} hours of guidance: ${(driving / steps).toFixed(3)} ms a position, heap ${(measureHeap() - before).toFixed(1)} MB more`,
  )
  await engine.stopMaps()
}

/** Measures how long the work takes, and how long it blocks the screen. */
async function watchSlices(work: () => Promise<unknown>) {
  const slices: number[] = []
  let last = performance.now()
  // The timer can only tick when the event loop is free, so a long gap between two ticks is time
  // in which the work blocked it.
  const timer = setInterval(() => {
    slices.push(performance.now() - last)
    last = performance.now()
  }, 0)
  const ms = await time(work)
  clearInterval(timer)
  const late = slices.filter(slice => slice > 16).length
  // The 0 covers work that ends before the first tick, when there are no slices.
  const longest = Math.max(0, ...slices)
  return `${ms.toFixed(0)} ms, ${late} of ${slices.length} slices over 16 ms, the longest ${longest.toFixed(0)} ms`
}
