/*
 * Picks what a screen needs from a maneuver and passes the values on unformatted. Without a
 * maneuver, a fixed text stands in, and distance and icon are null.
 */
import { getLogger } from 'app/core/logging'
import type { Maneuver } from 'app/services/navigation/types'

const logger = getLogger('app.ui.map')

/** Returns what a screen shows for a turn. */
export function composeManeuverInstruction(maneuver: Maneuver | null) {
  if (!maneuver) {
    logger.debug('No current maneuver')
    return { instruction: 'Proceed to route', distanceStr: null, icon: null }
  }
  const { guidanceInstruction, distanceToNextTurn, turnIconForNextTurn } = maneuver
  // These two only go into the log entry, not into the result.
  const { streetNameForNextTurn, exitRoadName } = maneuver
  logger.debug(
    `${turnIconForNextTurn} ${streetNameForNextTurn} ${exitRoadName} ${guidanceInstruction} ${distanceToNextTurn}`,
  )
  return {
    instruction: guidanceInstruction,
    distanceStr: distanceToNextTurn,
    icon: turnIconForNextTurn,
  }
}
