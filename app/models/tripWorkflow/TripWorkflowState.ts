import { assert } from 'app/core/assert'
import type { TripWorkflowEvent } from './TripWorkflowEvent'
import { applyEvents, emptyOutcome, type TripOutcome, taskKey } from './tripOutcome'

/**
 * The events of a workflow, and the outcome of all events up to one of them, the source. The phones
 * and the backend all write events, so the chain can branch, and merges join the branches again.
 * Each event counts once, after those that it follows.
 */
export class TripWorkflowState {
  static readonly empty = new TripWorkflowState(new Map(), emptyOutcome)

  private constructor(
    /** All events by their hash, including those that don't count yet. */
    readonly events: ReadonlyMap<string, TripWorkflowEvent>,
    readonly outcome: TripOutcome,
  ) {}

  /**
   * Returns the event that ended the task at a stop, or without a stop for tasks of the whole trip.
   */
  findTaskEvent(taskId: string, waypointId: string | null) {
    return this.outcome.tasks.get(taskKey(taskId, waypointId))
  }

  /** Adds events that don't count yet. */
  addEvents(added: readonly TripWorkflowEvent[]) {
    const events = new Map(this.events)
    for (const event of added) events.set(event.hash, event)
    return new TripWorkflowState(events, this.outcome)
  }

  /** Makes another event the source, and calculates its outcome. */
  checkout(hash: string): TripWorkflowState {
    const { sourceEventHash } = this.outcome
    if (hash === sourceEventHash) return this
    const continues = this.isAncestor(sourceEventHash, hash)
    const events = this.getEvents(hash, continues ? sourceEventHash : null)
    const outcome = applyEvents(continues ? this.outcome : emptyOutcome, events)
    return new TripWorkflowState(this.events, outcome)
  }

  /** Adds an event that follows the source, and makes it the new source. */
  commit(event: TripWorkflowEvent) {
    return this.addEvents([event]).checkout(event.hash)
  }

  /** Returns the events up to `head` that `base` lacks, each one after those that it follows. */
  getEvents(head: string | null, base: string | null = null): TripWorkflowEvent[] {
    const known = new Set([null, base])
    if (base !== null && this.events.has(base)) {
      for (const { hash } of this.getEvents(base)) known.add(hash)
    }
    const events: TripWorkflowEvent[] = []
    const path = known.has(head) ? [] : [this.getEvent(head)]
    while (path.length > 0) {
      const event = path.at(-1)!
      const previous = [event.parentHash, event.mergeHash].find(hash => !known.has(hash))
      if (previous === undefined) {
        known.add(event.hash)
        events.push(event)
        path.pop()
      } else {
        path.push(this.getEvent(previous))
        assert(path.length <= this.events.size, `event=${previous} follows itself`)
      }
    }
    return events
  }

  private getEvent(hash: string | null) {
    const event = this.events.get(hash ?? '')
    assert(event, `could not find event with hash=${hash} in lineage`)
    return event
  }

  private isAncestor(ancestor: string | null, hash: string) {
    const seen = new Set<string | null>()
    let current: string | null = hash
    while (current !== null && current !== ancestor && !seen.has(current)) {
      seen.add(current)
      current = this.events.get(current)?.parentHash ?? null
    }
    return current !== null && current === ancestor
  }
}
