/** Creates a table of constants whose values are their names. */
export function nameTable<const T extends string>(...names: T[]): { readonly [K in T]: K } {
  return Object.fromEntries(names.map(name => [name, name])) as { [K in T]: K }
}
