import { createRandom, type Random } from 'simulation/testing/random'
import type { Leg } from 'simulation/truck/Truck'

/** Something that happens to the phone or its connection, or that the driver does. */
export interface Incident {
  /** Minutes after the start of the drive. */
  minute: number
  kind:
    | 'lostLink'
    /** The driver also chooses a status halfway through. */
    | 'lostLinkAndStatus'
    | 'killedPhone'
    | 'logOut'
    /** These only start while the truck is parked, and may end while it's driving. */
    | 'personal conveyance'
    | 'yard move'
    | 'typedDriving'
  seconds: number
}

const faults = ['lostLink', 'lostLink', 'lostLinkAndStatus', 'killedPhone', 'logOut'] as const
const deeds = ['personal conveyance', 'yard move', 'typedDriving'] as const

/** Plans what a truck does and what else happens. The same seed always gives the same plan. */
export function planDrive(seed: number) {
  const random = createRandom(7919 * seed)
  const legs: Leg[] = [{ minutes: random.number(1, 10) }]
  for (let drives = random.number(3, 7); drives > 0; drives--) {
    legs.push({
      minutes: random.pick([random.number(1, 3), random.number(4, 45)]),
      speed: random.number(20, 110),
    })
    // After five minutes, the app asks the driver, whose answer may or may not end the driving.
    const minutes = random.pick([1, 2, 3, 4, 8, 12, 25])
    legs.push({ minutes, isEngineRunning: minutes < 8 || random.pick([true, false]) })
  }
  // Leave time for everything to end.
  legs.push({ minutes: 30 })
  const minutes = legs.reduce((sum, leg) => sum + leg.minutes, 0)

  const incidents = [...planFaults(random, minutes - 25), ...planDeeds(random, legs)]
  return {
    legs,
    incidents: incidents.sort((a, b) => a.minute - b.minute),
    minutes,
    /** How late the truck's clock is. The log ignores differences of less than two minutes. */
    minutesLate: random.pick([0, 1, -1]) * random.number(2, 29),
  }
}

function planFaults(random: Random, end: number) {
  const planned: Incident[] = []
  let minute = random.number(1, 20)
  while (minute < end) {
    const seconds = random.pick([5, 30, 100, 200, 300, 600, 900])
    planned.push({ minute, kind: random.pick(faults), seconds })
    minute += seconds / 60 + random.pick([random.number(1, 30), random.number(30, 2400)]) / 60
  }
  return planned
}

/** Plans what the driver does half a minute before the truck leaves. */
function planDeeds(random: Random, legs: readonly Leg[]) {
  const planned: Incident[] = []
  let minute = 0
  for (const { speed, minutes } of legs) {
    if (speed && random.number(1, 4) === 1) {
      const seconds = random.pick([60, 60 * random.number(1, 30)])
      planned.push({ minute: minute - 0.5, kind: random.pick(deeds), seconds })
    }
    minute += minutes
  }
  return planned
}
