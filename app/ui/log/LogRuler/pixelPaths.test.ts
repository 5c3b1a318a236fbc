/*
 * Checks the path strings by reading their rectangles back as edges. One test looks for edges
 * between device pixels at several pixel ratios, the other compares exact coordinates where lines
 * meet.
 */
import { PixelRatio } from 'react-native'
import { afterEach, expect, test, vi } from 'vitest'
import { drawLines, drawPixelGrid } from './pixelPaths'

// Keeps the mocked pixel ratio of one test from reaching the next.
afterEach(() => vi.restoreAllMocks())

const solid = { strokeColor: 'green', strokeWidth: 2, dashPattern: [] }
const dashed = { ...solid, strokeColor: 'blue', dashPattern: [2, 1.5] }

/** Returns the rectangles of a path as left, top, right and bottom. */
const read = (path: string) =>
  [...path.matchAll(/M(\S+) (\S+)h(\S+)v(\S+)h/g)].map(([, ...numbers]) => {
    const [x, y, width, height] = numbers.map(Number)
    // Paths hold sizes, but the tests compare edges.
    return [x, y, x + width, y + height]
  })

test.each([1, 1.5, 2, 3])('at %d pixels per point, every edge lies on a pixel boundary', ratio => {
  vi.spyOn(PixelRatio, 'get').mockReturnValue(ratio)
  // An hour is 14.5 points wide.
  const area = { width: 348, height: 60, scale: 1 }
  const lines = [
    { x1: 0, y1: 0.125, x2: 7 / 24, y2: 0.125, ...solid },
    { x1: 7 / 24, y1: 0.125, x2: 7 / 24, y2: 0.625, ...solid },
    { x1: 7 / 24, y1: 0.625, x2: 1, y2: 0.625, ...dashed },
  ]
  const grid = drawPixelGrid({ hours: 24, width: area.width, height: area.height })
  const paths = [...drawLines(lines, area).map(({ d }) => d), grid.lines, grid.ticks]
  const edges = paths.flatMap(path => read(path).flat())
  // Without this, a path that `read` can't match would give no edges, and the next check would
  // pass on an empty list.
  expect(edges.length).toBeGreaterThan(1000)
  expect(edges.filter(edge => Math.abs(edge * ratio - Math.round(edge * ratio)) > 0.01)).toEqual([])
})

test('a status change fills its corners, and the last status reaches the end of the day', () => {
  const lines = [
    { x1: 0, y1: 0.125, x2: 0.5, y2: 0.125, ...solid },
    { x1: 0.5, y1: 0.125, x2: 0.5, y2: 0.625, ...solid },
    { x1: 0.5, y1: 0.625, x2: 1, y2: 0.625, ...solid },
  ]
  // The change is centered at 0.5 * 240 = 120 and is 2 wide, so it covers 119 to 121. The rows are
  // centered at 10 and 50.
  const [{ d }] = drawLines(lines, { width: 240, height: 80, scale: 1 })
  const [before, change, after] = read(d)
  expect(before).toEqual([0, 9, 119, 11])
  expect(change).toEqual([119, 9, 121, 51])
  expect(after).toEqual([119, 49, 240, 51])
})
