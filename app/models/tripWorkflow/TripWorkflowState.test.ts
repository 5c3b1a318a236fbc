/*
 * Checks that broken chains and events that don't fit the trip are rejected, starting from a trip
 * that has just begun.
 */
import { createTripAfter, nextEvent } from 'simulation/testing/driverActions'
import { expect, test } from 'vitest'

const trip = createTripAfter('START TRIP')
const event = (hash: string, parentHash: string, type = 'TASK_COMPLETED') =>
  nextEvent(trip, { type, hash, parentHash, taskId: 't', routeId: 'r', waypointId: 'w' })

test.each([
  ['could not find event with hash=gap in lineage', [event('a', 'gap')]],
  ['follows itself', [event('a', 'b'), event('b', 'a')]],
  ['event specified with waypointId but waypoint is undefined', [event('a', '1')]],
  ['cannot complete a route with no started state', [event('a', '1', 'ROUTE_COMPLETED')]],
  ['could not find a reducer for event type=NEW', [event('a', '1', 'NEW')]],
])('invalid trip events are rejected: %s', (message, events) => {
  // `addEvents` only stores the events. The error comes from `checkout`, which walks the chain
  // back from "a" and then applies it.
  expect(() => trip.state!.addEvents(events).checkout('a')).toThrow(message)
})
