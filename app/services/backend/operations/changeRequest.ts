/*
 * Reads requests to change a driver's daily logs and offers driving time to a co-driver. The field
 * sets extend each other in three steps, and for each step a function at the end turns the
 * backend's names into the app's. The operations send the query, pick the requests out of the
 * answer and pass them to the function that matches their fields. A new field therefore has to be
 * added to a set and to its function.
 */
import { mutation, query } from '../operation'
import { type Answer, integer, node, nodes, object, on, optional, record, text } from '../selection'

const requestFields = {
  id: text,
  created_at: text,
  min_date: text,
  type: text,
  status: text,
  ...optional({ source_sequence_no: integer }),
}

/**
 * Adds the sequence numbers needed to follow a request after it was made. Pending requests are
 * read without them.
 */
const followedFields = {
  ...requestFields,
  ...optional({ opened_sequence_no: integer, closed_sequence_no: integer }),
}

/**
 * The payload is required here, because `describeDrivingTime` reads its properties without a
 * check.
 */
const drivingTimeFields = {
  ...followedFields,
  payload: record,
  ...optional({ response_comment: text }),
}

/**
 * Everything is optional, even the ID, so code that reads an actor can't rely on any of these
 * values.
 */
const actorFields = optional({
  id: text,
  role: text,
  first_name: text,
  last_name: text,
  email: text,
})

/** The input of `ChangeRequestUser.fromBackend`. */
export type ChangeRequestActor = Answer<typeof actorFields>

/**
 * Derived from what the operation returns, so a change to its mapping changes this type too.
 * `[number]` picks the type of one element of the list.
 */
export type PendingChangeRequest = Awaited<
  ReturnType<typeof changeRequestOperations.getPendingChangeRequests>
>[number]

export const changeRequestOperations = {
  /** Returns the requests for this day and later ones. */
  getPendingChangeRequests: query(
    '$min_date: String!',
    {
      viewer: on('Driver', {
        pending_daily_log_change_requests: nodes(
          {
            ...requestFields,
            ...optional({
              payload: record,
              requested_by_actor: object(actorFields),
              request_comment: text,
            }),
          },
          'pending_daily_log_change_requests(min_date: $min_date)',
        ),
      }),
    },
    async (ask, accessToken: string, minDate: string) => {
      const { viewer } = await ask(accessToken, { min_date: minDate })
      // The added names come after the spread. The payload stays `unknown`, so a caller has to
      // check the type of the request before reading it.
      return viewer.pending_daily_log_change_requests.nodes.map(request => ({
        ...describe(request),
        requestedByUser: request.requested_by_actor,
        comment: request.request_comment,
        /** The format depends on the type. */
        payload: request.payload as unknown,
      }))
    },
  ),

  getChangeRequestInfo: query(
    '$cr_id: ID!',
    { node: node('DailyLogChangeRequest', 'id: $cr_id', followedFields) },
    async (ask, accessToken: string, changeRequestId: string) => {
      const { node } = await ask(accessToken, { cr_id: changeRequestId })
      return describeFollowed(node)
    },
  ),

  getCoDriverChangeRequests: query(
    '$co_driver_id: ID!, $lock_instance_id: String!',
    {
      viewer: on('Driver', {
        co_driver_daily_log_change_requests: nodes(
          {
            ...followedFields,
            payload: record,
            ...optional({ requested_by_actor: object(actorFields), response_comment: text }),
          },
          'co_driver_daily_log_change_requests(co_driver_id: $co_driver_id, lock_instance_id: $lock_instance_id)',
        ),
      }),
    },
    async (ask, accessToken: string, coDriverId: string, lockInstanceId: string) => {
      const variables = { co_driver_id: coDriverId, lock_instance_id: lockInstanceId }
      const { viewer } = await ask(accessToken, variables)
      // The person who made the request is added here and not in `describeDrivingTime`, because
      // the answer to `assignDrivingTimeToCoDriver` doesn't include them.
      return viewer.co_driver_daily_log_change_requests.nodes.map(request => ({
        ...describeDrivingTime(request),
        requestedByUser: request.requested_by_actor,
      }))
    },
  ),

  /** `input` is the result of `CoDriverDrivingTimeRequest.toBackend`. */
  assignDrivingTimeToCoDriver: mutation(
    'assign_driving_time_to_co_driver',
    'AssignDrivingTimeToCoDriverInput',
    { co_driver_daily_log_change_request: object(drivingTimeFields) },
    async (send, accessToken: string, input: object) => {
      const { co_driver_daily_log_change_request: request } = await send(accessToken, input)
      // Gives the same form as `getCoDriverChangeRequests`, except for `requestedByUser`, so a new
      // offer can be handled like a downloaded one.
      return describeDrivingTime(request)
    },
  ),
}

/**
 * The base of the other two functions. They can stand below the operations because they are first
 * used when an operation is called, after the module has loaded.
 */
const describe = (request: Answer<typeof requestFields>) => ({
  id: request.id,
  /** The first day that the request affects. */
  date: request.min_date,
  type: request.type,
  createdAt: request.created_at,
  status: request.status,
  sourceSequenceNo: request.source_sequence_no,
})

const describeFollowed = (request: Answer<typeof followedFields>) => ({
  ...describe(request),
  openedSequenceNo: request.opened_sequence_no,
  /** Only set once the request is closed. */
  closedSequenceNo: request.closed_sequence_no,
})

/**
 * Passes on only these two entries of the payload; others are dropped. For example, `{ vehicle,
 * eld_events: [1] }` becomes `{ vehicle, eldEvents: [1] }`.
 */
const describeDrivingTime = (request: Answer<typeof drivingTimeFields>) => ({
  ...describeFollowed(request),
  payload: { vehicle: request.payload.vehicle, eldEvents: request.payload.eld_events },
  responseComment: request.response_comment,
})
