import { AppState } from 'react-native'

/** How long it may take to find a route to a new destination. */
const maxPauseMs = 60_000

/**
 * Returns true if guidance that ended at this time, in milliseconds, may only be waiting for a route to a new
 * destination. Keep locating the phone until then: it can't start again while another app is in front.
 */
export const isPausing = (endedAt: number) =>
  AppState.currentState === 'background' && Date.now() - endedAt < maxPauseMs
