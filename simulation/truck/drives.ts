import { followRoad, type Road } from './followRoad'
import type { PtModule } from './PtModule'
import { type Leg, type Reading, Truck } from './Truck'

/** A drive that a simulated module can play. */
export interface Drive {
  description: string
  legs: readonly Leg[]
  /** The truck's first readings, such as its position. */
  start?: Partial<Reading>
  /** The truck follows the highways between these points. */
  road?: Road
  /**
   * How long ago the drive started. The module has stored its records since then. Without this, the
   * drive starts when a phone connects.
   */
  minutesAgo?: number
  incidents?: readonly Incident[]
}

interface Incident {
  kind: keyof typeof incidents
  /** Minutes after the start of the drive. */
  minute: number
  minutes?: number
}

const minuteMs = 60_000
const incidents = {
  lostLink: (module: PtModule, ms: number) => module.loseLink(ms),
  silence: (module: PtModule, ms: number) => module.fallSilent(ms),
  garbage: (module: PtModule) => module.sendGarbage(),
}

/** Moves the module to a truck that plays the drive. */
export async function play(module: PtModule, drive: Drive) {
  const { legs, start } = drive.road ? await followRoad(drive.road, drive.legs) : drive
  const truck = new Truck(legs, Date.now() - minuteMs * (drive.minutesAgo ?? 0), start)
  module.enter(truck)
  for (const { kind, minute, minutes = 0 } of drive.incidents ?? []) {
    setTimeout(() => {
      // Another drive may be playing by now.
      if (module.isIn(truck)) incidents[kind](module, minutes * minuteMs)
    }, minute * minuteMs)
  }
}

const parked: Leg = { minutes: 1 }

/** On MO-92 in Kearney, which is straight from there to Smithville. */
const kearney = { latitude: 39.3677, longitude: -94.374 }
const west = (minutes: number): Leg => ({ minutes, speed: 105, heading: 270.4 })

export const drives = {
  trip: {
    description: "stands near Kansas City for five minutes, then drives the office's trip",
    start: kearney,
    // To the pickup, to the fuel stop that a change of the trip adds, and to the dropoff. After five
    // minutes at a stop, the app would ask whether the driver continues driving.
    legs: [{ minutes: 5 }, west(5), { minutes: 4.5 }, west(2.5), { minutes: 3 }, west(2.5), parked],
  },
  delivery: {
    description: 'stands for a minute, drives for two, and asks five minutes after the stop',
    legs: [parked, { minutes: 2, speed: 88 }, parked],
  },
  morning: {
    description: 'has driven for three hours with two stops, and drives on',
    legs: [
      { minutes: 5 },
      { minutes: 70, speed: 88 },
      { minutes: 3 },
      { minutes: 37, speed: 60 },
      { minutes: 30 },
      { minutes: 15, isEngineRunning: false },
      parked,
      { minutes: 60, speed: 95 },
    ],
    minutesAgo: 181,
  },
  tunnel: {
    description: 'drives, with no position from the second minute to the twelfth',
    legs: [
      parked,
      { minutes: 1, speed: 60 },
      { minutes: 10, speed: 60, hasNoFix: true },
      { minutes: 1, speed: 60 },
    ],
  },
  lostLink: {
    description: 'drives; the link is lost for 3 minutes, and later for 6',
    legs: [parked, { minutes: 1, speed: 88 }],
    incidents: [
      { kind: 'lostLink', minute: 3, minutes: 3 },
      { kind: 'lostLink', minute: 10, minutes: 6 },
    ],
  },
  silence: {
    description: 'drives; the module says nothing for a minute, and garbage later',
    legs: [parked, { minutes: 1, speed: 88 }],
    incidents: [
      { kind: 'silence', minute: 3, minutes: 1 },
      { kind: 'garbage', minute: 6 },
    ],
  },
  road: {
    description: 'stands in Kansas City for five minutes, then drives along I-35 to Des Moines',
    road: [
      { latitude: 39.0997, longitude: -94.5786 },
      { latitude: 41.6005, longitude: -93.6091 },
    ],
    legs: [{ minutes: 5 }, { minutes: 180, speed: 105 }, parked],
  },
} satisfies Record<string, Drive>
