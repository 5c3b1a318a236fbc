/** Returns the object's entries that have a value. */
export function omitAbsent(object: object): Record<string, unknown> {
  const entries = Object.entries(object)
  return Object.fromEntries(entries.filter(([, value]) => value != null))
}
