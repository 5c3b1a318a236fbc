/**
 * Throws an error if the condition is false, so that the operation stops in a state that must not
 * occur.
 */
export function assert(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message)
}
