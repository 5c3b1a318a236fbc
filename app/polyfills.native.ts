// Installs Temporal only where the engine has none of its own.
import 'temporal-polyfill/global'
import { uuid } from 'expo-modules-core'

// Of `crypto`, which the phone's engine lacks, the application needs only this.
globalThis.crypto ??= { randomUUID: uuid.v4 } as Crypto

// Of the methods of lists that tsconfig.json allows, it lacks this one.
if (!('toSorted' in Array.prototype)) {
  Object.defineProperty(Array.prototype, 'toSorted', {
    value(this: unknown[], compare?: (a: unknown, b: unknown) => number) {
      return [...this].sort(compare)
    },
    writable: true,
    configurable: true,
  })
}
