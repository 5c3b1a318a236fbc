import { host } from '../host'

// These use real time, even if a test has set another clock.
export const setTimeout = <T>(ms?: number, value?: T) =>
  new Promise<T | undefined>(resolve => host.setTimer(() => resolve(value), ms ?? 1, false))
