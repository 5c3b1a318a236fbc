/*
 * Answers the app's requests about trips. A trip holds its events as a graph linked by hashes,
 * with a head that names the latest one. Saving events checks that they continue this graph,
 * appends them and replays them over the trip to get its new status and plans. Queries read the
 * same rows, and can leave out the events that the phone already has.
 */
import { BackendError } from 'app/models/BackendError'
import {
  TripWorkflowEventTypes,
  TripWorkflowStatus,
} from 'app/models/tripWorkflow/tripWorkflowConstants'
import type { Call } from './Call'
import { saveTrip } from './dispatchTrips'
import { nodes, type Subject } from './resolvers'
import type { DriverRow, TripConfigRow, TripEventRow, TripRow } from './tables'

const { Accepted, Active, Completed, Rejected, Requested } = TripWorkflowStatus

export const trips = {
  mutations: {
    save_trip_workflow_events(input: SaveEventsInput, call) {
      const trip = requireTrip(input.workflow_id, call)
      const known = new Set(trip.events.map(event => event.hash))
      // If its response was lost, the phone sends events again that are already stored.
      const events = input.events.filter(event => !known.has(event.hash))
      // Both checks run before anything is stored, so a rejected batch leaves the trip as it was.
      requireContinuation(trip, events, input.head_event_hash)
      requirePhotos(events, call)
      const driver = call.driver()
      // The author is the driver who is logged in, whatever the input says.
      const added = events.map(event => ({ ...event, created_by: driver.id }))
      const saved = { ...trip, events: [...trip.events, ...added] }
      const { head_event_hash } = input
      // Only the added events are replayed, so an event that is sent twice takes effect once. The
      // head is set even if no event is new.
      const workflow = { ...added.reduce(follow, saved), head_event_hash }
      return { workflow: saveTrip(call, workflow, driver) }
    },

    respond_to_trip_workflow_request(input: { workflow_id: string; accepted: boolean }, call) {
      const trip = requireTrip(input.workflow_id, call)
      // A request can be answered once. After that the status has changed, and a second answer is
      // stale.
      if (trip.status !== Requested) throw new BackendError(BackendError.StaleOperation)
      const status = input.accepted ? Accepted : Rejected
      return { workflow: call.db.trips.save({ ...trip, status }) }
    },
  },

  types: {
    Driver: {
      pending_trip_workflows: (driver: DriverRow, _: object, call) =>
        nodes(
          getTrips(driver, call).filter(
            trip =>
              !trip.is_default && [Accepted, Requested].some(status => status === trip.status),
          ),
        ),
      active_trip_workflow: (driver: DriverRow, _: object, call) =>
        getTrips(driver, call).find(trip => !trip.is_default && trip.status === Active),
      default_trip_workflow: (driver: DriverRow, _: object, call) =>
        getTrips(driver, call).find(trip => trip.is_default),
    },
    TripWorkflow: {
      // The status belongs to the trip, so all of its drivers get the same one.
      drivers: ({ driver_ids, status }: TripRow, _: object, { db }) =>
        driver_ids.map(id => ({ status, driver: db.drivers.get(id) })),
      // For a chain a, b, c and the hash of b, only c is returned. Without a hash, or with an
      // unknown one, nothing counts as known and all events are returned.
      events({ events }: TripRow, { since_hash }: { since_hash?: string | null }) {
        const known = findAncestors(events, since_hash)
        return nodes(events.filter(event => !known.has(event.hash)))
      },
    },
    TripWorkflowEvent: {
      // Compares with null because version 0 would also be falsy.
      config: ({ config_version: version }: TripEventRow) => (version == null ? null : { version }),
      created_by: ({ created_by }: TripEventRow) => refer(created_by),
      logger: ({ logger_id }: TripEventRow) => refer(logger_id),
      vehicle: ({ vehicle_id }: TripEventRow) => refer(vehicle_id),
    },
  },
} satisfies Subject

/**
 * Returns just the ID in an object, or null if there is none. Nothing is looked up.
 */
export const refer = (id: string | null | undefined) => (id ? { id } : null)

