import { Queue } from './Queue'
import type { Task } from './Task'
import type { Waiter } from './Waiter'

/** How many items a channel keeps until they are taken, and which ones if there are more. */
export interface Buffer {
  size: number
  keeps: 'newest' | 'oldest'
}

export const buffers = {
  sliding: (size: number): Buffer => ({ size, keeps: 'newest' }),
  dropping: (size: number): Buffer => ({ size, keeps: 'oldest' }),
  expanding: (): Buffer => ({ size: Number.POSITIVE_INFINITY, keeps: 'oldest' }),
}

/** Passes items to the tasks that take them. Closes when the task that opened it ends. */
export class Channel<T> {
  /** Unsubscribes from the source of the items. */
  disconnect?: () => void
  private isClosed = false
  private readonly items = new Queue<T>()
  private readonly waiters = new Set<Waiter<T>>()

  constructor(
    public owner: Task,
    private readonly buffer: Buffer,
  ) {
    owner.channels.add(this)
  }

  put(item: T) {
    if (this.isClosed) return
    const [waiter] = this.waiters
    if (waiter) return waiter.resume(item)
    if (this.items.length >= this.buffer.size) {
      if (this.buffer.keeps === 'oldest') return
      this.items.shift()
    }
    this.items.push(item)
  }

  /** Takes the next item. Remaining items can still be taken after the channel has closed. */
  take(waiter: Waiter<T>): () => void {
    if (this.items.length > 0) waiter.resume(this.items.shift() as T)
    else if (this.isClosed) waiter.fail(new Error('the channel is closed'))
    else this.waiters.add(waiter)
    return () => this.waiters.delete(waiter)
  }

  flush(): T[] {
    const items: T[] = []
    while (this.items.length > 0) items.push(this.items.shift() as T)
    return items
  }

  close() {
    if (this.isClosed) return
    this.isClosed = true
    this.owner.channels.delete(this)
    try {
      this.disconnect?.()
    } catch (error) {
      this.owner.runner.report(error, this.owner)
    }
    if (this.waiters.size === 0) return
    this.owner.runner.enter(() => {
      for (const waiter of this.waiters) waiter.fail(new Error('the channel is closed'))
    })
  }
}
