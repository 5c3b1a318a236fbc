/*
 * Creates trips, proposes new plans for them and tells the drivers. A new trip starts with version
 * 1 as its active plan. A later plan is stored beside it as the requested one, and the active plan
 * stays in force here. Both ways end in `saveTrip`, which stores the row before it notifies
 * anyone.
 */
import { assert } from 'app/core/assert'
import { Model } from 'app/models/RecordBase'
import { TripWorkflowStatus } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { testTripWorkflowConfigs } from 'simulation/testForms/testTripWorkflowConfigs'
import type { Call } from './Call'
import { planFuelStop } from './planFuelStop'
import { now } from './resolvers'
import type { DriverRow, TripConfigRow, TripRow } from './tables'

export interface NewTrip extends Partial<Pick<TripRow, 'should_start_at' | 'is_default'>> {
  payload?: object
}

/** Sends a trip to drivers of the same carrier. */
export function addTrip(
  call: Call,
  drivers: readonly DriverRow[],
  { payload, should_start_at = now(), is_default = false }: NewTrip,
) {
  const { db } = call
  // The list must not be empty. The first driver's carrier is used for the whole trip.
  const { carrier_id } = drivers[0]
  assert(carrier_id, 'the driver has no carrier')
  switchTripsOn(call, carrier_id)
  return saveTrip(call, {
    id: db.createId(),
    carrier_id,
    created_at: now(),
    should_start_at,
    status: is_default ? TripWorkflowStatus.Active : TripWorkflowStatus.Accepted,
    is_default,
    driver_ids: drivers.map(({ id }) => id),
    head_event_hash: null,
    requested_config: null,
    active_config: createConfig(1, payload ?? Model.serialize(testTripWorkflowConfigs.Config1)),
    events: [],
  })
}

/** Asks the drivers to continue with another plan. */
export function requestPlan(call: Call, trip: TripRow, payload?: object) {
  // The new version must exceed every version the trip has seen, including plans that now exist
  // only in its events. With 1 active, 2 requested and 3 in an event, the next is 4.
  const { active_config, events, requested_config } = trip
  const answered = events.map(event => (event.properties as { config?: TripConfigRow }).config)
  const versions = [active_config, requested_config, ...answered].map(plan => plan?.version ?? 0)
  const version = Math.max(...versions) + 1
  // Builds on the plan requested last, if there is one, so repeated requests add one stop after
  // another.
  const { payload: last } = (requested_config ?? active_config)!
  const plan = payload ?? planFuelStop({ version, payload: last as object })
  return saveTrip(call, { ...trip, requested_config: createConfig(version, plan) })
}

/** Saves the trip and notifies its drivers, except for the one who made the change. */
export function saveTrip(call: Call, trip: TripRow, except?: DriverRow) {
  const saved = call.db.trips.save(trip)
  for (const id of trip.driver_ids) {
    if (id !== except?.id) call.notifyDriver(call.db.drivers.get(id)!, 'TripWorkflow')
  }
  return saved
}

/**
 * Adds the feature once and raises the carrier's version. All drivers of the carrier hear of it,
 * not only those on the trip. If the feature is already there, nothing is saved or sent.
 */
function switchTripsOn(call: Call, carrierId: string) {
  const { db } = call
  const carrier = db.carriers.get(carrierId)!
  const feature = 'trip_workflow'
  if (carrier.feature_flags?.includes(feature)) return
  const feature_flags = [...(carrier.feature_flags ?? []), feature]
  db.carriers.save({ ...carrier, feature_flags, version: carrier.version + 1 })
  for (const driver of db.drivers.filter(({ carrier_id }) => carrier_id === carrierId))
    call.notifyDriver(driver, 'Carrier')
}

/** Leaves out the version of a plan that was copied from the app, because it would take effect. */
function createConfig(version: number, { version: _, ...payload }: { version?: unknown }) {
  return { created_at: now(), version, payload }
}
