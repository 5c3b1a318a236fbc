import { createRandom } from 'simulation/testing/random'
import type { Leg } from 'simulation/truck/Truck'

export interface Fault {
  /** After the begin of the drive. */
  minute: number
  /** So long is the phone off. Else nobody reaches the module. */
  isKilled: boolean
  seconds: number
}

/** What a truck does, and what happens meanwhile: the same for the same seed. */
export function planDrive(seed: number) {
  const random = createRandom(7919 * seed)
  const legs: Leg[] = [{ minutes: random.number(1, 10) }]
  for (let drives = random.number(3, 7); drives > 0; drives--) {
    legs.push({
      minutes: random.pick([random.number(1, 3), random.number(4, 45)]),
      speed: random.number(20, 110),
    })
    // After five minutes the driver is asked, which may end the driving or not.
    const minutes = random.pick([1, 2, 3, 4, 8, 12, 25])
    legs.push({ minutes, isEngineRunning: minutes < 8 || random.pick([true, false]) })
  }
  // Everything comes to its end.
  legs.push({ minutes: 30 })
  const minutes = legs.reduce((sum, leg) => sum + leg.minutes, 0)

  const faults: Fault[] = []
  let minute = random.number(1, 20)
  while (minute < minutes - 25) {
    const isKilled = random.number(1, 3) === 1
    const seconds = random.pick([5, 30, 100, 200, 300, 600, 900])
    faults.push({ minute, isKilled, seconds })
    minute += seconds / 60 + random.pick([random.number(1, 30), random.number(30, 2400)]) / 60
  }
  return { legs, faults, minutes }
}
