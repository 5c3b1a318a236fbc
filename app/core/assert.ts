/** Stops the operation with an error if the condition is false. */
export function assert(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Error(message)
}
