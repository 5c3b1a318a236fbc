import { withoutAccents } from './withoutAccents'

/** By which a place is found, however its name is written: "Montréal" and "St. Louis" are "montreal" and "st louis". */
export const toSearch = (name: string) =>
  withoutAccents(name)
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ' ')
    .replace(/\bsaint\b/g, 'st')
    .trim()
