/** A part of a drive. */
export interface Leg {
  minutes: number
  /** In km/h. */
  speed?: number
  /** True by default. */
  isEngineRunning?: boolean
  /** In degrees. By default, the truck drives west. */
  heading?: number
  /** True if the truck is in a tunnel or under a roof. */
  hasNoFix?: boolean
}

/** What the truck's instruments show. */
export interface Reading {
  /** In milliseconds since the epoch, like all times of the truck. */
  time: number
  speed: number
  rpm: number
  isEngineRunning: boolean
  /** In km. */
  odometer: number
  engineHours: number
  latitude: number
  longitude: number
  heading: number
  hasFix: boolean
}

export interface TruckEvent {
  time: number
  kind: 'engineOn' | 'engineOff' | 'motionStart' | 'motionStop'
}

const minuteMs = 60_000
const kmPerDegree = 111.2

/** A truck whose whole drive is known from the start, so it can be read at any time. */
export class Truck {
  /** The readings at the start of each leg. */
  private readonly marks: (Reading & { leg: Leg })[] = []
  private readonly first: Reading

  /** The last leg never ends. Before the first leg, the truck is parked with its engine off. */
  constructor(
    legs: readonly Leg[],
    readonly startTime: number,
    start: Partial<Reading> = {},
  ) {
    this.first = {
      time: startTime,
      speed: 0,
      rpm: 0,
      isEngineRunning: false,
      odometer: 201_234.5,
      engineHours: 5012.4,
      latitude: 41.88,
      longitude: -87.63,
      heading: 0,
      hasFix: true,
      ...start,
    }
    let reading = this.first
    for (const leg of legs) {
      this.marks.push({ ...advance(reading, leg, 0), leg })
      reading = advance(reading, leg, leg.minutes * minuteMs)
    }
  }

  read(time: number): Reading {
    const mark = this.marks.findLast(candidate => candidate.time <= time)
    return mark ? advance(mark, mark.leg, time - mark.time) : { ...this.first, time }
  }

  /** Returns everything that happened after `from`, until and including `to`. */
  getEvents(from: number, to: number): TruckEvent[] {
    return this.marks
      .flatMap((mark, index) => describeChange(this.marks[index - 1] ?? this.first, mark))
      .filter(({ time }) => time > from && time <= to)
  }
}

function advance(reading: Reading, leg: Leg, ms: number): Reading {
  const { speed = 0, isEngineRunning = true, heading = 270, hasNoFix = false } = leg
  const hours = ms / (60 * minuteMs)
  const km = speed * hours
  const angle = (heading * Math.PI) / 180
  const latitude = reading.latitude + (km * Math.cos(angle)) / kmPerDegree
  const degreeOfLongitude = kmPerDegree * Math.cos((reading.latitude * Math.PI) / 180)
  return {
    time: reading.time + ms,
    speed,
    rpm: isEngineRunning ? 650 + 8 * speed : 0,
    isEngineRunning,
    odometer: reading.odometer + km,
    engineHours: reading.engineHours + (isEngineRunning ? hours : 0),
    latitude,
    longitude: reading.longitude + (km * Math.sin(angle)) / degreeOfLongitude,
    heading,
    hasFix: !hasNoFix,
  }
}

/** The engine starts before the wheels turn, and stops after them. */
function describeChange(before: Reading, { time, ...after }: Reading): TruckEvent[] {
  const events: TruckEvent[] = []
  if (!before.isEngineRunning && after.isEngineRunning) events.push({ time, kind: 'engineOn' })
  if (!before.speed && after.speed) events.push({ time, kind: 'motionStart' })
  if (before.speed && !after.speed) events.push({ time, kind: 'motionStop' })
  if (before.isEngineRunning && !after.isEngineRunning) events.push({ time, kind: 'engineOff' })
  return events
}
