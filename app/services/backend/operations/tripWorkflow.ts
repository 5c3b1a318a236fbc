/*
 * Reads trip workflows, saves their events and answers requests to the driver. Summaries and
 * changes each have two fixed queries, one with events and one without, and an option of the
 * exported method picks between them. Both variants return a plain `events` array, so callers
 * handle a single shape. The field sets build on each other: a summary describes the active state
 * of a workflow, while the changes carry its requested configuration and can be limited to the
 * events after a known hash.
 */
import type { HttpClient } from '../HttpClient'
import { mutation, query } from '../operation'
import {
  type Answer,
  decimal,
  flag,
  integer,
  list,
  node,
  nodes,
  object,
  on,
  optional,
  record,
  text,
} from '../selection'
import { driverSummaryFields } from './driver'

/**
 * Summaries, changes and the pending list all include these fields, so an addition here reaches
 * each of those requests.
 */
const workflowFields = {
  id: text,
  status: text,
  ...optional({ created_at: text, should_start_at: text }),
}

/**
 * Only the version and the payload are required. The payload is read as a record, and its contents
 * aren't described here.
 */
const configFields = { ...optional({ created_at: text }), version: integer, payload: record }

/**
 * The field sets below use this constant in shorthand, so its name is also the name of the field
 * in the request. Renaming it would change the queries.
 */
const drivers = list(optional({ status: text, driver: object(driverSummaryFields) }))

/**
 * An event needs only its hash and its type. Everything else is optional, so code that reads
 * events must cope with a missing parent, position or author.
 */
const eventFields = {
  hash: text,
  ...optional({
    parent_hash: text,
    merge_hash: text,
    config: object({ version: integer }),
    latitude: decimal,
    longitude: decimal,
    created_at: text,
    created_by: object({ id: text }),
    task_id: text,
    waypoint_id: text,
    route_id: text,
    logger: object({ id: text }),
    vehicle: object({ id: text }),
    vehicle_odometer: decimal,
  }),
  type: text,
  ...optional({ properties: record }),
}

const summaryFields = {
  ...workflowFields,
  ...optional({
    is_default: flag,
    head_event_hash: text,
    drivers,
    active_config: object(configFields),
  }),
}

/**
 * Unlike a summary, this has `requested_config` instead of `active_config`, and leaves out the
 * drivers and `is_default`.
 */
const changesFields = {
  ...workflowFields,
  ...optional({ head_event_hash: text, requested_config: object(configFields) }),
}

interface EventOptions {
  includeEvents?: boolean
}

const getSummary = query(
  '$node_id: ID!',
  { node: node('TripWorkflow', 'id: $node_id', summaryFields) },
  async (ask, accessToken: string, workflowId: string) => {
    const { node } = await ask(accessToken, { node_id: workflowId })
    return withoutEvents(node)
  },
)

const getSummaryWithEvents = query(
  '$node_id: ID!',
  { node: node('TripWorkflow', 'id: $node_id', { ...summaryFields, events: nodes(eventFields) }) },
  async (ask, accessToken: string, workflowId: string) => {
    const { node } = await ask(accessToken, { node_id: workflowId })
    // `events` must come after the spread, so that the plain array replaces the object that wraps
    // it in `nodes`.
    return { ...node, events: node.events.nodes }
  },
)

const getChanges = query(
  '$node_id: ID!',
  { node: node('TripWorkflow', 'id: $node_id', changesFields) },
  async (ask, accessToken: string, workflowId: string, sinceHash: string | null) => {
    const { node } = await ask(accessToken, { node_id: workflowId, since_event_hash: sinceHash })
    return withoutEvents(node)
  },
)

/**
 * `$since_event_hash` is nullable, so a null `sinceHash` is valid when the caller has no event to
 * start from.
 */
const getChangesWithEvents = query(
  '$node_id: ID!, $since_event_hash: String',
  {
    node: node('TripWorkflow', 'id: $node_id', {
      ...changesFields,
      events: nodes(eventFields, 'events(since_hash: $since_event_hash)'),
    }),
  },
  async (ask, accessToken: string, workflowId: string, sinceHash: string | null) => {
    const { node } = await ask(accessToken, { node_id: workflowId, since_event_hash: sinceHash })
    return { ...node, events: node.events.nodes }
  },
)

export const tripWorkflowOperations = {
  getTripWorkflowSummaries: query(
    '',
    {
      viewer: on('Driver', {
        pending_trip_workflows: nodes({
          ...workflowFields,
          ...optional({ active_config: object(configFields), drivers }),
        }),
        ...optional({
          active_trip_workflow: object({ id: text }),
          default_trip_workflow: object({ id: text }),
        }),
      }),
    },
    async (ask, accessToken: string) => {
      const { viewer } = await ask(accessToken, {})
      // Both IDs are optional in the answer. The fallback turns a missing workflow into null, so
      // callers never get undefined.
      return {
        pendingTripWorkflows: viewer.pending_trip_workflows.nodes.map(withoutEvents),
        activeTripWorkflowId: viewer.active_trip_workflow?.id ?? null,
        defaultTripWorkflowId: viewer.default_trip_workflow?.id ?? null,
      }
    },
  ),

  // The options and `includeEvents` have separate defaults, so leaving out the argument, passing
  // `{}` and passing an undefined flag all request the events.
  getTripWorkflowSummaryById: (
    client: HttpClient,
    accessToken: string,
    workflowId: string,
    { includeEvents = true }: EventOptions = {},
  ) => (includeEvents ? getSummaryWithEvents : getSummary)(client, accessToken, workflowId),

  /** Returns the events after the one with the hash. */
  getTripWorkflowChangesById: (
    client: HttpClient,
    accessToken: string,
    workflowId: string,
    sinceHash: string | null,
    { includeEvents = true }: EventOptions = {},
  ) =>
    (includeEvents ? getChangesWithEvents : getChanges)(client, accessToken, workflowId, sinceHash),

  /** `events` must have parents before their children. Returns the status of the workflow. */
  saveTripWorkflowEvents: mutation(
    'save_trip_workflow_events',
    'SaveTripWorkflowEventsInput',
    { workflow: object({ status: text }) },
    async (
      send,
      accessToken: string,
      workflowId: string,
      headHash: string | null,
      events: readonly object[],
    ) => {
      const input = { workflow_id: workflowId, head_event_hash: headHash, events }
      const { workflow } = await send(accessToken, input)
      return workflow.status
    },
  ),

  respondToTripWorkflowRequest: mutation(
    'respond_to_trip_workflow_request',
    'RespondToTripWorkflowRequestInput',
    { workflow: object({ status: text }) },
    async (
      send,
      accessToken: string,
      workflowId: string,
      accepted: boolean,
      comment: string | null,
    ) => {
      const { workflow } = await send(accessToken, { workflow_id: workflowId, accepted, comment })
      return workflow.status
    },
  ),
}

/**
 * Adds an empty `events` array, typed like the real one, so that a result without events has the
 * same shape as one with them. An empty array therefore doesn't tell a caller whether there are no
 * events or they weren't requested. Each call creates its own array and a shallow copy, so results
 * don't share a list.
 */
function withoutEvents<T>(workflow: T) {
  const events: Answer<typeof eventFields>[] = []
  return { ...workflow, events }
}
