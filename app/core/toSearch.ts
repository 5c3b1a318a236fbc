import { withoutAccents } from './withoutAccents'

const directions: Readonly<Record<string, string>> = {
  n: 'north',
  s: 'south',
  e: 'east',
  w: 'west',
}

/**
 * Returns a place name in the form that searches compare, so that all its spellings match. For
 * example, "Montréal", "St. John's" and "N. Ft. Myers" become "montreal", "st johns" and "north fort
 * myers". `assets/geo.db` stores this form, so run `tools/makePlaces.mjs` after a change.
 */
export const toSearch = (name: string) =>
  withoutAccents(name)
    .toLowerCase()
    .replace(/['’]/g, '')
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
    .replace(/^[nsew](?= )/, letter => directions[letter])
    .replace(/\b(sainte?|ste)\b/g, 'st')
    // At the end of a name, MT is Montana.
    .replace(/\bft /g, 'fort ')
    .replace(/\bmt /g, 'mount ')
