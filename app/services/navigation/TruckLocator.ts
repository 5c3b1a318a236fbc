import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { getMiles, type Point } from 'app/core/sphere'
import { Course, type Fix } from './Course'

/** Reports where the truck is, until the returned function is called. */
export type WatchTruck = (listener: {
  /** The time comes from the satellites. The phone's clock may be minutes off. */
  onPosition(position: Point & { time?: number }): void
  onError(error: Error): void
  isExact: boolean
}) => () => void

interface Listener {
  /** Gets every position that the phone reports, even if the truck can't be there. */
  onMeasured(position: Point): void
  /** The phone can't determine its position. */
  onUnknown(): void
  /** Gets every position that the truck can have reached. */
  onLocated(position: Point, time: number): void
  /** During guidance, the truck's position has been unknown for a while. */
  onLost(): void
}

const logger = getLogger('app.services.navigation')

/**
 * How far a truck can get: this distance, plus this speed over the time. The next position has to
 * confirm a longer leap.
 */
const [leapMiles, leapMph] = [10, 120]
/** How long the latest position is good enough for guidance. Then, the truck counts as lost. */
const lostMs = 20_000

/** Keeps track of where the truck is, as well as the phone can determine it. */
export class TruckLocator {
  private fix: Fix | null = null
  private isSilent = false
  private lastCourse = new Course()
  /** The latest position, if the truck can't have reached it. */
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

  /** Turns exact positions on for guidance only, because the satellites use a lot of power. */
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

  /**
   * Returns false for an unlikely position. Phones that use nearby networks to locate themselves
   * sometimes jump to another state for a moment.
   */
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

  /**
   * Waits for the next position. If none arrives, the next turn would soon be announced in the
   * wrong place, so the truck counts as lost.
   */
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
