import { getHeading } from 'app/core/sphere'
import type { Stretch } from './RoadMap'
import type { IsOnSigns } from './route'

const nearMiles = 15

/** The stretches on one road as its signs have it: "I-80 East toward Davenport". */
export function describeRoad(stretches: readonly Stretch[], isOnSigns: IsOnSigns) {
  const [first, last] = [stretches[0]!, stretches.at(-1)!]
  let miles = 0
  const sign = stretches.find(({ to, miles: length }) => {
    miles += length
    // What one is in already says nothing.
    return miles > nearMiles && isOnSigns(to.name, to.state)
  })
  const town = (sign ?? last).to
  const direction = getDirection(first.road, getHeading(first.from, last.to))
  const toward = town.name && ` toward ${town.name}`
  return `${first.road}${direction && ` ${direction}`}${toward}`
}

/** Even numbers lead east and west, odd ones north and south, whatever a stretch of them does. */
function getDirection(road: string, heading: number) {
  const number = /^(?:I|US)-(\d+)$/.exec(road)?.[1]
  if (!number) return ''
  // Interstates of three digits go around a city, or into it.
  const goesAnywhere = road.startsWith('I') && number.length > 2
  const isMeridional = goesAnywhere
    ? Math.abs(Math.cos(toRadians(heading))) > Math.SQRT1_2
    : Number(number) % 2 === 1
  if (isMeridional) return Math.cos(toRadians(heading)) > 0 ? 'North' : 'South'
  return Math.sin(toRadians(heading)) > 0 ? 'East' : 'West'
}

const toRadians = (degrees: number) => (degrees * Math.PI) / 180
