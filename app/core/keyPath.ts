/** Follows a dotted path from an object; undefined once a step finds nothing. */
export function getValueForKeyPath(object: unknown, path: string): unknown {
  // An empty step stays where it is.
  return path
    .split('.')
    .filter(Boolean)
    .reduce<unknown>((value, key) => (value as Record<string, unknown> | null)?.[key], object)
}

/** Sets the value at a dotted path inside an object; all objects on the way must be there. */
export function setValueForKeyPath<T extends object>(object: T, path: string, value: unknown): T {
  const end = path.lastIndexOf('.')
  const parent = end < 0 ? object : getValueForKeyPath(object, path.slice(0, end))
  ;(parent as Record<string, unknown>)[path.slice(end + 1)] = value
  return object
}
