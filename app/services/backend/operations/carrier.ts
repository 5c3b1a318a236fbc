/*
 * Finds carriers and manages the driver's membership in one. A driver can ask to join a carrier,
 * cancel that request, or answer an invitation from a carrier; the invitation status then shows
 * where things stand. The mutations return nothing, so a caller that wants the new state has to
 * query it. The field sets at the top are shared between queries, and the result types follow from
 * them.
 */
import { mutation, query } from '../operation'
import {
  type Answer,
  integer,
  list,
  node,
  nodes,
  object,
  on,
  optional,
  text,
  texts,
} from '../selection'

/**
 * Enough to show a carrier in a list. Only the ID is required; code that uses the other fields has
 * to cope with missing values.
 */
const carrierSummaryFields = {
  id: text,
  ...optional({
    name: text,
    street_address: text,
    city: text,
    state: text,
    zipcode: text,
    dot_number: text,
    phone_number: text,
    timezone: text,
    start_time_of_day: text,
  }),
}

/**
 * Adds the version to the summary. `getCarrierForUser` needs it, because callers pass the version
 * they have to find out whether there is a newer one.
 */
export const carrierFields = {
  ...carrierSummaryFields,
  version: integer,
  ...optional({ feature_flags: texts }),
}

/** The input of `Carrier.fromBackend`. */
export type CarrierNode = Answer<typeof carrierFields>

/**
 * Used in both directions, for the driver's request and for invitations from carriers.
 */
interface CarrierInvitation {
  carrier_id: string
  comment: string | null
  status: string
}

/** Fields without a value are missing. */
interface InvitationStatus {
  /** From the driver. */
  join_request?: CarrierInvitation
  /** From carriers. */
  invitations?: CarrierInvitation[]
  /** The carrier that the driver belongs to. */
  carrier_id?: string
}

export const carrierOperations = {
  carrierSearch: query(
    '$query: String!',
    { carriers: nodes(carrierSummaryFields, 'carriers(query: $query, first: 20)') },
    async (ask, accessToken: string, query: string) => {
      // The query asks for the first 20 matches and no further page, so a carrier that isn't found
      // needs a more exact search text.
      const { carriers } = await ask(accessToken, { query })
      return carriers.nodes
    },
  ),

  getPublicCarrierSummary: query(
    '$carrier_id: ID!',
    { carrier: node('Carrier', 'id: $carrier_id', carrierSummaryFields) },
    async (ask, accessToken: string, carrierId: string) => {
      const { carrier } = await ask(accessToken, { carrier_id: carrierId })
      return carrier
    },
  ),

  /** Returns null if the carrier isn't newer than `sourceVersion`. */
  getCarrierForUser: query(
    '$carrier_id: ID!, $source_version: Int',
    optional({
      carrier: node('Carrier', 'id: $carrier_id, version_gt: $source_version', carrierFields),
    }),
    async (ask, accessToken: string, carrierId: string, sourceVersion?: number | null) => {
      // Without a known version, 0 is sent, so the condition `version_gt: 0` lets through a
      // carrier of version 1 or higher. With version 3, only 4 or higher is returned.
      const variables = { carrier_id: carrierId, source_version: sourceVersion ?? 0 }
      const { carrier } = await ask(accessToken, variables)
      return carrier
    },
  ),

  requestJoinCarrier: mutation(
    'request_to_join_carrier',
    'RequestToJoinCarrierInput',
    optional({
      request: object(
        optional({
          carrier: object({ id: text, ...optional({ name: text }) }),
          status: text,
          carrier_comment: text,
        }),
      ),
      driver: object({
        id: text,
        version: integer,
        ...optional({ carrier: object({ id: text, ...optional({ name: text }) }) }),
      }),
    }),
    async (send, accessToken: string, carrierId: string) => {
      const input = { carrier_id: carrierId }
      // The answer is ignored. What matters is whether the call fails, and these codes tell the
      // driver why.
      await send(accessToken, input, {
        messages: {
          InvalidRequest: 'The driver is already joined to a carrier.',
          NodeNotFound: 'The requested carrier could not be found.',
          NodeAlreadyExists:
            'The driver already has a pending request to join a carrier that must be canceled before making a new request.',
        },
      })
    },
  ),

  /** The backend doesn't need the carrier's ID, because a driver has at most one such request. */
  cancelRequestJoinCarrier: mutation(
    'cancel_request_to_join_carrier',
    'CancelRequestToJoinCarrierInput',
    { driver: object({ id: text, version: integer }) },
    async (send, accessToken: string, _carrierId: string) => {
      // Here the missing node is the request to join, not a carrier, so this text differs from the
      // one in `requestJoinCarrier`.
      const messages = { NodeNotFound: 'The carrier request could not be canceled.' }
      await send(accessToken, {}, { messages })
    },
  ),

  getInvitationStatus: query(
    '',
    {
      viewer: on('Driver', {
        id: text,
        ...optional({
          carrier: object({ id: text }),
          join_request: object(
            {
              carrier: object({ id: text }),
              status: text,
              ...optional({ carrier_comment: text }),
            },
            'request_to_join_carrier',
          ),
          invites: list(
            { carrier: object({ id: text }), ...optional({ carrier_comment: text }) },
            'invitations_from_carriers',
          ),
        }),
      }),
    },
    async (ask, accessToken: string) => {
      const { viewer } = await ask(accessToken, {})
      const { carrier, join_request: request, invites } = viewer
      // Starts empty and gets a key only for what exists. A driver with no carrier, request or
      // invitation gets `{}`.
      const status: InvitationStatus = {}
      if (request) {
        // This `carrier` is the one the driver asked to join. It hides the outer `carrier`, the
        // driver's own, only within this block.
        const { carrier, carrier_comment: comment, status: requestStatus } = request
        status.join_request = { carrier_id: carrier.id, comment, status: requestStatus }
      }
      // Covers both a missing and an empty list, so `invitations` has at least one entry if it is
      // set.
      if (invites?.length) {
        // The query selects no status for invitations, so the fixed value fills the field that
        // `CarrierInvitation` requires.
        status.invitations = invites.map(({ carrier, carrier_comment: comment }) => ({
          carrier_id: carrier.id,
          comment,
          status: 'PENDING',
        }))
      }
      // Outside the block above, `carrier` is the driver's own again. It doesn't exclude the
      // others: a driver with carrier '4' can have a request to carrier '5' as well.
      if (carrier) status.carrier_id = carrier.id
      return status
    },
  ),

  respondToInvitation: mutation(
    'respond_to_carrier_invitation',
    'RespondToCarrierInvitationInput',
    { driver: object({ id: text, version: integer }) },
    async (send, accessToken: string, carrierId: string, accept: boolean) => {
      // Accepting and declining are the same mutation; only `accept` tells them apart.
      await send(accessToken, { carrier_id: carrierId, accept })
    },
  ),
}
