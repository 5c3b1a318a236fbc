/**
 * Translates between file extensions and content types in both directions. One table holds the
 * pairs, and the reverse table is derived from it, so a new pair is added only here. Both lookups
 * fall back to a generic value for anything unlisted.
 */
const typeByExtension: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  svg: 'image/svg+xml',
  pdf: 'application/pdf',
  csv: 'text/csv',
  txt: 'text/plain',
}

/**
 * `image/jpg` is an extra spelling that is accepted only in this direction: it gives `jpg`, as
 * `image/jpeg` does. If two extensions shared a type, the later one would win.
 */
const extensionByType: Readonly<Record<string, string>> = {
  'image/jpg': 'jpg',
  ...Object.fromEntries(
    Object.entries(typeByExtension).map(([extension, type]) => [type, extension]),
  ),
}

/**
 * The type has to match a key exactly, without parameters: `text/csv` gives `csv`, but `text/csv;
 * charset=utf-8` gives `dat`, as does null.
 */
export const extensionForContentType = (type: string | null) => extensionByType[type ?? ''] ?? 'dat'

/**
 * Without a slash, `lastIndexOf` returns -1, so the slice starts at 0 and the whole path is the
 * name.
 */
export const getFilename = (path: string) => path.slice(path.lastIndexOf('/') + 1)

export function contentTypeForPath(path: string) {
  // Take the name first, so that a dot in a directory doesn't count: `/logs.csv/readme` is looked
  // up as `readme` and gets the default type.
  const name = getFilename(path)
  return typeByExtension[name.slice(name.lastIndexOf('.') + 1)] ?? 'application/octet-stream'
}
