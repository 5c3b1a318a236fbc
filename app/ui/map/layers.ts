import type { MapFilter, MapLayer } from 'app/platform/mapCanvas/types'
import { Images } from 'app/ui/components/Images'
import { scaleFactor } from 'app/ui/theme'
import { getColors, type MapColors } from './colors'
import { roadZooms } from './writeRoads'

/** Name of the font for all texts on the map. */
export const labelFont = 'MapLabel'

const { MapTruck, MapPin, MapGoal, MapTownDay, MapTownNight } = Images
const { MapPlateBlue, MapPlateDay, MapPlateNight } = Images
const { MapInterstate, MapUsHighwayDay, MapUsHighwayNight } = Images
export const mapImages = {
  MapTruck,
  MapPin,
  MapGoal,
  MapTownDay,
  MapTownNight,
  MapPlateBlue,
  MapPlateDay,
  MapPlateNight,
  MapInterstate,
  MapUsHighwayDay,
  MapUsHighwayNight,
}

type SymbolLayout = Extract<MapLayer, { type: 'symbol' }>['layout']

/** Returns all layers of the map, from bottom to top. */
export function createLayers(isNight: boolean): readonly MapLayer[] {
  const colors = getColors(isNight)
  return [
    ...createGround(colors),
    ...createRoads(colors),
    ...createRouteLayers(colors, false),
    ...createRouteLayers(colors, true),
    createPlates(colors, false),
    createUsHighwayShields(colors, false),
    // Later layers get their space first, so the less important texts come first.
    createNames('towns', 'town', colors, besideDots(colors)),
    createPlates(colors, true),
    createUsHighwayShields(colors, true),
    interstateShields,
    { ...createNames('farCities', 'city', colors, besideDots(colors)), maxzoom: nearZoom },
    ...marks,
    { ...createNames('nearCities', 'city', colors, large), minzoom: nearZoom },
    ...pins,
    createRouteLabels('otherRouteLabels', false, colors.plate, colors.text),
    createRouteLabels('routeLabels', true, 'MapPlateBlue', white),
  ]
}

const white = '#FFFFFF'
const ink = '#1D2029'

const isKind = (kind: string) => ['==', ['get', 'kind'], kind] satisfies MapFilter

const size = (pixels: number) => pixels * scaleFactor
/**
 * Returns a size that grows steadily with the zoom. The arguments alternate between zoom and size.
 */
const grow = (...stops: number[]) =>
  [
    'interpolate',
    ['linear'],
    ['zoom'],
    ...stops.map((stop, index) => (index % 2 ? size(stop) : stop)),
  ] as unknown as number

const text = { 'text-font': [labelFont], 'text-line-height': 1.15 }
const picture = { 'icon-size': scaleFactor }
const always = { 'text-allow-overlap': true, 'icon-allow-overlap': true }
const plate = (image: string) => ({
  'icon-image': image,
  'icon-text-fit': 'both' as const,
  'icon-text-fit-padding': [3, 5, 3, 5].map(size) as [number, number, number, number],
})

const createGround = (colors: MapColors): MapLayer[] => [
  { id: 'water', type: 'background', paint: { 'background-color': colors.water } },
  {
    id: 'land',
    type: 'fill',
    source: 'land',
    filter: isKind('land'),
    paint: { 'fill-color': colors.land },
  },
  {
    id: 'states',
    type: 'line',
    source: 'land',
    filter: isKind('states'),
    paint: { 'line-color': colors.state, 'line-width': 1 },
  },
  {
    id: 'countries',
    type: 'line',
    source: 'land',
    filter: isKind('countries'),
    paint: { 'line-color': colors.country, 'line-width': 1.5 },
  },
  // Lakes cover the borders in the water, which are of no use to drivers.
  {
    id: 'lakes',
    type: 'fill',
    source: 'land',
    filter: isKind('lakes'),
    paint: { 'fill-color': colors.water },
  },
]

/**
 * The zooms for which `roadWidths` contains widths in pixels. More roads appear at most of them.
 */
const widthZooms = [3, roadZooms.usHighway, roadZooms.stateRoad, roadZooms.local, 13]
const roadWidths = {
  interstate: [0.8, 1.7, 3, 4, 9],
  freeway: [0, 1, 2.3, 3.2, 8],
  usHighway: [0, 0.7, 1.6, 2.4, 6],
  stateRoad: [0, 0, 0.6, 1.3, 5],
  business: [0, 0, 0, 0.8, 4],
  local: [0, 0, 0, 0.8, 4],
  // Thin, because the map data doesn't include the bends of these streets.
  street: [0, 0, 0.4, 0.7, 2],
}
const roadKinds = Object.keys(roadWidths) as (keyof typeof roadWidths)[]

