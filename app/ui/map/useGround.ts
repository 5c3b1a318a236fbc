import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { bundledFiles } from 'app/platform/bundledFiles'
import { loadRoads } from 'app/services/navigation/roads/loadRoads'
import type { NavigationSdk } from 'app/services/navigation/types'
import { useEffect, useEffectEvent, useState } from 'react'
import { describeRoads, describeTowns, noFeatures } from './features'

const logger = getLogger('app.ui.map')

const townsOnMap = 1200

/** What never changes on the map; null until there is land. Roads and towns follow once it is drawn. */
export function useGround(sdk: NavigationSdk, isDrawn: boolean, onFail: (reason: string) => void) {
  const [land, setLand] = useState<string>()
  const [roads, setRoads] = useState(noFeatures)
  const [towns, setTowns] = useState(noFeatures)

  const fail = useEffectEvent((error: unknown) => {
    logger.warn(`no land for the map: ${describeError(error)}`)
    onFail("The map couldn't be loaded.")
  })
  useEffect(() => {
    bundledFiles.locate('land.geojson').then(setLand, fail)
  }, [])

  useEffect(() => {
    if (!isDrawn) return
    const load = async () => {
      setRoads(describeRoads(await loadRoads()))
      setTowns(describeTowns(await sdk.findLargeTowns(townsOnMap)))
    }
    load().catch(error => logger.warn(`no roads on the map: ${describeError(error)}`))
  }, [sdk, isDrawn])

  return land ? { land, roads, towns } : null
}
