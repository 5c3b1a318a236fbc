import { AsyncLocalStorage } from 'node:async_hooks'
import { onTestFinished, vi } from 'vitest'

/** What belongs to one phone alone, though all of them run in this process. */
export interface Surroundings {
  folder?: string
  /** How much its clock is ahead. */
  leadMs: number
}

const current = new AsyncLocalStorage<Surroundings | undefined>()

/** Whatever this begins happens on that phone, or on none. */
export const within = <T>(phone: Surroundings | undefined, action: () => T) =>
  current.run(phone, action)

/** Lets whoever calls the function later act on the phone that has made it. */
export function bind<A extends unknown[], R>(action: (...args: A) => R) {
  const phone = current.getStore()
  return (...args: A) => current.run(phone, action, ...args)
}

/** Gives each phone its own clock, and the caller the way to undo that. */
export function separateClocks() {
  const { Date: CommonDate } = globalThis
  const now = () => CommonDate.now() + (current.getStore()?.leadMs ?? 0)
  globalThis.Date = new Proxy(CommonDate, {
    construct: (_, args) => Reflect.construct(CommonDate, args.length > 0 ? args : [now()]),
    get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
  })
  return () => {
    globalThis.Date = CommonDate
  }
}

/** Until the end of the test, each phone has its own files and its own clock. Begins with the clock. */
export function separatePhones() {
  const { setInterval, setTimeout } = globalThis
  onTestFinished(separateClocks())
  vi.stubGlobal('setTimeout', (action: () => void, ms?: number) => setTimeout(bind(action), ms))
  vi.stubGlobal('setInterval', (action: () => void, ms?: number) => setInterval(bind(action), ms))

  const { env } = process
  process.env = new Proxy(env, {
    get: (target, name: string) =>
      (name === 'APP_DATA_FOLDER' && current.getStore()?.folder) || target[name],
    set: (target, name, value) => Reflect.set(target, name, value),
  })
  onTestFinished(() => {
    process.env = env
    vi.unstubAllGlobals()
  })
}
