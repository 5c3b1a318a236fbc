import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { bundledFiles } from 'app/platform/bundledFiles'
import { useEffect, useEffectEvent, useState } from 'react'

const logger = getLogger('app.ui.map')

/** The next map has it at once. */
let known = ''

/** Where the file of land, lakes and borders lies; empty until that is known. */
export function useLand(onFail: (reason: string) => void) {
  const [land, setLand] = useState(known)
  const load = useEffectEvent(async () => {
    try {
      known ||= await bundledFiles.locate('land.geojson')
      setLand(known)
    } catch (error) {
      logger.warn(`no land for the map: ${describeError(error)}`)
      onFail("The map couldn't be loaded.")
    }
  })
  useEffect(() => void load(), [])
  return land
}
