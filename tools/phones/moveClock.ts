const TrueDate = Date

/** Sets the clock of this process ahead by a number of minutes. */
export function moveClock(minutes: number) {
  const now = () => TrueDate.now() + 60_000 * minutes
  globalThis.Date = new Proxy(TrueDate, {
    construct: (_, args) => Reflect.construct(TrueDate, args.length > 0 ? args : [now()]),
    get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
  })
}
