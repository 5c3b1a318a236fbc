import { type Buffer, eventChannel } from './tasks'

/**
 * Notifies listeners of events. `Events` has a member for each event, with the type of its value.
 */
export class Emitter<Events extends object> {
  /** Never set. It lets the compiler infer the events. */
  readonly events?: Events
  private readonly listeners = new Map<keyof Events, Set<(value: never) => void>>()

  addListener<E extends keyof Events>(event: E, listener: (value: Events[E]) => void) {
    const listeners = this.listeners.get(event) ?? new Set()
    this.listeners.set(event, listeners.add(listener))
  }

  removeListener<E extends keyof Events>(event: E, listener: (value: Events[E]) => void) {
    this.listeners.get(event)?.delete(listener)
  }

  protected emit<E extends keyof Events>(event: E, value: Events[E]) {
    for (const listener of this.listeners.get(event) ?? []) listener(value as never)
  }
}

/** The part of an emitter that its listeners need. */
export type Listenable<Events extends object> = Pick<
  Emitter<Events>,
  'events' | 'addListener' | 'removeListener'
>

/** Adds a listener. Call the result to remove it. */
export function listen<Events extends object, E extends keyof Events>(
  emitter: Listenable<Events>,
  event: E,
  listener: (value: Events[E]) => void,
): () => void {
  emitter.addListener(event, listener)
  return () => emitter.removeListener(event, listener)
}

/** Returns a channel that keeps an event's values until a task takes them. */
export const eventChannelFromEmitter = <Events extends object, E extends keyof Events>(
  emitter: Listenable<Events>,
  event: E,
  buffer?: Buffer,
) => eventChannel<Events[E]>(emit => listen(emitter, event, emit), buffer)
