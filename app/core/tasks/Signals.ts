import { INTERRUPT, KILL } from './interrupts'

/** Protects the task that opened it, and every task started inside it, from signals. */
export interface Shield {
  isOpen: boolean
  outer: Shield | null
  /** Tasks with a signal that has to wait until this shield closes. */
  held: Set<Listener>
}

interface Listener {
  heedSignal(): void
}

interface Signal {
  error: unknown
  /** Only shields opened inside this one delay the signal. */
  within: Shield | null
  throwCount: number
}

/** Errors to throw when a task waits: interrupts, kills, and failures of its children. */
export class Signals {
  /** Holds a kill permanently, because every wait throws it. An interrupt is only thrown once. */
  private ending: Signal | null = null
  private failures: Signal[] = []

  constructor(
    private readonly listener: Listener,
    public shield: Shield | null,
  ) {}

  /** False inside a shield, where a killed task can still start new tasks to clean up. */
  get isKilled() {
    return this.ending?.error === KILL && !this.getCover(this.ending)
  }

  get isDue() {
    return this.find() !== undefined
  }

  end(error: unknown, within: Shield | null) {
    if (this.ending?.error !== KILL) this.ending = { error, within, throwCount: 0 }
    // A kill that was delayed until now may break the current shield.
    else if (within === this.shield && !this.ending.throwCount) this.ending.within = within
  }

  fail(error: unknown, within: Shield | null) {
    this.failures.push({ error, within, throwCount: 0 })
  }

  take(): Signal | undefined {
    const signal = this.find()
    if (!signal) return undefined
    signal.throwCount++
    if (signal.error === INTERRUPT) this.ending = null
    else if (signal !== this.ending) this.failures.splice(this.failures.indexOf(signal), 1)
    return signal
  }

  /**
   * Returns the signal that is due when a shield closes. A kill that was already thrown is held
   * back until the cleanup is complete.
   */
  takeHeld(): Signal | undefined {
    return this.ending?.throwCount ? undefined : this.take()
  }

  /** Returns the failures of child tasks that no wait has thrown. */
  takeFailures(): unknown[] {
    return this.failures.splice(0).map(signal => signal.error)
  }

  openShield() {
    this.shield = { isOpen: true, outer: this.shield, held: new Set() }
  }

  closeShield() {
    const shield = this.shield
    if (!shield) return
    shield.isOpen = false
    this.shield = shield.outer
    for (const listener of shield.held) listener.heedSignal()
  }

  private find(): Signal | undefined {
    if (this.ending && !this.isHeldUp(this.ending)) return this.ending
    return this.failures.find(signal => !this.isHeldUp(signal))
  }

  private isHeldUp(signal: Signal): boolean {
    const shield = this.getCover(signal)
    shield?.held.add(this.listener)
    return shield !== null
  }

  private getCover({ within }: Signal): Shield | null {
    let limit = within
    while (limit && !limit.isOpen) limit = limit.outer
    let shield = this.shield
    while (shield && shield !== limit && !shield.isOpen) shield = shield.outer
    return shield === limit ? null : shield
  }
}
