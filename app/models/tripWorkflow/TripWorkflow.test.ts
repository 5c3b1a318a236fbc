/*
 * Follows trip data from the backend's form to the models and on to the navigation options. The
 * events are converted in both directions, whereas a workflow is only read, first as a
 * `BackendTripWorkflow` and then as the `TripWorkflow` that is stored. The last two tests cover
 * the conversion of routing properties and stops, mainly what happens to empty, missing and
 * unknown values.
 */
import { expect, test } from 'vitest'
import { BackendTripWorkflow, TripWorkflow } from './TripWorkflow'
import { TripWorkflowConfig } from './TripWorkflowConfig'
import { TripWorkflowEvent } from './TripWorkflowEvent'
import { TripWorkflowRoutingProperties } from './TripWorkflowRoutingProperties'
import { TripWorkflowWaypoint } from './TripWorkflowWaypoint'
import { TripStarted } from './tripWorkflowEventProperties'

const sent = {
  hash: 'h2',
  parent_hash: 'h1',
  merge_hash: null,
  created_at: '2024-03-10T12:00:00.000Z',
  task_id: null,
  route_id: 'r1',
  waypoint_id: 'w1',
  latitude: 41.5,
  longitude: -87.123456,
  vehicle_odometer: 12.5,
  type: 'TRIP_STARTED',
  properties: { config: { version: 2 } },
}
/**
 * The backend nests the plan's version, the author and the vehicle in objects. `fromBackend`
 * flattens them to single values.
 */
const received = {
  ...sent,
  config: { version: 2 },
  created_by: { id: 'u1' },
  vehicle: { id: 'v1' },
}

test('an event is sent to the backend as it was received, except for its author', () => {
  const event = TripWorkflowEvent.fromBackend(received)
  expect(event).toMatchObject({ id: null, createdBy: 'u1', loggerRemoteId: null })
  // The nested version comes back as `config_version`, and the missing logger as null. `toEqual`
  // would also fail if the local ids or `created_by` were still in the result.
  const data = { ...sent, config_version: 2, logger_id: null, vehicle_id: 'v1' }
  expect(event.toBackend()).toEqual(data)
  // The database columns hold the position as text.
  const row = { ...event, createdAt: sent.created_at, properties: null, latitude: '41.5' }
  expect(TripWorkflowEvent.fromRow(row).latitude).toBe(41.5)
  // The event that starts a trip carries a plan in its properties, which `withState` uses when the
  // version differs.
  expect(TripStarted.fromProperties(event.properties!).config.version).toBe(2)
})

test('a workflow is read with its drivers, plans and events', () => {
  const workflow = BackendTripWorkflow.fromBackend({
    id: 't1',
    status: 'ACCEPTED',
    head_event_hash: 'h2',
    drivers: [{ status: 'ACCEPTED', driver: { id: 'u1', first_name: 'Ann' } }],
    active_config: { version: 2, payload: { tasks: [{ id: 'a' }], waypoints: [{ id: 'w1' }] } },
    events: [received],
  })
  expect(workflow).toMatchObject({ requestedConfig: null, events: [{ hash: 'h2' }] })

  const stored = TripWorkflow.fromBackend(workflow)
  expect(stored).toMatchObject({
    remoteId: 't1',
    remoteEventHash: 'h2',
    localEventHash: null,
    drivers: [{ remoteId: 'u1', firstName: 'Ann', status: 'ACCEPTED' }],
    config: { version: 2 },
  })
  // Ids are compared exactly, so "W1" doesn't find "w1". The plan has no route plan, so looking
  // for a route gives undefined instead of throwing.
  expect(stored.config.findTask('a')?.id).toBe('a')
  expect(stored.config.findWaypoint('W1')).toBeUndefined()
  expect(stored.config.findRoute('r1')).toBeUndefined()
  // A version inside the payload wins over the one beside it.
  expect(TripWorkflowConfig.fromBackend({ version: 3, payload: { version: 4 } }).version).toBe(4)
})

// Each row has the carrier's properties, the base options and the expected result. An undefined
// base selects the default, `metric: false`. In the last row, the unknown vehicle type leaves the
// base's bus in place, but unknown hazmat and toll terms get a fallback value.
test.each([
  [{}, undefined, { metric: false }],
  [{ rigHeight: 13.5 }, { metric: true }, { metric: true, vehicleHeight: 13.5 }],
  [
    { vehicleType: 'tractor', ferries: false, hazmat: 'corrosive', tollRoadsMode: 'allowed' },
    {},
    {
      vehicleType: 'vehicleTypeTruckHeavy',
      ferriesDiscouraged: true,
      hazmatType: 'hazmatTypeCaustic',
      tollRoadUsage: 'tollRoadsNoRestriction',
    },
  ],
  [
    { vehicleType: 'new', hazmat: 'new', tollRoadsMode: 'new' },
    { vehicleType: 'vehicleTypeBus' },
    {
      vehicleType: 'vehicleTypeBus',
      hazmatType: 'hazmatTypeGeneral',
      tollRoadUsage: 'tollRoadsIfNecessary',
    },
  ],
])('the routing properties %j are converted to route options', (values, base, options) => {
  expect(new TripWorkflowRoutingProperties(values).toMapBridge(base)).toEqual(options)
})

test('a waypoint is converted to a stop for the navigation', () => {
  const waypoint = TripWorkflowConfig.fromBackend({
    version: 1,
    payload: {
      waypoints: [
        {
          id: 'w1',
          title: '',
          location: { latitude: 41.5, longitude: -87.5 },
          address: { city: 'Gary', zipcode: '46402' },
          dispatch_notes: '',
          customer_notes: 'Ring twice',
        },
      ],
    },
  }).waypoints[0]
  // The empty title is replaced by the id, and the empty dispatch notes by the customer's notes.
  expect(waypoint.toMapBridge()).toEqual({
    name: 'w1',
    id: 'w1',
    latitude: 41.5,
    longitude: -87.5,
    city: 'Gary',
    zip: '46402',
    note: 'Ring twice',
  })
  // Without a location and an address, their keys are left out, but `note` stays as null.
  expect(new TripWorkflowWaypoint({ id: 'w2' }).toMapBridge()).toEqual({
    name: 'w2',
    id: 'w2',
    note: null,
  })
})
