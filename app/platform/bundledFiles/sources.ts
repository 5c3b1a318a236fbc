import geo from '../../../assets/geo.db'

/** By name, as the bundler knows them. */
export const sources: Record<string, number> = { 'geo.db': geo }
