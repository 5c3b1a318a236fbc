import { formatDistance, formatTravelTime } from 'app/core/formatTravel'
import { getMiles, type Point } from 'app/core/sphere'
import { findCountry } from 'app/models/profile/ProfileOptions'
import type { Town } from 'app/services/GeoDatabase'
import { metersPerMile, toSeconds } from 'app/services/navigation/describeRoute'
import type { Route, Segment } from 'app/services/navigation/roads/route'
import type { Scene } from 'app/services/navigation/SceneStore'
import type { Feature, FeatureCollection } from 'geojson'

/** Properties of a map feature. The map's layers select features by their `kind`. */
type Properties = Readonly<Record<string, string | number | boolean>>

export const collect = (features: Feature[]): FeatureCollection => ({
  type: 'FeatureCollection',
  features,
})

export const noFeatures = collect([])

/** Returns the towns in order of size. Those in Mexico come last, because no route leads there. */
export function describeTowns(towns: readonly Town[]) {
  const isMexican = ({ state }: Town) => findCountry(state) === 'MX'
  const ranked = [...towns.filter(town => !isMexican(town)), ...towns.filter(isMexican)]
  return collect(
    ranked.map((town, rank) => {
      const isSuburb = ranked.slice(0, rank).some(larger => getMiles(larger, town) < suburbMiles)
      return createPoint(town, {
        kind: isSuburb && town.population < cityPeople ? 'town' : 'city',
        name: town.name,
        population: town.population,
        rank,
      })
    }),
  )
}

/** A town this close to a larger one is a suburb. */
const suburbMiles = 18
/** A town with this many people counts as a city, even next to a larger one. */
const cityPeople = 250_000

/**
 * Returns the lines of the routes. While the driver can choose between them, each route has a
 * label.
 */
export function describeRoutes({
  routes,
  chosenRouteId,
  isGuiding,
}: Pick<Scene, 'routes' | 'chosenRouteId' | 'isGuiding'>) {
  const lines = routes.flatMap(route =>
    groupSegments(route).map(segments =>
      createLine(
        segments.flatMap(({ points }) => points),
        {
          kind: segments[0].lane === null ? 'access' : 'road',
          route: route.id,
          isChosen: route.id === chosenRouteId,
        },
      ),
    ),
  )
  if (isGuiding) return collect(lines)
  const places = placeLabels(routes)
  const labels = routes.map((route, index) =>
    createPoint(places[index], {
      kind: 'label',
      route: route.id,
      isChosen: route.id === chosenRouteId,
      text: describeLength(route),
    }),
  )
  return collect([...lines, ...labels])
}

/**
 * Returns the next turn, the stops and the search results. The truck is a separate source, because
 * it moves all the time.
 */
export function describeMarks({
  routes,
  chosenRouteId,
  markers,
  turn,
}: Pick<Scene, 'routes' | 'chosenRouteId' | 'markers' | 'turn'>) {
  const stops = routes.find(({ id }) => id === chosenRouteId)?.stops.slice(1) ?? []
  return collect([
    ...(turn ? [createPoint(turn, { kind: 'turn' })] : []),
    ...stops.map((stop, index) =>
      index === stops.length - 1
        ? createPoint(stop, { kind: 'goal' })
        : createPoint(stop, { kind: 'pin', text: `${index + 1}` }),
    ),
    // Later markers are drawn on top, and the first results matter most.
    ...markers.toReversed().map(marker => createPoint(marker, { kind: 'pin', text: marker.id })),
  ])
}

export const describeTruck = ({ truck, isTruckHidden }: Pick<Scene, 'truck' | 'isTruckHidden'>) =>
  truck && !isTruckHidden ? collect([createPoint(truck, { heading: truck.heading })]) : noFeatures

const describeLength = ({ miles, hours }: Route) =>
  `${formatTravelTime(toSeconds(hours))}\n${formatDistance(miles * metersPerMile)}`

/** Separates the parts that follow roads from the parts that lead to them. */
function groupSegments({ segments }: Route) {
  const groups: Segment[][] = []
  for (const segment of segments) {
    const group = groups.at(-1)
    if (group && (group[0].lane === null) === (segment.lane === null)) group.push(segment)
    else groups.push([segment])
  }
  return groups
}

/** Labels are larger than lines, so they need this many times more distance from each other. */
const labelRoom = 3
/** A route has thousands of points. This many are enough to find a place for its label. */
const samples = 100

/**
 * Returns a place for each route's label, far from the other routes, their labels, and the stops.
 */
function placeLabels(routes: readonly Route[]) {
  const points = routes.map(({ segments }) => {
    const line = segments.flatMap(({ points }) => points)
    const step = Math.ceil(line.length / samples)
    return line.filter((_, index) => index % step === 0)
  })
  const labels: Point[] = []
  for (const [index, own] of points.entries()) {
    const { stops } = routes[index]
    const others = points.filter(line => line !== own).flat()
    const getRoom = (place: Point) =>
      Math.min(findNearest(place, others), findNearest(place, [...labels, ...stops]) / labelRoom)
    const rooms = own.map(getRoom)
    labels.push(own[rooms.indexOf(Math.max(...rooms))] ?? stops[0])
  }
  return labels
}

/** Returns the distance to the nearest point, roughly in degrees. That is enough for comparing. */
function findNearest({ latitude, longitude }: Point, points: readonly Point[]) {
  let nearest = Number.POSITIVE_INFINITY
  for (const point of points) {
    const [x, y] = [(point.longitude - longitude) * 0.77, point.latitude - latitude]
    nearest = Math.min(nearest, x * x + y * y)
  }
  return Math.sqrt(nearest)
}

const toPosition = ({ longitude, latitude }: Point) => [longitude, latitude]

const createPoint = (point: Point, properties: Properties): Feature => ({
  type: 'Feature',
  properties,
  geometry: { type: 'Point', coordinates: toPosition(point) },
})

const createLine = (points: readonly Point[], properties: Properties): Feature => ({
  type: 'Feature',
  properties,
  geometry: { type: 'LineString', coordinates: points.map(toPosition) },
})
