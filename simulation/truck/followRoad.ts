import { getHeading, getMiles } from 'app/core/sphere'
import { MilesToKm } from 'app/core/units'
import { RoadMap } from 'app/services/navigation/roads/RoadMap'
import roads from '../../assets/roads.json'
import type { Leg, Reading } from './Truck'

/** Legs along a road of the map, from one town to another. */
export function followRoad(road: string, from: string, to: string, speed: number) {
  const { places } = new RoadMap(roads as never)
  const start = places.find(
    ({ name, exits }) => name === from && exits.some(exit => exit.road === road),
  )!
  const legs = findLegs(road, start, to)
  const { latitude, longitude } = start
  return {
    start: { latitude, longitude } satisfies Partial<Reading>,
    legs: legs.map((stretch): Leg => {
      const km = getMiles(stretch.from, stretch.to) * MilesToKm
      return { minutes: (60 * km) / speed, speed, heading: getHeading(stretch.from, stretch.to) }
    }),
  }
}

function findLegs(road: string, start: RoadMap['places'][number], to: string) {
  // A road leaves a town in two directions at most.
  for (const first of start.exits.filter(exit => exit.road === road)) {
    const way = [first]
    for (let last = first; last.to.name !== to; way.push(last)) {
      const next = last.to.exits.find(exit => exit.road === road && exit.to !== last.from)
      if (!next) break
      last = next
    }
    if (way.at(-1)!.to.name === to) return way
  }
  throw new Error(`${road} doesn't lead from ${start.name} to ${to}`)
}
