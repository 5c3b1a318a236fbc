import { withoutAccents } from './withoutAccents'

/** By which a place is found, however its name is written: "Montréal", "St. John's" and "Ft. Worth" are "montreal", "st johns" and "fort worth". */
export const toSearch = (name: string) =>
  withoutAccents(name)
    .toLowerCase()
    .replace(/['’]/g, '')
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
    .replace(/\bsaint\b/g, 'st')
    // At the end MT is Montana.
    .replace(/\bft /g, 'fort ')
    .replace(/\bmt /g, 'mount ')
