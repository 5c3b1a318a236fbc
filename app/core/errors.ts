/** Turns anything that was thrown into an error. */
export function toError(thrown: unknown): Error {
  return thrown instanceof Error ? thrown : new Error(String(thrown))
}

/** Describes an error for log lines such as `failed, error=${describeError(error)}`. */
export function describeError(thrown: unknown): string {
  const { name, message } = toError(thrown)
  return `${name}, message=${message}`
}
