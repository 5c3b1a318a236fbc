/**
 * Imitates Node's EventEmitter with one list of listeners per event. Adding or removing a listener
 * stores a new list instead of changing the old one, so `emit` finishes with the listeners it
 * started with, even if some remove themselves on the way.
 */
type Listener = (...args: unknown[]) => void

export class EventEmitter {
  readonly #listeners = new Map<string, Listener[]>()

  on(event: string, listener: Listener) {
    this.#listeners.set(event, [...(this.#listeners.get(event) ?? []), listener])
    return this
  }

  once(event: string, listener: Listener) {
    const wrapped: Listener = (...args) => {
      // Removed before the call, so that a listener that emits the same event isn't called again.
      this.off(event, wrapped)
      listener(...args)
    }
    return this.on(event, wrapped)
  }

  off(event: string, listener: Listener) {
    const others = this.#listeners.get(event)?.filter(other => other !== listener)
    if (others) this.#listeners.set(event, others)
    return this
  }

  emit(event: string, ...args: unknown[]) {
    const listeners = this.#listeners.get(event) ?? []
    for (const listener of listeners) listener.apply(this, args)
    return listeners.length > 0
  }

  addListener = this.on
  removeListener = this.off

  removeAllListeners() {
    this.#listeners.clear()
    return this
  }

  listenerCount = (event: string) => this.#listeners.get(event)?.length ?? 0
}

/**
 * Resolves with all arguments of the event as an array.
 */
export const once = (emitter: EventEmitter, event: string) =>
  new Promise(resolve => emitter.once(event, (...args) => resolve(args)))

export default EventEmitter