/**
 * Creates a single layer for all roads, because each layer takes the phone time whenever it draws
 * the map.
 */
const createRoads = ({ freeway, highway, road }: MapColors): MapLayer[] => [
  {
    id: 'ferries',
    type: 'line',
    source: 'roads',
    minzoom: roadZooms.stateRoad,
    filter: isKind('ferry'),
    paint: { 'line-color': highway, 'line-width': size(1.5), 'line-dasharray': [3, 2] },
  },
  {
    id: 'roads',
    type: 'line',
    source: 'roads',
    filter: ['!=', ['get', 'kind'], 'ferry'],
    layout: {
      'line-join': 'round',
      // The most important roads are on top.
      'line-sort-key': chooseByKind(kind => -roadKinds.indexOf(kind)),
    },
    paint: {
      'line-color': [
        'match',
        ['get', 'kind'],
        ['interstate', 'freeway'],
        freeway,
        'usHighway',
        highway,
        road,
      ],
      'line-width': [
        'interpolate',
        ['linear'],
        ['zoom'],
        ...widthZooms.flatMap((zoom, index) => [
          zoom,
          chooseByKind(kind => size(roadWidths[kind][index])),
        ]),
      ] as unknown as number,
    },
  },
]

const chooseByKind = (getValue: (kind: keyof typeof roadWidths) => number) =>
  [
    'match',
    ['get', 'kind'],
    ...roadKinds.flatMap(kind => [kind, getValue(kind)]),
    0,
  ] as unknown as number

function createRouteLayers(colors: MapColors, isChosen: boolean): MapLayer[] {
  const name = isChosen ? 'route' : 'otherRoute'
  const width = isChosen ? 7 : 5
  // A route is wider than the roads below it.
  const widen = (edge: number) => grow(10, width + edge, 13, 1.7 * width + edge)
  const isPart = (part: string): MapFilter => [
    'all',
    isKind(part),
    ['==', ['get', 'isChosen'], isChosen],
  ]
  const road = {
    type: 'line',
    source: 'routes',
    filter: isPart('road'),
    layout: { 'line-cap': 'round', 'line-join': 'round' },
  } as const
  return [
    {
      ...road,
      id: `${name}Edge`,
      paint: { 'line-color': colors[`${name}Edge`], 'line-width': widen(3) },
    },
    { ...road, id: name, paint: { 'line-color': colors[name], 'line-width': widen(0) } },
    {
      id: `${name}Access`,
      type: 'line',
      source: 'routes',
      filter: isPart('access'),
      paint: {
        'line-color': isChosen ? colors.route : colors.otherRouteEdge,
        'line-width': size(4),
        'line-dasharray': [1.5, 1],
      },
    },
  ]
}

/**
 * From this zoom on, a city is larger than a dot. If the truck is in it, its name is shown above
 * the truck.
 */
const nearZoom = 7

const createNames = (id: string, kind: string, colors: MapColors, layout: SymbolLayout) =>
  ({
    id,
    type: 'symbol',
    source: 'towns',
    filter: isKind(kind),
    layout: {
      ...text,
      'text-field': ['get', 'name'],
      'symbol-sort-key': ['get', 'rank'],
      'text-padding': size(4),
      ...layout,
    },
    paint: { 'text-color': colors.text, 'text-halo-color': colors.land, 'text-halo-width': 2 },
  }) satisfies MapLayer

const besideDots = (colors: MapColors): SymbolLayout => ({
  ...picture,
  'icon-image': colors.town,
  'text-size': grow(4, 14, 9, 15),
  'text-variable-anchor': ['left', 'right', 'top', 'bottom'],
  'text-radial-offset': 0.8,
})

const large: SymbolLayout = {
  'text-size': ['interpolate', ['linear'], ['get', 'population'], 0, size(15), 1e6, size(21)],
  'text-variable-anchor': ['bottom', 'top', 'left', 'right'],
  // Keeps the name clear of a truck in the center.
  'text-radial-offset': 1.2,
}

const roadNumber = {
  ...text,
  'symbol-placement': 'line',
  'symbol-spacing': size(300),
  'text-field': ['get', 'number'],
  'text-padding': size(16),
  // Keeps the numbers upright, however the road bends.
  'text-max-angle': 180,
  'text-rotation-alignment': 'viewport',
  'icon-rotation-alignment': 'viewport',
} satisfies SymbolLayout

