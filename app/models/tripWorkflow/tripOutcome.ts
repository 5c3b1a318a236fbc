import { assert } from 'app/core/assert'
import { isBefore } from 'app/core/time/instant'
import type { TripWorkflowEvent } from './TripWorkflowEvent'
import { TripWorkflowEventTypes } from './tripWorkflowConstants'

/** The combined outcome of a trip's events, up to one of them. */
export interface TripOutcome {
  /** The latest event that counts. */
  readonly sourceEventHash: string | null
  readonly startedAt: Temporal.Instant | null
  readonly completedAt: Temporal.Instant | null
  /** The event that contains the current plan. */
  readonly configEvent: TripWorkflowEvent | null
  readonly routes: ReadonlyMap<string, RouteState>
  /** The key is null for the place where the trip started, because it has no waypoint. */
  readonly waypoints: ReadonlyMap<string | null, WaypointState>
  /** The first event that completed or skipped each task, by `taskKey`. */
  readonly tasks: ReadonlyMap<string, TripWorkflowEvent>
}

interface RouteState {
  /**
   * Times by the place of departure, which changes if a new plan inserts a stop before the route.
   */
  readonly departures: ReadonlyMap<string | null, Temporal.Instant>
  readonly completedAt: Temporal.Instant | null
}

interface WaypointState {
  readonly arrivedAt: Temporal.Instant | null
  /** Null again once the truck has come back. */
  readonly departedAt: Temporal.Instant | null
  /** The truck has left and not arrived anywhere since. */
  readonly isOnTheRoad: boolean
}

export const emptyOutcome: TripOutcome = {
  sourceEventHash: null,
  startedAt: null,
  completedAt: null,
  configEvent: null,
  routes: new Map(),
  waypoints: new Map(),
  tasks: new Map(),
}

/** Returns a key for a task at a stop, because a task can be done at each stop that asks for it. */
export const taskKey = (taskId: string, waypointId: string | null) =>
  JSON.stringify([taskId, waypointId])

/** Applies events. Each one has to come after those that it follows. */
export function applyEvents(
  outcome: TripOutcome,
  events: readonly TripWorkflowEvent[],
): TripOutcome {
  // Copy only once for all events, because a copy for each one makes long trips slow.
  const draft: Draft = {
    ...outcome,
    routes: new Map(outcome.routes),
    waypoints: new Map(outcome.waypoints),
    tasks: new Map(outcome.tasks),
  }
  for (const event of events) {
    const step = steps[event.type]
    assert(step, `could not find a reducer for event type=${event.type}`)
    // A chain with a start of its own isn't part of this trip.
    assert(
      event.parentHash !== null || draft.sourceEventHash === null,
      `attempted to apply event=${event.hash} out of order, state.sourceEventHash=${draft.sourceEventHash} and event.parentHash=${event.parentHash}`,
    )
    step(draft, event)
    draft.sourceEventHash = event.hash
  }
  return draft
}

interface Draft extends Writable<Omit<TripOutcome, 'routes' | 'waypoints' | 'tasks'>> {
  readonly routes: Map<string, RouteState>
  readonly waypoints: Map<string | null, WaypointState>
  readonly tasks: Map<string, TripWorkflowEvent>
}

type Writable<T> = { -readonly [K in keyof T]: T[K] }
type Step = (draft: Draft, event: TripWorkflowEvent) => void

const steps: Record<string, Step | undefined> = {
  [TripWorkflowEventTypes.TRIP_STARTED](draft, event) {
    draft.startedAt = earlier(draft.startedAt, event.createdAt)
    takeConfig(draft, event)
  },
  [TripWorkflowEventTypes.TRIP_COMPLETED](draft, { createdAt }) {
    draft.completedAt = later(draft.completedAt, createdAt)
  },
  [TripWorkflowEventTypes.CONFIG_ACCEPTED]: takeConfig,
  [TripWorkflowEventTypes.CONFIG_REJECTED]: () => {},
  [TripWorkflowEventTypes.ROUTE_STARTED]({ routes, waypoints }, event) {
    const { routeId, waypointId, createdAt } = event
    assert(routeId, 'ROUTE_STARTED must define routeId')
    const { departures = new Map(), completedAt = null } = routes.get(routeId) ?? {}
    const startedAt = earlier(departures.get(waypointId), createdAt)
    routes.set(routeId, {
      departures: new Map(departures).set(waypointId, startedAt),
      completedAt,
    })
    const waypoint = waypoints.get(waypointId)
    waypoints.set(waypointId, {
      arrivedAt: waypoint?.arrivedAt ?? null,
      departedAt: later(waypoint?.departedAt, createdAt),
      // Two drivers can report the same departure, and the second report can come after the
      // arrival.
      isOnTheRoad: completedAt === null || (waypoint?.isOnTheRoad ?? false),
    })
  },
  [TripWorkflowEventTypes.ROUTE_COMPLETED]({ routes, waypoints }, event) {
    const { routeId, waypointId, createdAt } = event
    assert(waypointId, 'ROUTE_COMPLETED must define waypointId')
    assert(routeId, 'ROUTE_COMPLETED must define routeId')
    const route = routes.get(routeId)
    assert(route, 'cannot complete a route with no started state')
    routes.set(routeId, { ...route, completedAt: earlier(route.completedAt, createdAt) })
    const waypoint = waypoints.get(waypointId)
    const arrivedAt = earlier(waypoint?.arrivedAt, createdAt)
    // Two drivers can report the same arrival, and the second report can come after the next
    // departure.
    if (route.completedAt) {
      const { departedAt = null, isOnTheRoad = false } = waypoint ?? {}
      waypoints.set(waypointId, { arrivedAt, departedAt, isOnTheRoad })
      return
    }
    for (const place of route.departures.keys()) {
      waypoints.set(place, { ...waypoints.get(place)!, isOnTheRoad: false })
    }
    waypoints.set(waypointId, { arrivedAt, departedAt: null, isOnTheRoad: false })
  },
  [TripWorkflowEventTypes.TASK_COMPLETED]: endTask,
  [TripWorkflowEventTypes.TASK_SKIPPED]: endTask,
  // The events of the merged chain have already been applied.
  [TripWorkflowEventTypes.MERGE_EVENTS](_, { mergeHash }) {
    assert(mergeHash, 'MERGE_EVENTS must define mergeHash')
  },
}

function takeConfig(draft: Draft, event: TripWorkflowEvent) {
  const { configVersion, properties, type } = event
  const config = properties?.config as { version: number } | undefined
  assert(configVersion === config?.version, `${type} configVersion must match embedded config`)
  if (configVersion > (draft.configEvent?.configVersion ?? -Infinity)) draft.configEvent = event
}

function endTask({ tasks, waypoints }: Draft, event: TripWorkflowEvent) {
  const { taskId, waypointId, type } = event
  assert(taskId, `${type} must define taskId`)
  assert(
    waypointId === null || waypoints.has(waypointId),
    'event specified with waypointId but waypoint is undefined',
  )
  const key = taskKey(taskId, waypointId)
  if (!tasks.has(key)) tasks.set(key, event)
}

type Time = Temporal.Instant | null | undefined

const earlier = (known: Time, time: Temporal.Instant) =>
  known && isBefore(known, time) ? known : time
const later = (known: Time, time: Temporal.Instant) =>
  known && isBefore(time, known) ? known : time
