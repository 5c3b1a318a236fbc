import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { getMiles, type Point } from 'app/core/sphere'
import { Course, type Fix } from './Course'

/** Tells where the truck is until the result is called. */
export type WatchTruck = (listener: {
  /** The time is that of the satellites, and the phone's clock may be minutes off. */
  onPosition(position: Point & { time?: number }): void
  onError(error: Error): void
  isExact: boolean
}) => () => void

interface Listener {
  /** What the phone tells, even where the truck can't have come. */
  onMeasured(position: Point): void
  /** The phone can't tell. */
  onUnknown(): void
  /** Where the truck is. */
  onLocated(position: Point, time: number): void
  /** On its way, nobody has known for a while where the truck is. */
  onLost(): void
}

const logger = getLogger('app.services.navigation')

/** Farther than the miles, and faster than any truck: the next position has to confirm it. */
const [leapMiles, leapMph] = [10, 120]
/** So long the last position tells well enough where the truck is. */
const lostMs = 20_000

/** Knows where the truck is, as well as the phone can tell. */
export class TruckLocator {
  private fix: Fix | null = null
  private isSilent = false
  private lastCourse = new Course()
  /** The last one, when the truck can't have come there. */
  private leap: Fix | null = null
  private stopWatching: (() => void) | null = null
  private isExact = false
  private lostTimer: ReturnType<typeof setTimeout> | undefined

  constructor(
    private readonly watchTruck: WatchTruck,
    private readonly listener: Listener,
  ) {}

  get position() {
    return this.fix
  }

  get course(): Pick<Course, 'heading' | 'isBegunOnRoad'> {
    return this.lastCourse
  }

  get isLost() {
    return this.isSilent
  }

  start() {
    this.stopWatching?.()
    this.stopWatching = this.watchTruck({
      onPosition: position => this.receive(position),
      onError: error => this.losePosition(error),
      isExact: this.isExact,
    })
  }

  stop() {
    this.stopWatching?.()
    this.stopWatching = null
    this.forget()
  }

  /** Satellites cost power, so they are asked on the way alone. */
  setExact(isExact: boolean) {
    const hasChanged = isExact !== this.isExact
    this.isExact = isExact
    this.awaitPosition()
    if (this.stopWatching && hasChanged) this.start()
  }

  private receive({ latitude, longitude, time = Date.now() }: Point & { time?: number }) {
    if (latitude === 0 && longitude === 0) return
    const position = { latitude, longitude }
    this.listener.onMeasured(position)
    if (!this.accept({ ...position, time })) return
    this.awaitPosition()
    this.listener.onLocated(position, time)
  }

  /** Phones that go by the networks around them are at times in another state for a moment. */
  private accept(fix: Fix) {
    const { leap } = this
    const isLikely = !this.fix || canReach(this.fix, fix) || (leap && canReach(leap, fix))
    this.leap = isLikely ? null : fix
    if (!isLikely) return false
    this.fix = fix
    this.lastCourse.add(fix)
    return true
  }

  private forget() {
    this.fix = null
    this.lastCourse = new Course()
  }

  private losePosition(error: Error) {
    logger.debug(`no position: ${describeError(error)}`)
    this.forget()
    this.listener.onUnknown()
  }

  /** The next turn would soon be told at the wrong place. */
  private awaitPosition() {
    clearTimeout(this.lostTimer)
    this.isSilent = false
    if (!this.isExact) return
    this.lostTimer = setTimeout(() => {
      this.isSilent = true
      this.listener.onLost()
    }, lostMs)
  }
}

function canReach(from: Fix, to: Fix) {
  const hours = Math.abs(to.time - from.time) / 3_600_000
  return getMiles(from, to) <= leapMiles + leapMph * hours
}
