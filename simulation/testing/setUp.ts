import './temporal'
import { expect } from 'vitest'

// Temporal's values have no fields of their own, so `toMatchObject` would treat them all as equal.
expect.addEqualityTesters([
  (a: unknown, b: unknown) => {
    const [kind, other] = [findKind(a), findKind(b)]
    return kind || other ? kind === other && String(a) === String(b) : undefined
  },
])

const findKind = (value: unknown) => {
  const kind = Object.prototype.toString.call(value)
  return kind.startsWith('[object Temporal.') ? kind : null
}
