/** Returns only the named properties of an object. */
export function pick<T, K extends keyof T>(object: T, names: readonly K[]) {
  return Object.fromEntries(names.map(name => [name, object[name]])) as Pick<T, K>
}
