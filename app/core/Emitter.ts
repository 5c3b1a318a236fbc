import { type Buffer, eventChannel } from './tasks'

/** Tells its listeners what happens. `Events` has a member for each event, with what it brings. */
export class Emitter<Events extends object> {
  /** Never set: from here the compiler learns which events there are. */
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

/** An emitter as those see it who only listen. */
export type Listenable<Events extends object> = Pick<
  Emitter<Events>,
  'events' | 'addListener' | 'removeListener'
>

/** Listens until the result is called. */
export function listen<Events extends object, E extends keyof Events>(
  emitter: Listenable<Events>,
  event: E,
  listener: (value: Events[E]) => void,
): () => void {
  emitter.addListener(event, listener)
  return () => emitter.removeListener(event, listener)
}

/** Keeps what an event brings until a task takes it. */
export const eventChannelFromEmitter = <Events extends object, E extends keyof Events>(
  emitter: Listenable<Events>,
  event: E,
  buffer?: Buffer,
) => eventChannel<Events[E]>(emit => listen(emitter, event, emit), buffer)
