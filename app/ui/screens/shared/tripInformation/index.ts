export { ReadOnlyField } from './ReadOnlyField'
export { SectionTitle } from './SectionTitle'
export { SwitchRow } from './SwitchRow'
export { TripHeaderScreen } from './TripHeaderScreen'
