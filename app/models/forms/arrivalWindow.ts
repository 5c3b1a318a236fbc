import type { FormValues } from 'app/core/forms'
import { formatPattern, parsePattern } from 'app/core/time/pattern'
import type { TripWorkflowWaypoint } from '../tripWorkflow/TripWorkflowWaypoint'
import type { ActiveForm } from './ActiveForm'
import type { FormElement } from './TripWorkflowForm'

export interface ArrivalQuestion {
  text: string
  /** The fields to clear if the driver doesn't want to continue with this time. */
  fields: readonly string[]
}

/**
 * Returns a question for the driver if the entered time is outside the stop's arrival window.
 * Returns null if it's within the window, or if the changed field isn't part of an arrival time.
 */
export function checkArrival(
  { pages, waypoint }: ActiveForm,
  changedField: string,
  values: FormValues,
  carrierZone: string,
): ArrivalQuestion | null {
  if (!waypoint) return null
  for (const { dateField, timeField, timeDescription } of listWarnings(
    pages.flatMap(page => page.elements),
  )) {
    const fields = [dateField, timeField]
    if (!fields.includes(changedField)) continue
    const [date, time] = fields.map(field => values[field])
    const window = date && time && describeWindow(waypoint, `${date}T${time}`, carrierZone)
    if (window) {
      const name = timeDescription?.trim() || 'date and time'
      return { fields, text: `The ${name} you entered, ${window}. Would you like to continue?` }
    }
  }
  return null
}

const listWarnings = (
  elements: readonly FormElement[],
): FormElement<'TimeWindowWarning'>['attributes'][] =>
  elements.flatMap(({ tagName, attributes, children }) =>
    tagName === 'TimeWindowWarning' ? [attributes] : listWarnings(children),
  )

const { compare } = Temporal.ZonedDateTime

/** Returns null for a time within the window. */
function describeWindow(waypoint: TripWorkflowWaypoint, time: string, carrierZone: string) {
  const { minArrivalAt, maxArrivalAt } = waypoint
  const zone = waypoint.getZone(carrierZone)
  const arrival = parsePattern(time, 'YYYY-MM-DDTHH:mm', zone)
  if (!arrival || !minArrivalAt || !maxArrivalAt) return null
  // The window includes the whole minute in which it starts or ends.
  const [earliest, latest] = [minArrivalAt, maxArrivalAt].map(bound =>
    bound.toZonedDateTimeISO(zone).round({ smallestUnit: 'minute', roundingMode: 'floor' }),
  )
  if (compare(earliest, arrival) <= 0 && compare(arrival, latest) <= 0) return null
  const [from, to] = [earliest, latest].map(bound => formatPattern(bound, 'MM/DD/YY h:mma z'))
  const entered = formatPattern(arrival, 'MM/DD/YY h:mma')
  return `${entered}, is outside the arrival time window for the stop, between ${from} and ${to}`
}
