import { host } from '../host'

// These go by the real time, whatever clock a test has set.
export const setTimeout = <T>(ms?: number, value?: T) =>
  new Promise<T | undefined>(resolve => host.setTimer(() => resolve(value), ms ?? 1, false))
