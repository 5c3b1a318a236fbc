/** Anything can be thrown; this makes an error of it. */
export function toError(thrown: unknown): Error {
  return thrown instanceof Error ? thrown : new Error(String(thrown))
}

/** For log lines such as `failed, error=${describeError(error)}`. */
export function describeError(thrown: unknown): string {
  const { name, message } = toError(thrown)
  return `${name}, message=${message}`
}
