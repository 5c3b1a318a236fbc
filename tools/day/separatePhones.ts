import { AsyncLocalStorage } from 'node:async_hooks'
import { onTestFinished, vi } from 'vitest'

/** What each phone has of its own, although all phones run in this process. */
export interface Surroundings {
  folder?: string
  /** How many milliseconds the phone's clock is ahead. */
  leadMs: number
}

const current = new AsyncLocalStorage<Surroundings | undefined>()

/** Runs an action on a phone, or on none. Everything that it starts belongs to the same phone. */
export const within = <T>(phone: Surroundings | undefined, action: () => T) =>
  current.run(phone, action)

/** Returns a function that always runs on the current phone, no matter who calls it. */
export function bind<A extends unknown[], R>(action: (...args: A) => R) {
  const phone = current.getStore()
  return (...args: A) => current.run(phone, action, ...args)
}

/** Gives each phone its own clock. Returns a function that undoes this. */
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

/** Gives each phone its own files and clock until the end of the test. Fake the clock first. */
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
