import { isInterrupt, KILL } from './interrupts'
import type { Runner } from './Runner'
import { type Shield, Signals } from './Signals'
import type { Body, TaskHandle } from './types'
import { Waiter } from './Waiter'

/** What a body yields. Returns the body's next value, or PARKED if the task is resumed later. */
export type Step = (task: Task) => unknown

export const PARKED = Symbol('parked')

interface Joiner {
  by?: Task
  onEnd(): void
}

interface OwnedChannel {
  owner: Task
  close(): void
}

interface TaskOptions {
  name: string
  parent?: Task
  /**
   * True for a branch of a race, for example. Its parent takes over whatever the branch leaves
   * running.
   */
  isBranch?: boolean
}

// A body that catches its kill in an endless loop would freeze the app.
const MAX_THROWS = 100

/**
 * Stops tasks and all tasks below them, parents first. All are marked before the first one
 * continues. Otherwise, a task could continue because another one has ended. Shields that were
 * opened inside `sparing` can finish first. If `sparing` is left out, open shields break.
 */
export function stopTasks(tasks: readonly Task[], signal: Error, sparing?: Shield | null) {
  const all = tasks.flatMap(task => task.withDescendants())
  for (const task of all) task.stop(signal, sparing)
  for (const task of all) task.heedSignal()
}

export class Task<T = unknown> implements TaskHandle<T> {
  readonly name: string
  readonly signals: Signals
  waiter: Waiter<never> | null = null
  errorHandler: ((error: unknown) => Body) | null = null
  /** The result, or the error if the task has failed. */
  outcome: unknown
  hasFailed = false
  readonly channels = new Set<OwnedChannel>()

  private parent: Task | null
  private readonly isBranch: boolean
  private readonly children = new Set<Task>()
  private readonly joiners = new Set<Joiner>()
  private hasReturned = false
  private hasEnded = false
  private hasEscalated = false
  private awaitsVerdict = false

  constructor(
    readonly runner: Runner,
    private readonly body: Body<T>,
    { name, parent, isBranch = false }: TaskOptions,
  ) {
    this.name = name || 'anonymous'
    this.parent = parent ?? null
    this.isBranch = isBranch
    this.signals = new Signals(this, parent?.signals.shield ?? null)
    parent?.children.add(this)
    if (parent?.signals.isKilled) this.stop(KILL)
  }

  get done(): Promise<T | undefined> {
    return new Promise((resolve, reject) => {
      const onEnd = () => (this.hasFailed ? reject(this.outcome) : resolve(this.outcome as T))
      this.join({ onEnd })
    })
  }

  cancel() {
    this.runner.enter(() => stopTasks([this], KILL))
  }

  isRunning() {
    return !this.hasEnded
  }

  /** Lists the tasks from this one to the outermost, in the format of an error's stack. */
  get stack(): string {
    const line = `    at ${this.name}`
    return this.parent ? `${line}\n${this.parent.stack}` : line
  }

  /** Runs the body up to its next wait. */
  run(input?: unknown, isError = false) {
    this.perform(this.advance(input, isError))
  }

  /** Starts a wait, or throws the signal that is due. */
  wait<V>(start: (waiter: Waiter<V>) => () => void): unknown {
    const signal = this.signals.take()
    if (signal && signal.throwCount > MAX_THROWS) {
      return this.finish(new Error(`${this.name} caught its own end and went on`), true)
    }
    if (signal) throw signal.error

    const waiter = new Waiter<V>(this)
    this.waiter = waiter
    const stop = start(waiter)
    if (waiter.isOpen) {
      waiter.stop = stop
      return PARKED
    }
    stop()
    if (waiter.hasFailed) throw waiter.outcome
    return waiter.outcome
  }

  endWait(waiter: Waiter<never>, outcome: unknown, hasFailed: boolean) {
    if (!waiter.isOpen) return
    const signal = this.signals.take()
    this.waiter = null
    waiter.outcome = signal ? signal.error : outcome
    waiter.hasFailed = signal !== undefined || hasFailed
    if (!waiter.stop) return
    waiter.stop()
    this.run(waiter.outcome, waiter.hasFailed)
  }

  /**
   * Calls `onEnd` once the task and its children have ended. Call the returned function to cancel
   * this.
   */
  join(joiner: Joiner): () => void {
    if (this.hasEnded) joiner.onEnd()
    else this.joiners.add(joiner)
    return () => this.joiners.delete(joiner)
  }

  detach() {
    const { parent } = this
    this.parent = null
    parent?.children.delete(this)
    parent?.endIfAlone()
  }

  /** Stops tasks whose work is no longer needed, but lets shields opened inside them finish. */
  abandon(tasks: readonly Task[]) {
    stopTasks(tasks, KILL, this.signals.shield)
  }

