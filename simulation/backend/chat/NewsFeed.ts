import { sleep } from 'app/core/async/sleep'
import type { News } from 'app/services/chat/backend/protocol'

type NewsEvent = News['events'][number]

/** A phone that has missed more events than this has to load everything again. */
const KEPT_EVENTS = 500

/** The events in the channels of one person, for all phones of that person. */
export class NewsFeed {
  /** Identifies this start of the server, because cursors of earlier starts are invalid. */
  private readonly id = crypto.randomUUID()
  private events: NewsEvent[] = []
  private forgotten = 0
  /** Aborted to end the waiting for the next event. */
  private next = new AbortController()

  /** The position after all events so far. */
  get cursor() {
    return `${this.id}:${this.forgotten + this.events.length}`
  }

  add(event: NewsEvent) {
    this.events.push(event)
    if (this.events.length > 2 * KEPT_EVENTS) {
      this.events = this.events.slice(KEPT_EVENTS)
      this.forgotten += KEPT_EVENTS
    }
    this.next.abort()
    this.next = new AbortController()
  }

  /** Returns null if the events after the cursor are no longer known. */
  getAfter(cursor: string | null | undefined): readonly NewsEvent[] | null {
    const [id, count] = cursor?.split(':') ?? []
    const place = Number(count) - this.forgotten
    const isKnown = id === this.id && place >= 0 && place <= this.events.length
    return isKnown ? this.events.slice(place) : null
  }

  /** Resolves at the next event, after a timeout, or when the client is gone. */
  waitForNext(milliseconds: number, signal?: AbortSignal) {
    const ends = signal ? [this.next.signal, signal] : [this.next.signal]
    return sleep(milliseconds, AbortSignal.any(ends))
  }
}
