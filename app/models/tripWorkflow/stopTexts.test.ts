/*
 * Checks the texts for a stop's appointment and address, above all how they cope with missing
 * parts.
 */
import { expect, test } from 'vitest'
import { describeAppointment, formatAddress } from './stopTexts'
import { TripWorkflowWaypoint, TripWorkflowWaypointAddress } from './TripWorkflowWaypoint'

/**
 * These times lie on both sides of the change to daylight saving time in US/Central, where 2:00am
 * CST becomes 3:00am CDT. One text therefore has to show two different offsets.
 */
const earliest = '2024-03-10T05:30Z'
const latest = '2024-03-10T08:00Z'

test.each([
  [earliest, latest, 'US/Central', 'Between 03/09/24 11:30pm CST and 03/10/24 3:00am CDT'],
  [earliest, null, null, 'After 03/09/24 9:30pm PST'],
  [null, latest, 'Mars/Base', 'Before 03/10/24 12:00am PST'],
  [null, null, 'US/Central', null],
])(
  'an appointment from %s to %s at a stop in the zone %s is shown in local time',
  (from, to, timezone, text) => {
    const [minArrivalAt, maxArrivalAt] = [from, to].map(time =>
      time === null ? null : Temporal.Instant.from(time),
    )
    const stop = new TripWorkflowWaypoint({ id: 'a', timezone, minArrivalAt, maxArrivalAt })
    // The carrier's zone has to step in both for a stop without a zone and for one with an unknown
    // zone such as Mars/Base.
    expect(describeAppointment(stop, 'US/Pacific')).toBe(text)
  },
)

test.each([
  [
    { street: '1 Main St', city: 'Liberty', state: 'MO', zipcode: '64068' },
    '1 Main St, Liberty, MO 64068',
  ],
  [{ city: 'Liberty', zipcode: '64068' }, 'Liberty, 64068'],
  [{ street: '1 Main St', city: '', state: 'MO' }, '1 Main St, MO'],
  [{}, ''],
])('the address %o is shown without its missing parts', (parts, text) => {
  expect(formatAddress(new TripWorkflowWaypointAddress(parts))).toBe(text)
})