  /** Receives an error from a child that no other task handles. */
  receive(error: unknown, within = this.signals.shield) {
    if (this.hasFailed || this.hasEnded) {
      this.runner.report(error, this)
    } else if (this.hasReturned) {
      this.finish(error, true)
    } else {
      this.signals.fail(error, within)
      this.heedSignal()
    }
  }

  /** Records an interrupt or a kill, which `heedSignal` throws. */
  stop(signal: Error, sparing: Shield | null = this.signals.shield) {
    // Don't wait for the decision about this task's error, because the error handler may be waiting
    // for this task to end.
    if (this.hasReturned) this.awaitsVerdict = false
    else this.signals.end(signal, sparing)
  }

  /** Throws the signal that is due if the task is waiting. Otherwise, its next wait throws it. */
  heedSignal() {
    if (this.hasReturned) this.endIfAlone()
    else if (this.signals.isDue) this.waiter?.resume(undefined as never)
  }

  withDescendants(): Task[] {
    const tasks: Task[] = [this]
    for (const task of tasks) tasks.push(...task.children)
    return tasks
  }

  private perform(step: Step | undefined) {
    let next = step
    while (next) {
      let outcome: unknown
      let hasFailed = false
      try {
        outcome = next(this)
      } catch (error) {
        outcome = error
        hasFailed = true
      }
      if (outcome === PARKED) return
      next = this.advance(outcome, hasFailed)
    }
  }

  private advance(input: unknown, isError: boolean): Step | undefined {
    const { jobCount } = this.runner
    const step = this.getNextStep(input, isError)
    if (this.runner.jobCount === jobCount) return step
    // The actions that the body has dispatched reach the other tasks first.
    this.runner.enter(() => this.perform(step))
    return undefined
  }

  private getNextStep(input: unknown, isError: boolean): Step {
    try {
      const { done, value } = isError ? this.body.throw(input) : this.body.next(input)
      if (done) return () => this.finish(value, false)
      if (typeof value === 'function') return value as Step
      return () => {
        throw new TypeError(`${this.name} has a yield that should be a yield*`)
      }
    } catch (error) {
      return () => this.finish(error, true)
    }
  }

  private finish(result: unknown, isError: boolean): typeof PARKED {
    const errors = this.signals.takeFailures()
    if (isError && !isInterrupt(result)) errors.unshift(result)
    this.hasReturned = true
    this.hasFailed = errors.length > 0
    if (this.hasFailed) this.outcome = errors.shift()
    else if (!isError) this.outcome = result
    for (const error of errors) this.runner.report(error, this)

    if (this.hasFailed) {
      this.runner.remember(this.outcome, this)
      this.abandon([...this.children])
    }
    if (this.isBranch) this.handOver()
    this.endIfAlone()
    return PARKED
  }

  private handOver() {
    const { parent } = this
    if (!parent) return
    for (const child of this.children) {
      child.parent = parent
      parent.children.add(child)
    }
    this.children.clear()
    for (const channel of this.channels) {
      channel.owner = parent
      parent.channels.add(channel)
    }
    this.channels.clear()
  }

  private endIfAlone() {
    if (!this.hasReturned || this.hasEnded) return
    if (this.hasFailed && !this.hasEscalated && !this.isJoinedByParent()) this.escalate()
    if (this.hasEnded || this.awaitsVerdict || this.children.size > 0) return

    this.hasEnded = true
    for (const channel of this.channels) channel.close()
    const { parent } = this
    parent?.children.delete(this)
    for (const joiner of this.joiners) joiner.onEnd()
    parent?.endIfAlone()
  }

  private isJoinedByParent(): boolean {
    for (const { by } of this.joiners) {
      let task = by
      while (task?.isBranch && task !== this.parent) task = task.parent ?? undefined
      if (task && task === this.parent) return true
    }
    return false
  }

  /**
   * Asks the nearest error handler above. Unless the handler returns true, the parent gets the
   * error.
   */
  private escalate() {
    this.hasEscalated = true
    let judge = this.parent
    while (judge && !judge.errorHandler) judge = judge.parent
    if (!judge?.errorHandler) return this.failParent()

    this.awaitsVerdict = true
    const verdict = new Task(this.runner, judge.errorHandler(this.outcome), {
      name: 'errorHandler',
      parent: judge,
    })
    const onEnd = () => {
      if (verdict.hasFailed) this.runner.report(verdict.outcome, verdict)
      if (verdict.hasFailed || verdict.outcome !== true) this.failParent()
      this.awaitsVerdict = false
      this.endIfAlone()
    }
    verdict.join({ by: judge, onEnd })
    verdict.run()
  }

  private failParent() {
    if (this.parent) this.parent.receive(this.outcome, this.signals.shield)
    else this.runner.report(this.outcome, this)
  }
}
