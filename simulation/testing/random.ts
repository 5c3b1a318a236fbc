export type Random = ReturnType<typeof createRandom>

/** Returns the same numbers for the same seed, so that failures can be reproduced. */
export function createRandom(seed: number) {
  let state = seed
  const next = () => {
    state = (state * 48271) % 2147483647
    return state / 2147483647
  }
  const number = (min: number, max: number) => min + Math.floor(next() * (max - min + 1))
  return { number, pick: <T>(items: readonly T[]) => items[number(0, items.length - 1)] }
}
