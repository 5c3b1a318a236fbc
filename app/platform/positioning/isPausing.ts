import { AppState } from 'react-native'

/** How long it may take to find a route to a new destination, in ms. */
const maxPauseMs = 60_000

/**
 * Returns true if guidance that ended at this time (in ms) may only be waiting for a route to a new
 * destination. Keep locating the phone until then, because that can't start again while another app
 * is in front.
 */
export const isPausing = (endedAt: number) =>
  AppState.currentState === 'background' && Date.now() - endedAt < maxPauseMs
