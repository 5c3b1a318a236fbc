import type { RoadNetwork } from './RoadNetwork'

/** What the truck is allowed to do, and what its driver prefers to avoid. */
export interface RoadChoice {
  /** How many times longer a toll road seems, so that it is avoided. */
  tollFactor: number
  hasHazmat: boolean
  bordersOpen: boolean
  ferriesDiscouraged: boolean
  /** Infinite without a governor. */
  maxMph: number
}

export const isUsable = (network: RoadNetwork, lane: number, { hasHazmat }: RoadChoice) =>
  !network.is('noTrucks', lane) && !(hasHazmat && network.is('noHazmat', lane))

export const getMph = (network: RoadNetwork, lane: number, { maxMph }: RoadChoice) =>
  // A governor doesn't slow down a ferry.
  network.is('ferry', lane) ? network.getMph(lane) : Math.min(network.getMph(lane), maxMph)
