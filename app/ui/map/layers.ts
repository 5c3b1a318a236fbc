import type { MapFilter, MapLayer } from 'app/platform/mapCanvas/types'
import { Images } from 'app/ui/components/Images'
import { scaleFactor } from 'app/ui/theme'
import { getColors, type MapColors } from './colors'

/** The name of the face that all texts are drawn in. */
export const labelFont = 'MapLabel'

const { MapTruck, MapPin, MapGoal, MapTownDay, MapTownNight } = Images
const { MapPlateBlue, MapPlateDay, MapPlateNight } = Images
export const mapImages = {
  MapTruck,
  MapPin,
  MapGoal,
  MapTownDay,
  MapTownNight,
  MapPlateBlue,
  MapPlateDay,
  MapPlateNight,
}

/** Everything on the map, from the lowest to the uppermost. */
export function createLayers(isNight: boolean): readonly MapLayer[] {
  const colors = getColors(isNight)
  return [
    ...createGround(colors),
    ...createWay(colors, false),
    ...createWay(colors, true),
    createRoadNumbers('highwayNumbers', 6.5, isOtherRoad, colors.plate, colors.text),
    createRoadNumbers('interstateNumbers', 4, isKind('interstate'), 'MapPlateBlue', white),
    // What comes later finds its place first.
    createTowns(colors),
    ...marks,
    createWayLabels('otherWayLabels', false, colors.plate, colors.text),
    createWayLabels('wayLabels', true, 'MapPlateBlue', white),
  ]
}

const white = '#FFFFFF'
const ink = '#1D2029'

const isKind = (kind: string) => ['==', ['get', 'kind'], kind] satisfies MapFilter
const isOtherRoad: MapFilter = ['!=', ['get', 'kind'], 'interstate']

const size = (pixels: number) => pixels * scaleFactor
/** By zoom and size in turn, and steadily growing in between. */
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
  // Borders in the water help nobody.
  {
    id: 'lakes',
    type: 'fill',
    source: 'land',
    filter: isKind('lakes'),
    paint: { 'fill-color': colors.water },
  },
  {
    id: 'highways',
    type: 'line',
    source: 'roads',
    minzoom: 4.5,
    filter: isOtherRoad,
    paint: { 'line-color': colors.highway, 'line-width': grow(5, 0.8, 8, 2, 11, 4) },
  },
  {
    id: 'interstates',
    type: 'line',
    source: 'roads',
    filter: isKind('interstate'),
    layout: { 'line-join': 'round' },
    paint: { 'line-color': colors.interstate, 'line-width': grow(3, 0.8, 5, 1.5, 8, 3.5, 11, 6) },
  },
]

function createWay(colors: MapColors, isChosen: boolean): MapLayer[] {
  const name = isChosen ? 'way' : 'otherWay'
  const width = size(isChosen ? 7 : 5)
  const isPart = (part: string): MapFilter => [
    'all',
    isKind(part),
    ['==', ['get', 'isChosen'], isChosen],
  ]
  const road = {
    type: 'line',
    source: 'ways',
    filter: isPart('road'),
    layout: { 'line-cap': 'round', 'line-join': 'round' },
  } as const
  return [
    {
      ...road,
      id: `${name}Edge`,
      paint: { 'line-color': colors[`${name}Edge`], 'line-width': width + size(3) },
    },
    { ...road, id: name, paint: { 'line-color': colors[name], 'line-width': width } },
    {
      id: `${name}Access`,
      type: 'line',
      source: 'ways',
      filter: isPart('access'),
      paint: {
        'line-color': isChosen ? colors.way : colors.otherWayEdge,
        'line-width': size(4),
        'line-dasharray': [1.5, 1],
      },
    },
  ]
}

const createTowns = (colors: MapColors): MapLayer => ({
  id: 'towns',
  type: 'symbol',
  source: 'towns',
  filter: [
    '<',
    ['get', 'rank'],
    ['step', ['zoom'], 15, 4, 80, 5, 250, 6, 500, 7, 1000, 8, 2000, 9, 3000],
  ],
  layout: {
    ...text,
    ...picture,
    'text-field': ['get', 'name'],
    'text-size': grow(4, 13, 9, 16),
    'symbol-sort-key': ['get', 'rank'],
    'text-padding': size(10),
    'text-variable-anchor': ['left', 'right', 'top', 'bottom'],
    'text-radial-offset': 0.35,
    'icon-image': colors.town,
  },
  paint: { 'text-color': colors.text, 'text-halo-color': colors.land, 'text-halo-width': 2 },
})

const createRoadNumbers = (
  id: string,
  minzoom: number,
  filter: MapFilter,
  image: string,
  color: string,
): MapLayer => ({
  id,
  type: 'symbol',
  source: 'roads',
  minzoom,
  filter,
  layout: {
    ...text,
    ...plate(image),
    'symbol-placement': 'line',
    'symbol-spacing': size(360),
    'text-field': ['get', 'number'],
    'text-size': size(12),
    'text-padding': size(30),
    'text-rotation-alignment': 'viewport',
    'icon-rotation-alignment': 'viewport',
  },
  paint: { 'text-color': color },
})

const createWayLabels = (
  id: string,
  isChosen: boolean,
  image: string,
  color: string,
): MapLayer => ({
  id,
  type: 'symbol',
  source: 'ways',
  filter: ['all', isKind('label'), ['==', ['get', 'isChosen'], isChosen]],
  layout: {
    ...text,
    ...plate(image),
    // Where the ways run close together, the others are named below the map only.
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
      'icon-image': 'MapTruck',
      'icon-rotate': ['get', 'heading'],
      'icon-rotation-alignment': 'map',
      'icon-pitch-alignment': 'map',
    },
  },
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
      // The town's name stays beside it.
      'icon-ignore-placement': true,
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
