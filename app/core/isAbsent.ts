/**
 * Narrows a value to null or undefined, so `0`, `''` and `false` count as present.
 */
export const isAbsent = (value: unknown): value is null | undefined =>
  value === null || value === undefined
