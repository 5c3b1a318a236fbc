import { sleep } from 'app/core/async/sleep'
import type { News } from 'app/services/chat/backend/protocol'

type NewsEvent = News['events'][number]

/** A phone that missed more than so many events begins anew. */
const KEPT_EVENTS = 500

/** What happened in the channels of one person, for as many phones as that person has. */
export class NewsFeed {
  /** Cursors of an earlier start mean nothing here. */
  private readonly id = crypto.randomUUID()
  private events: NewsEvent[] = []
  private forgotten = 0
  /** Ends the waiting for the next event. */
  private next = new AbortController()

  /** Stands for everything up to now. */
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

  /** Null when nobody can tell any more what came after the cursor. */
  getAfter(cursor: string | null | undefined): readonly NewsEvent[] | null {
    const [id, count] = cursor?.split(':') ?? []
    const place = Number(count) - this.forgotten
    const isKnown = id === this.id && place >= 0 && place <= this.events.length
    return isKnown ? this.events.slice(place) : null
  }

  /** Until the next event, or until the time is over or whoever asked is gone. */
  waitForNext(milliseconds: number, signal?: AbortSignal) {
    const ends = signal ? [this.next.signal, signal] : [this.next.signal]
    return sleep(milliseconds, AbortSignal.any(ends))
  }
}
