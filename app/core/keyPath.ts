/** Returns the value at a dotted path inside an object, or undefined if the path doesn't exist. */
export function getValueForKeyPath(object: unknown, path: string): unknown {
  // Empty steps are skipped.
  return path
    .split('.')
    .filter(Boolean)
    .reduce<unknown>((value, key) => (value as Record<string, unknown> | null)?.[key], object)
}

/** Sets the value at a dotted path inside an object. All objects along the path must exist. */
export function setValueForKeyPath<T extends object>(object: T, path: string, value: unknown): T {
  const end = path.lastIndexOf('.')
  const parent = end < 0 ? object : getValueForKeyPath(object, path.slice(0, end))
  ;(parent as Record<string, unknown>)[path.slice(end + 1)] = value
  return object
}
