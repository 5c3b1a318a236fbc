/*
 * Lets drivers and carriers find each other and decides who belongs to a carrier. Requests of
 * drivers and invitations of carriers share one table and differ in `by`; both are matched to a
 * driver by email. Membership itself is the `carrier_id` of the driver, which a driver sets here
 * by accepting an invitation. The two exported checks build on that field.
 */
import { fuzzyMatch } from 'app/core/fuzzyMatch'
import { BackendError } from 'app/models/BackendError'
import { changeDriver } from './accounts'
import type { Call } from './Call'
import { nodes, type Subject } from './resolvers'
import type { CarrierRequestRow, CarrierRow, DriverRow } from './tables'

export const carriers = {
  mutations: {
    request_to_join_carrier({ carrier_id }: { carrier_id: string }, call) {
      const { db } = call
      const driver = call.driver()
      if (driver.carrier_id) throw new BackendError(BackendError.InvalidRequest)
      if (!db.carriers.get(carrier_id)) throw new BackendError(BackendError.NodeNotFound)
      // A driver has only one request, so a second one replaces it.
      const id = findJoinRequest(driver, call)?.id ?? db.createId()
      // Saving under the old id also resets the status: after a rejection by carrier 101, a
      // request to 102 turns the same row into a pending one.
      const request = db.carrierRequests.save({
        id,
        carrier_id,
        driver_email: driver.email,
        by: 'driver',
        status: 'PENDING',
        comment: null,
      })
      return { request, driver }
    },

    cancel_request_to_join_carrier(_: object, call) {
      const driver = call.driver()
      const request = findJoinRequest(driver, call)
      // Once the driver has joined, there is nothing left to cancel, even if the accepted request
      // is still stored.
      if (driver.carrier_id || !request) throw new BackendError(BackendError.NodeNotFound)
      call.db.carrierRequests.delete(request.id)
      return { driver }
    },

    respond_to_carrier_invitation(input: { carrier_id: string; accept: boolean }, call) {
      const { db } = call
      const driver = call.driver()
      if (driver.carrier_id) throw new BackendError(BackendError.StaleOperation)
      const invitations = findInvitations(driver, call)
      const invitation = invitations.find(({ carrier_id }) => carrier_id === input.carrier_id)
      if (!invitation) throw new BackendError(BackendError.NodeNotFound)
      if (!input.accept) {
        // The declined invitation is kept with its new status, so the carrier can see the answer,
        // while `invitations_from_carriers` no longer lists it.
        db.carrierRequests.save({ ...invitation, status: 'REJECTED' })
        return { driver }
      }
      // Accepting one invitation removes those of other carriers too. With invitations from 101
      // and 103, accepting 103 deletes both rows and sets `carrier_id` to 103.
      for (const { id } of invitations) db.carrierRequests.delete(id)
      return { driver: changeDriver(call, driver, { carrier_id: input.carrier_id }) }
    },
  },

  types: {
    Query: {
      carriers(_: unknown, { query, first }: { query: string; first?: number }, call) {
        call.driver()
        // The name may match loosely, but the number must contain the query as it stands. Either
        // of them can be null.
        const found = call.db.carriers.filter(
          ({ name, dot_number }) =>
            fuzzyMatch(query, name ?? '') || (dot_number?.includes(query) ?? false),
        )
        // Without `first`, `slice` returns all the matches.
        return nodes(found.slice(0, first))
      },
    },
    Driver: {
      carrier: ({ carrier_id }: DriverRow, _: object, { db }) => db.carriers.get(carrier_id),
      request_to_join_carrier(driver: DriverRow, _: object, call) {
        const request = findJoinRequest(driver, call)
        // An accepted request is hidden because `carrier` now tells the same. A rejected one still
        // shows, so the driver learns the answer.
        return request?.status === 'ACCEPTED' ? null : request
      },
      invitations_from_carriers: (driver: DriverRow, _: object, call) =>
        findInvitations(driver, call).filter(({ status }) => status === 'PENDING'),
    },
    CarrierRequest: {
      carrier: ({ carrier_id }: CarrierRequestRow, _: object, { db }) =>
        db.carriers.get(carrier_id),
      carrier_comment: ({ comment }: CarrierRequestRow) => comment,
    },
    Carrier: {
      drivers({ id }: CarrierRow, { query }: { query: string }, call) {
        // Runs before the search, so members of other carriers get an error and not an empty list.
        requireMember(id, call)
        const found = call.db.drivers.filter(
          ({ carrier_id, first_name, last_name, email }) =>
            carrier_id === id && fuzzyMatch(query, `${first_name} ${last_name} ${email}`),
        )
        return nodes(found)
      },
    },
  },
} satisfies Subject

/** Fails unless the driver belongs to the carrier. */
export function requireMember(carrierId: string, call: Call) {
  if (call.driver().carrier_id !== carrierId)
    throw new BackendError(BackendError.InsufficientPermissions)
}

/**
 * Returns the id as a string that can't be null, which saves callers a check of their own.
 */
export function requireCarrier(call: Call): string {
  const { carrier_id } = call.driver()
  if (!carrier_id) throw new BackendError(BackendError.InvalidRequest)
  return carrier_id
}

/**
 * Finds the request whatever its status is, so callers have to check that themselves.
 */
const findJoinRequest = ({ email }: DriverRow, { db }: Call) =>
  db.carrierRequests.find(request => request.by === 'driver' && request.driver_email === email)

const findInvitations = ({ email }: DriverRow, { db }: Call) =>
  db.carrierRequests.filter(request => request.by === 'carrier' && request.driver_email === email)
