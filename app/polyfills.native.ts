// Installs Temporal only if the JavaScript engine doesn't have it.
import 'temporal-polyfill/global'
import { uuid } from 'expo-modules-core'

// The phone's engine has no `crypto`. This is the only function of it that the app needs.
globalThis.crypto ??= { randomUUID: uuid.v4 } as Crypto

// This is the only array method that tsconfig.json allows but the phone's engine lacks.
if (!('toSorted' in Array.prototype)) {
  Object.defineProperty(Array.prototype, 'toSorted', {
    value(this: unknown[], compare?: (a: unknown, b: unknown) => number) {
      return [...this].sort(compare)
    },
    writable: true,
    configurable: true,
  })
}
