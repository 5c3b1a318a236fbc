import { documents } from '../documents'
import type { HttpClient } from '../HttpClient'
import type { CarrierOperations, InvitationStatus } from '../types'

export const carrierOperations = (client: HttpClient): CarrierOperations => ({
  async carrierSearch(accessToken, query) {
    const { carriers } = await client.run(accessToken, documents.searchCarriers, { query })
    return carriers.nodes
  },

  async getPublicCarrierSummary(accessToken, carrierId) {
    const variables = { carrier_id: carrierId }
    const { carrier } = await client.run(accessToken, documents.getCarrierSummary, variables)
    return carrier
  },

  async getCarrierForUser(accessToken, carrierId, sourceVersion) {
    const variables = { carrier_id: carrierId, source_version: sourceVersion ?? 0 }
    const { carrier } = await client.run(accessToken, documents.getCarrier, variables)
    return carrier
  },

  async requestJoinCarrier(accessToken, carrierId) {
    const input = { carrier_id: carrierId }
    await client.mutate(accessToken, documents.requestToJoinCarrier, input, {
      messages: {
        InvalidRequest: 'The driver is already joined to a carrier.',
        NodeNotFound: 'The requested carrier could not be found.',
        NodeAlreadyExists:
          'The driver already has a pending request to join a carrier that must be canceled before making a new request.',
      },
    })
  },

  /** A driver has one such request at most, so it needs no name. */
  async cancelRequestJoinCarrier(accessToken) {
    await client.mutate(
      accessToken,
      documents.cancelRequestToJoinCarrier,
      {},
      {
        messages: { NodeNotFound: 'The carrier request could not be canceled.' },
      },
    )
  },

  async getInvitationStatus(accessToken) {
    const { viewer } = await client.run(accessToken, documents.getInvitationStatus, {})
    const { carrier, join_request: request, invites } = viewer
    const status: InvitationStatus = {}
    if (request) {
      const { carrier, carrier_comment: comment, status: requestStatus } = request
      status.join_request = { carrier_id: carrier.id, comment, status: requestStatus }
    }
    if (invites?.length) {
      status.invitations = invites.map(({ carrier, carrier_comment: comment }) => ({
        carrier_id: carrier.id,
        comment,
        status: 'PENDING',
      }))
    }
    if (carrier) status.carrier_id = carrier.id
    return status
  },

  async respondToInvitation(accessToken, carrierId, accept) {
    const input = { carrier_id: carrierId, accept }
    await client.mutate(accessToken, documents.respondToCarrierInvitation, input)
  },

  async driverSearch(accessToken, query, carrier) {
    const variables = { carrier_id: carrier.remoteId, query }
    const { node } = await client.run(accessToken, documents.searchDrivers, variables)
    return node.drivers.nodes
  },
})
