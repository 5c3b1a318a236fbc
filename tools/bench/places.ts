import { GeoDatabase } from 'app/services/GeoDatabase'

/** Measures finding a place name in a city, on an empty road and near the border. */
export async function bench(report: (line: string) => void) {
  const geodb = new GeoDatabase('geo.db')
  const start = performance.now()
  geodb.initialize()
  await geodb.findGeoLocation(30.1, -97)
  report(`first place name: ${(performance.now() - start).toFixed(1)} ms`)
  for (const [latitude, longitude] of positions) {
    const [ms, name] = await measure(() => geodb.findGeoLocation(latitude, longitude))
    report(`place name: ${ms.toFixed(3)} ms (${name})`)
  }
}

const positions = [
  [40.75, -73.98],
  [39.5, -116.5],
  [32.5, -117],
]

/** Returns the best time of many, after everything has warmed up. */
async function measure<T>(work: () => Promise<T>): Promise<[ms: number, result: T]> {
  let best = Number.POSITIVE_INFINITY
  for (let i = 0; i < 500; i++) {
    const start = performance.now()
    await work()
    best = Math.min(best, performance.now() - start)
  }
  return [best, await work()]
}
