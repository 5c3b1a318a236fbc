import type { RoadNetwork } from './RoadNetwork'

/** What the truck may do, and what its driver would rather not. */
export interface RoadChoice {
  /** How many times longer a stretch with a toll may seem. */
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
  // No governor slows a ferry.
  network.is('ferry', lane) ? network.getMph(lane) : Math.min(network.getMph(lane), maxMph)