/** On a distant map, a freeway is short, and the truck may hide one of its numbers. */
const freewayNumber = {
  ...roadNumber,
  'symbol-spacing': ['step', ['zoom'], size(100), 9, size(150)],
  'text-padding': size(2),
} satisfies SymbolLayout

const hasShield = (shield: string) => ['==', ['get', 'shield'], shield] satisfies MapFilter
const isFreeway = isKind('freeway')

/**
 * Creates the numbers of all roads except interstates and US highways, on plates that fit their
 * width.
 */
const createPlates = (colors: MapColors, onFreeways: boolean): MapLayer => ({
  id: onFreeways ? 'freewayPlates' : 'plates',
  type: 'symbol',
  source: 'roads',
  filter: [
    'all',
    hasShield('plate'),
    onFreeways ? isFreeway : ['!', isFreeway],
    // In rural areas, there would be dozens of local road numbers during guidance.
    ['any', ['!=', ['get', 'kind'], 'local'], ['>=', ['zoom'], 10]],
  ],
  layout: {
    ...(onFreeways ? freewayNumber : roadNumber),
    ...plate(colors.plate),
    'text-size': size(11),
  },
  paint: { 'text-color': colors.text },
})

const createUsHighwayShields = (colors: MapColors, onFreeways: boolean): MapLayer => ({
  id: onFreeways ? 'usFreewayShields' : 'usHighwayShields',
  type: 'symbol',
  source: 'roads',
  filter: ['all', hasShield('usHighway'), onFreeways ? isFreeway : ['!', isFreeway]],
  layout: {
    ...(onFreeways ? freewayNumber : roadNumber),
    ...picture,
    'icon-image': colors.usHighway,
    'text-size': size(12),
  },
  paint: { 'text-color': colors.text },
})

/** In a separate layer, because touching lines with the same number would share one shield. */
const interstateShields: MapLayer = {
  id: 'interstateShields',
  type: 'symbol',
  source: 'roads',
  filter: hasShield('interstate'),
  layout: {
    ...freewayNumber,
    'icon-image': 'MapInterstate',
    'icon-size': 1.1 * scaleFactor,
    'text-size': size(13),
    // Moves the number below the red part.
    'text-offset': [0, 0.15],
  },
  paint: { 'text-color': white },
}

const createRouteLabels = (
  id: string,
  isChosen: boolean,
  image: string,
  color: string,
): MapLayer => ({
  id,
  type: 'symbol',
  source: 'routes',
  filter: ['all', isKind('label'), ['==', ['get', 'isChosen'], isChosen]],
  layout: {
    ...text,
    ...plate(image),
    // Where routes run close together, the other routes are only named below the map.
    ...(isChosen && always),
    'text-field': ['get', 'text'],
    'text-size': size(14),
  },
  paint: { 'text-color': color },
})

const marks: readonly MapLayer[] = [
  {
    id: 'turn',
    type: 'circle',
    source: 'marks',
    filter: isKind('turn'),
    paint: {
      'circle-radius': size(7),
      'circle-color': white,
      'circle-stroke-color': ink,
      'circle-stroke-width': size(4),
    },
  },
  {
    id: 'truck',
    type: 'symbol',
    source: 'truck',
    layout: {
      ...picture,
      'icon-allow-overlap': true,
      'icon-ignore-placement': true,
      'icon-image': 'MapTruck',
      'icon-rotate': ['get', 'heading'],
      'icon-rotation-alignment': 'map',
      'icon-pitch-alignment': 'map',
    },
  },
]

/** A pin is drawn above its place, so the name of a city there goes below. */
const pins: readonly MapLayer[] = [
  {
    id: 'goal',
    type: 'symbol',
    source: 'marks',
    filter: isKind('goal'),
    layout: {
      ...picture,
      'icon-image': 'MapGoal',
      'icon-anchor': 'bottom',
      'icon-allow-overlap': true,
      // On a distant map, the town's dot and name stay visible next to the pin.
      'icon-ignore-placement': ['step', ['zoom'], true, nearZoom, false],
    },
  },
  {
    id: 'pins',
    type: 'symbol',
    source: 'marks',
    filter: isKind('pin'),
    layout: {
      ...text,
      ...picture,
      ...always,
      'symbol-z-order': 'source',
      'icon-image': 'MapPin',
      'icon-anchor': 'bottom',
      'text-field': ['get', 'text'],
      'text-size': size(15),
      'text-offset': [0, -1.85],
    },
    paint: { 'text-color': ink },
  },
]
