/*
 * Turns a seed into the truck's legs and the minute at which each stretch of the day begins. Both
 * lists are matched by index, so they need the same order and length. The generator is returned
 * too, so later draws continue its sequence.
 */
import { createRandom } from 'simulation/testing/random'
import { drives } from 'simulation/truck/drives'
import type { Leg } from 'simulation/truck/Truck'

/** When each part of the day starts, in minutes after midnight. */
export type Times = Record<(typeof stretches)[number], number>

const stretches = [
  'dawn',
  'toPickup',
  'pickup',
  'toDropoff',
  'dropoff',
  'morning',
  'break',
  'afternoon',
  'change',
  'evening',
  'parked',
  'night',
  'end',
] as const

const { start, legs: road } = drives.trip

export { start }

/** Plans what the truck does from 5 a.m. until 1 a.m. of the next day. */
export function planDay(seed: number) {
  const random = createRandom(7919 * seed)
  const drive = (minutes: number): Leg => ({ ...road[1], minutes })
  const stand = (minutes: number, isEngineRunning = true): Leg => ({ minutes, isEngineRunning })
  // Seed 1 has a short day.
  const hours = seed === 1 ? [0.5] : [0.6, 1.5, 3, 4.2, 5.6]
  const driveOn = () => drive(Math.round(60 * random.pick(hours)) + random.number(0, 9))
  const legs = [
    stand(30),
    drive(5),
    stand(random.number(10, 30)),
    drive(5),
    stand(random.number(10, 30)),
    driveOn(),
    stand(random.pick([18, 29, 33, 50])),
    driveOn(),
    stand(20),
    driveOn(),
  ]
  const parkedAt = 300 + sum(legs)
  // The engine is off until 23:30, or for 30 minutes if the truck parks after 23:00: parked at
  // 1400, it leaves at 1430.
  legs.push(stand(Math.max(23.5 * 60, parkedAt + 30) - parkedAt, false), drive(50), stand(600))
  let time = 300
  const times = Object.fromEntries(
    stretches.map((name, index) => {
      // Taken before the leg's minutes are added, so dawn gets 300 and toPickup 330.
      const entry = [name, time]
      time += legs[index].minutes
      return entry
    }),
  ) as Times
  return { legs, times, random }
}

const sum = (legs: readonly Leg[]) => legs.reduce((total, { minutes }) => total + minutes, 0)
