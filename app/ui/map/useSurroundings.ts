import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { MapArea, MapFeatures } from 'app/platform/mapCanvas/types'
import { openRoads } from 'app/services/navigation/roads/openRoads'
import type { NavigationSdk } from 'app/services/navigation/types'
import { useRef, useState } from 'react'
import { describeTowns, noFeatures } from './features'
import { getLowestRank, writeRoads } from './writeRoads'

const logger = getLogger('app.ui.map')

/** More towns wouldn't fit on the map. */
const townsInArea = 90

/** The next map starts with the data of the previous one. */
let known: { area: MapArea | null; roads: MapFeatures; towns: MapFeatures } = {
  area: null,
  roads: noFeatures,
  towns: noFeatures,
}

/**
 * Returns the roads and towns in and around the visible area. Call `show` when that area changes.
 */
export function useSurroundings(sdk: NavigationSdk) {
  const [{ roads, towns }, setDrawn] = useState(known)
  const [isLoading, setLoading] = useState(known.area === null)
  const wanted = useRef<MapArea>(null)
  const isBusy = useRef(false)

  const show = async (view: MapArea) => {
    wanted.current = view
    if (isBusy.current) return
    isBusy.current = true
    try {
      // The map may have moved in the meantime.
      while (!isEnough(known.area, wanted.current)) {
        const area = widen(wanted.current)
        const towns = describeTowns(await sdk.findLargeTowns(townsInArea, area))
        known = { area, towns, roads: await writeRoads(await openRoads(), area) }
      }
      setDrawn(known)
    } catch (error) {
      logger.warn(`no roads on the map: ${describeError(error)}`)
    } finally {
      isBusy.current = false
      setLoading(false)
    }
  }
  return { roads, towns, isLoading, show }
}

function isEnough(area: MapArea | null, view: MapArea) {
  return (
    area !== null &&
    view.south >= area.south &&
    view.west >= area.west &&
    view.north <= area.north &&
    view.east <= area.east &&
    view.zoom <= area.zoom + 1 &&
    getLowestRank(view.zoom) === getLowestRank(area.zoom)
  )
}

/** Adds half of the area's size on each side, so that the map can move. */
function widen({ south, west, north, east, zoom }: MapArea): MapArea {
  const [height, width] = [(north - south) / 2, (east - west) / 2]
  return {
    south: south - height,
    west: west - width,
    north: north + height,
    east: east + width,
    zoom,
  }
}
