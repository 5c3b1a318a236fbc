export { ReadOnlyField } from './ReadOnlyField'
export { SectionTitle } from './SectionTitle'
export { TripHeaderScreen } from './TripHeaderScreen'
