/** High contrast for sunlight. */
const day = {
  water: '#A9CCE3',
  land: '#F4F1EA',
  state: '#C9C3B6',
  country: '#8C8676',
  freeway: '#E39A2D',
  highway: '#A9B0BF',
  road: '#C3C7D0',
  text: '#1D2029',
  route: '#1458D6',
  routeEdge: '#FFFFFF',
  otherRoute: '#8DB0EC',
  otherRouteEdge: '#3D6FC4',
  plate: 'MapPlateDay',
  usHighway: 'MapUsHighwayDay',
  town: 'MapTownDay',
}

/** Dark enough not to dazzle the driver, with the same contrasts. */
const night: typeof day = {
  water: '#0F2D45',
  land: '#1A1F2A',
  state: '#363E4F',
  country: '#6B7690',
  freeway: '#A8701F',
  highway: '#5A657D',
  road: '#454F64',
  text: '#E6EAF2',
  route: '#4C95FF',
  routeEdge: '#0F1116',
  otherRoute: '#3A5C94',
  otherRouteEdge: '#86A9E0',
  plate: 'MapPlateNight',
  usHighway: 'MapUsHighwayNight',
  town: 'MapTownNight',
}

/**
 * Takes its keys from the day palette, with values widened to plain strings, so the night palette
 * must fill the same keys. The last three hold image names, not colors.
 */
export type MapColors = typeof day

/**
 * Hands out one of the two shared objects, not a copy, so callers must not change it.
 */
export const getColors = (isNight: boolean): MapColors => (isNight ? night : day)
