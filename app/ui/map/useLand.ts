import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { bundledFiles } from 'app/platform/bundledFiles'
import { useEffect, useEffectEvent, useState } from 'react'

const logger = getLogger('app.ui.map')

/** The location of the file, kept so that the next map has it right away. */
let known = ''

/** Returns the location of the file with land, lakes and borders. Empty until it is known. */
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
