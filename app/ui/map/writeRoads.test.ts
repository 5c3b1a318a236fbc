/*
 * Checks the text that `writeRoads` produces from the network of `openRoads`, around real places.
 * Each test goes through `draw`, which turns a center and a zoom into an area, parses the text as
 * GeoJSON and collects the kinds and numbers in it. The expectations depend on the road data too,
 * so other data can fail them while the code stays the same.
 */
import { openRoads } from 'app/services/navigation/roads/openRoads'
import type { Feature, FeatureCollection, LineString } from 'geojson'
import { expect, test } from 'vitest'
import { writeRoads } from './writeRoads'

/** Writes the roads of an area that is about as large as a phone shows. */
async function draw(latitude: number, longitude: number, zoom: number) {
  // Each zoom step halves the area. At zoom 10, it reaches 250 / 1024, or about 0.24 degrees,
  // north and south of the center.
  const [height, width] = [250 / 2 ** zoom, 200 / 2 ** zoom]
  const area = {
    south: latitude - height,
    north: latitude + height,
    west: longitude - width,
    east: longitude + width,
    zoom,
  }
  // The pieces bring their own commas, so the default separator of `join` would make the JSON
  // invalid.
  const text = (await writeRoads(await openRoads(), area)).join('')
  const { features } = JSON.parse(text) as FeatureCollection<LineString>
  const list = (name: string) => new Set(features.map(({ properties }) => properties![name]))
  return { text, features, kinds: list('kind'), numbers: list('number') }
}

// Zooms 4 and 6 lie around the limit of 5.5 in `roadZooms`, and 6 and 8 around 7.5. Zoom 9 is a
// limit itself and already includes local roads.
test('a closer map draws smaller roads', async () => {
  const dallas = [32.8, -96.8] as const
  expect((await draw(...dallas, 4)).kinds).not.toContain('usHighway')
  const region = await draw(...dallas, 6)
  expect(region.kinds).toContain('usHighway')
  expect(region.kinds).not.toContain('stateRoad')
  expect((await draw(...dallas, 8)).kinds).toContain('stateRoad')
  expect((await draw(...dallas, 9)).kinds).toContain('local')
})

test.each([
  ['Norfolk', 36.95, -76.35, 'interstate', ['64', '664', '564']],
  ['Lake Washington', 47.62, -122.25, 'stateRoad', ['90', '520', '405']],
  ['Houston', 29.76, -95.37, 'freeway', ['8', '290', '45']],
  ['Phoenix', 33.6, -111.89, 'freeway', ['101', '51']],
])('the map of %s has its roads and numbers', async (_, latitude, longitude, kind, expected) => {
  const { kinds, numbers } = await draw(latitude, longitude, 10)
  expect(kinds).toContain(kind)
  expect([...numbers]).toEqual(expect.arrayContaining(expected))
})

test('on a distant map, a short freeway is drawn like the highway that it belongs to, or not at all', async () => {
  const [delta, bismarck] = [[38.76, -108.07] as const, [46.8, -100.82] as const]
  const { features } = await draw(...delta, 8)
  const { properties, ...line } = features.find(road => road.properties!.kind === 'freeway')!
  // Only the kind may differ. The coordinates have to match as well, although zoom 7 thins points
  // at twice the distance of zoom 8.
  const highway = { ...line, properties: { ...properties, kind: 'usHighway' } }
  expect((await draw(...delta, 7)).features).toContainEqual(highway)
  expect((await draw(...bismarck, 8)).kinds).toContain('freeway')
  expect((await draw(...bismarck, 7)).kinds).not.toContain('freeway')
})

test('a road is a single line without jumps as long as its name stays the same', async () => {
  const { features, text } = await draw(41.1, -98, 7)
  const getWidth = ({ geometry }: Feature<LineString>) => {
    const longitudes = geometry.coordinates.map(([longitude]) => longitude!)
    return Math.max(...longitudes) - Math.min(...longitudes)
  }
  const parts = features.filter(({ properties }) => properties!.number === '80')
  const longest = parts.reduce((a, b) => (getWidth(a) > getWidth(b) ? a : b))
  // The area is about 3.1 degrees wide at zoom 7, so this line has to cross most of it.
  expect(getWidth(longest)).toBeGreaterThan(2)
  const steps = longest.geometry.coordinates.map(([x, y], index, points) => {
    const [lastX, lastY] = points[index - 1] ?? [x, y]
    return Math.hypot(x! - lastX!, y! - lastY!)
  })
  // A stretch joined in the wrong order or direction would show up as a long step.
  expect(Math.max(...steps)).toBeLessThan(0.5)
  // The map's thread has to read all of this text.
  expect(text.length).toBeLessThan(500_000)
})
