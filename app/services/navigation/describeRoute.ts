/*
 * Reshapes a planned route: hours become whole seconds, miles become meters, and each turn becomes
 * a maneuver that covers the way to the turn after it.
 */
import type { Route } from './roads/route'
import type { AlternateRoute } from './types'

export const metersPerMile = 1609.344
export const toSeconds = (hours: number) => Math.round(hours * 3600)

/** Converts a route to the format that the rest of the app uses. */
export function describeRoute({ id, miles, hours, turns }: Route): AlternateRoute {
  return {
    id,
    travelTime: toSeconds(hours),
    length: miles * metersPerMile,
    maneuvers: turns.map((turn, index) => {
      // The last turn is measured against itself, so its distance and time are 0. Turns at miles 3
      // and 5 give the first one 2 miles, about 3219 meters.
      const next = turns[index + 1] ?? turn
      return {
        guidanceInstruction: turn.instruction,
        distanceToNextTurn: '',
        streetNameForNextTurn: turn.road,
        exitRoadName: '',
        turnIconForNextTurn: turn.icon,
        distance: (next.miles - turn.miles) * metersPerMile,
        time: toSeconds(next.hours - turn.hours),
        nextRoadName: turn.road,
      }
    }),
  }
}
