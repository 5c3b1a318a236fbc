import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { bundledFiles } from 'app/platform/bundledFiles'
import { openRoads } from 'app/services/navigation/roads/openRoads'
import type { NavigationSdk } from 'app/services/navigation/types'
import { useEffect, useEffectEvent, useState } from 'react'
import { describeRoads, describeTowns, noFeatures } from './features'

const logger = getLogger('app.ui.map')

const townsOnMap = 1200

/** The next map begins with what the last one had. */
let known = { land: '', roads: noFeatures, towns: noFeatures }

/** What never changes on the map; null until there is land. Roads and towns follow once it is drawn. */
export function useGround(sdk: NavigationSdk, isDrawn: boolean, onFail: (reason: string) => void) {
  const [ground, setGround] = useState(known)

  const add = (part: Partial<typeof known>) => {
    known = { ...known, ...part }
    setGround(known)
  }
  const loadLand = useEffectEvent(async () => {
    try {
      add({ land: known.land || (await bundledFiles.locate('land.geojson')) })
    } catch (error) {
      logger.warn(`no land for the map: ${describeError(error)}`)
      onFail("The map couldn't be loaded.")
    }
  })
  useEffect(() => void loadLand(), [])

  const loadRest = useEffectEvent(async () => {
    try {
      if (known.roads === noFeatures) add({ roads: describeRoads(await openRoads()) })
      if (known.towns === noFeatures)
        add({ towns: describeTowns(await sdk.findLargeTowns(townsOnMap)) })
      // Another map may have brought them.
      setGround(known)
    } catch (error) {
      logger.warn(`no roads on the map: ${describeError(error)}`)
    }
  })
  useEffect(() => {
    if (isDrawn) void loadRest()
  }, [isDrawn])

  return ground.land ? ground : null
}
