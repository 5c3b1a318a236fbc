import { withoutAccents } from './withoutAccents'

/**
 * Returns a place name in the form that searches compare, so that all its spellings match. For
 * example, "Montréal", "St. John's" and "Ft. Worth" become "montreal", "st johns" and "fort worth".
 */
export const toSearch = (name: string) =>
  withoutAccents(name)
    .toLowerCase()
    .replace(/['’]/g, '')
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
    .replace(/\bsaint\b/g, 'st')
    // At the end of a name, MT is Montana.
    .replace(/\bft /g, 'fort ')
    .replace(/\bmt /g, 'mount ')