const getTrips = ({ id }: DriverRow, { db }: Call) =>
  db.trips.filter(trip => trip.driver_ids.includes(id))

/**
 * A trip of other drivers fails with the same error as one that doesn't exist.
 */
function requireTrip(id: string, call: Call) {
  const trip = call.db.trips.get(id)
  if (!trip?.driver_ids.includes(call.driver().id))
    throw new BackendError(BackendError.NodeNotFound)
  return trip
}

/** Fails unless the new head descends from the current one and every event has its parent. */
function requireContinuation(trip: TripRow, events: readonly NewEvent[], head: string | null) {
  // New events may refer to stored ones and to each other, so both are searched together.
  const all = [...trip.events, ...events]
  const hashes = new Set(all.map(event => event.hash))
  const isComplete = [
    head,
    ...events.flatMap(event => [event.parent_hash, event.merge_hash]),
  ].every(hash => !hash || hashes.has(hash))
  // If the head is b and the phone adds c after a, then c alone is stale, because b isn't among
  // its ancestors. It passes together with an event d that has the parent b, merges c and becomes
  // the head.
  const ancestors = findAncestors(all, head)
  if (!isComplete || (trip.head_event_hash && !ancestors.has(trip.head_event_hash)))
    throw new BackendError(BackendError.StaleOperation)
}

/** Fails if a form refers to a photo that hasn't arrived. Photos are sent before the form. */
function requirePhotos(events: readonly Pick<TripEventRow, 'properties'>[], { db }: Call) {
  const answers = events.flatMap(({ properties }) => (properties as Form | null)?.responses ?? [])
  // A file question without an answer is accepted. Only an answer has to name a stored file.
  const isComplete = answers.every(
    ({ type, value }) => type !== 'file' || !value || db.files.get(value.id ?? ''),
  )
  if (!isComplete) throw new BackendError(BackendError.ValidationError)
}

interface Form {
  responses?: readonly { type: string; value: { id?: string } | null }[]
}

/** Returns the hashes of an event and of all events before it. */
function findAncestors(events: readonly NewEvent[], hash: string | null | undefined) {
  // Includes the event itself. Null gets in as well, from events without a parent or merge, but
  // matches no event.
  const found = new Set([hash])
  // One pass from the end is enough because parents come before their children: by the time an
  // event is reached, all its descendants have been seen. In another order, ancestors would be
  // missed.
  for (const event of [...events].reverse()) {
    if (found.has(event.hash)) found.add(event.parent_hash).add(event.merge_hash)
  }
  return found
}

/** Returns the trip after the event. */
function follow(trip: TripRow, { type, properties, created_at }: TripEventRow): TripRow {
  const { CONFIG_ACCEPTED, CONFIG_REJECTED, TRIP_COMPLETED } = TripWorkflowEventTypes
  if (type === CONFIG_REJECTED || type === CONFIG_ACCEPTED) {
    // All fields of the plan except its version become the payload.
    const { version, ...payload } = (properties as { config: TripConfigRow }).config
    // A newer plan may be waiting for its answer by now.
    const isAnswered = trip.requested_config?.version === version
    const requested_config = isAnswered ? null : trip.requested_config
    const plan = { created_at, version, payload }
    // A rejected plan leaves the current one in force.
    const active_config = type === CONFIG_ACCEPTED ? plan : trip.active_config
    return { ...trip, requested_config, active_config }
  }
  if (type === TRIP_COMPLETED && trip.status === Active) return { ...trip, status: Completed }
  // The first event that isn't an answer to a plan starts an accepted trip. Answers have returned
  // above, so they don't start it.
  return trip.status === Accepted ? { ...trip, status: Active } : trip
}

/**
 * The links are all that the graph checks need, so stored and incoming events both fit.
 */
type NewEvent = Pick<TripEventRow, 'hash' | 'parent_hash' | 'merge_hash'>

interface SaveEventsInput {
  workflow_id: string
  head_event_hash: string | null
  events: Omit<TripEventRow, 'created_by'>[]
}
