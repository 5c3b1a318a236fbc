import { formatPattern } from 'app/core/time/pattern'
import type { TripWorkflowWaypoint, TripWorkflowWaypointAddress } from './TripWorkflowWaypoint'

/** The title of a stop's card, by its marker. */
const titles = new Map([
  ['pickup', 'PICKUP'],
  ['dropoff', 'DROPOFF'],
  ['fuel', 'FUEL STOP'],
  ['dispatch', 'DISPATCH'],
  ['home', 'HOME'],
  ['other', 'OTHER'],
  ['nav', 'NAVIGATION'],
  ['relay_on', 'RELAY ON'],
  ['relay_off', 'RELAY OFF'],
  ['pretrip', 'PRE TRIP'],
])

export const getStopTitle = (stop: TripWorkflowWaypoint | undefined) =>
  titles.get(stop?.marker ?? '') ?? 'UNKNOWN'

export const getStopName = (stop: TripWorkflowWaypoint | null | undefined) =>
  stop?.address?.name || stop?.title || null

/** Leaves out missing parts and their commas. */
export const formatCity = ({ city, state, zipcode }: TripWorkflowWaypointAddress) =>
  join(', ', city, join(' ', state, zipcode))

export const formatAddress = (address: TripWorkflowWaypointAddress) =>
  join(', ', address.street, formatCity(address))

const join = (separator: string, ...parts: (string | null)[]) =>
  parts.filter(part => part?.trim()).join(separator)

/** Returns when the driver is expected, in the stop's time zone. */
export function describeAppointment(stop: TripWorkflowWaypoint, carrierZone: string) {
  const [earliest, latest] = [stop.minArrivalAt, stop.maxArrivalAt].map(
    time =>
      time && formatPattern(time.toZonedDateTimeISO(stop.getZone(carrierZone)), 'MM/DD/YY h:mma z'),
  )
  if (earliest && latest) return `Between ${earliest} and ${latest}`
  if (earliest) return `After ${earliest}`
  return latest ? `Before ${latest}` : null
}

/** Returns false for a mere point on the route, and for a stop that the plan doesn't describe. */
export const hasDetails = ({ marker }: TripWorkflowWaypoint) => Boolean(marker) && marker !== 'nav'
