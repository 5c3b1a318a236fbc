/*
 * Checks the map features built for routes, towns and search markers by their kinds, order, texts
 * and positions. The route and marker tests share a few places and a scene with two routes that
 * differ in one point. The last test instead reads the land file from disk, by a path relative to
 * the working directory, and looks up which area holds a given point.
 */
import { readFileSync } from 'node:fs'
import type { Point } from 'app/core/sphere'
import type { Route } from 'app/services/navigation/roads/route'
import type { Feature, MultiPolygon } from 'geojson'
import { expect, test } from 'vitest'
import { describeMarks, describeRoutes, describeTowns } from './features'

const [laredo, houston, sanAntonio, victoria, farm] = [
  [27.5, -99.5],
  [29.8, -95.4],
  [29.4, -98.5],
  [28.8, -97],
  [30, -95.1],
].map(([latitude, longitude]) => ({ latitude, longitude })) as [Point, Point, Point, Point, Point]

/**
 * Builds three segments: two on lanes 0 and 1, then one with a null lane from Houston to the farm.
 * These should end up as one road line and one access line.
 */
function createRoute(id: string, over: Point, hours: number): Route {
  const points = [laredo, over, houston, farm]
  const segments = points.slice(1).map((to, index) => ({
    lane: to === farm ? null : index,
    points: [points[index], to],
    miles: 100,
    hours: hours / 3,
  }))
  return { id, segments, turns: [], legs: [], stops: [laredo, farm], miles: 300, hours }
}

const scene = {
  routes: [createRoute('a', sanAntonio, 5.9), createRoute('b', victoria, 6.05)],
  chosenRouteId: 'b',
  isGuiding: false,
  markers: [],
  turn: null,
}

const describe = ({ features }: { features: Feature[] }) =>
  features.map(({ properties }) => `${properties!.route} ${properties!.kind}`)

test('each route to choose from has its own label, and is dashed where it leaves the roads', () => {
  const { features } = describeRoutes(scene)
  expect(describe({ features })).toEqual([
    'a road',
    'a access',
    'b road',
    'b access',
    'a label',
    'b label',
  ])
  // Laredo, Houston and the farm are on both routes, so their distance to the other route is 0.
  // Only the point in between leaves room for a label.
  const labels = features.filter(({ properties }) => properties!.kind === 'label')
  expect(labels.map(({ properties }) => [properties!.text, properties!.isChosen])).toEqual([
    ['5h 54min\n300 mi', false],
    ['6h 3min\n300 mi', true],
  ])
  // The labels avoid the section that both routes share.
  expect(labels.map(({ geometry }) => geometry)).toEqual(
    [sanAntonio, victoria].map(({ latitude, longitude }) => ({
      type: 'Point',
      coordinates: [longitude, latitude],
    })),
  )
  expect(describe(describeRoutes({ ...scene, isGuiding: true }))).not.toContain('a label')
})

// Juárez comes first in the input but last in the result. Windsor is close to Detroit, yet stays a
// city with over 250,000 people, while Warren with 135,358 becomes a town. Russell is tiny, but
// has no larger neighbor.
test('suburbs and Mexican cities have a lower rank on the map', () => {
  const towns = [
    { name: 'Juárez', state: 'CI', latitude: 31.72, longitude: -106.46, population: 1_321_004 },
    { name: 'El Paso', state: 'TX', latitude: 31.76, longitude: -106.49, population: 681_124 },
    { name: 'Detroit', state: 'MI', latitude: 42.33, longitude: -83.05, population: 677_116 },
    { name: 'Windsor', state: 'ON', latitude: 42.3, longitude: -83.02, population: 278_013 },
    { name: 'Warren', state: 'MI', latitude: 42.49, longitude: -83.01, population: 135_358 },
    { name: 'Russell', state: 'KS', latitude: 38.9, longitude: -98.86, population: 4_506 },
  ]
  const { features } = describeTowns(towns)
  expect(features.map(({ properties }) => `${properties!.name}: ${properties!.kind}`)).toEqual([
    'El Paso: city',
    'Detroit: city',
    'Windsor: city',
    'Warren: town',
    'Russell: city',
    'Juárez: city',
  ])
})

test('the first search result is drawn on top of the others', () => {
  const markers = ['1', '2', '3'].map(id => ({ id, ...laredo }))
  const { features } = describeMarks({ ...scene, routes: [], markers })
  expect(features.at(-1)!.properties).toEqual({ kind: 'pin', text: '1' })
})

test.each([
  ['land', -94.6, 39.1],
  ['land', -81.4, 28.5],
  ['land', -123.1, 49.2],
  ['lakes', -87, 43],
  [undefined, -90, 26],
  [undefined, -130, 40],
])('the map has %s at %d, %d', (kind, longitude, latitude) => {
  const { features } = JSON.parse(readFileSync('assets/land.geojson', 'utf8'))
  const areas: Feature<MultiPolygon>[] = features.filter(
    ({ geometry }: Feature) => geometry.type === 'MultiPolygon',
  )
  // A lake lies within the land, so both can contain the point, and the later one in the file
  // counts. Only outer rings are checked, not holes.
  const found = areas.findLast(({ geometry }) =>
    geometry.coordinates.some(([ring]) => holds(ring!, longitude, latitude)),
  )
  expect(found?.properties?.kind).toBe(kind)
})

/**
 * Returns true if the area contains the point. A line to the east then crosses its border an odd
 * number of times.
 */
function holds(ring: number[][], x: number, y: number) {
  const crossings = ring.slice(1).filter(([toX, toY], index) => {
    const [fromX, fromY] = ring[index] as [number, number]
    // The first comparison skips level edges, which would divide by zero, and counts a corner at
    // exactly this height once. For an edge from (10, 0) to (20, 10) and y = 5, the crossing is at
    // 15, so x = 12 counts and x = 16 doesn't.
    return fromY > y !== toY! > y && x < fromX + ((toX! - fromX) * (y - fromY)) / (toY! - fromY)
  })
  return crossings.length % 2 === 1
}
