import { documents } from '../documents'
import type { HttpClient } from '../HttpClient'
import type { TripWorkflowOperations } from '../types'

export const tripWorkflowOperations = (client: HttpClient): TripWorkflowOperations => ({
  async getTripWorkflowSummaries(accessToken) {
    const { viewer } = await client.run(accessToken, documents.getTripWorkflows, {})
    return {
      pendingTripWorkflows: viewer.pending_trip_workflows.nodes.map(withoutEvents),
      activeTripWorkflowId: viewer.active_trip_workflow?.id ?? null,
      defaultTripWorkflowId: viewer.default_trip_workflow?.id ?? null,
    }
  },

  async getTripWorkflowSummaryById(accessToken, workflowId, { includeEvents = true } = {}) {
    const variables = { node_id: workflowId }
    if (!includeEvents) {
      const { node } = await client.run(accessToken, documents.getTripWorkflow, variables)
      return withoutEvents(node)
    }
    const { node } = await client.run(accessToken, documents.getTripWorkflowWithEvents, variables)
    return { ...node, events: node.events.nodes }
  },

  async getTripWorkflowChangesById(
    accessToken,
    workflowId,
    sinceHash,
    { includeEvents = true } = {},
  ) {
    const variables = { node_id: workflowId, since_event_hash: sinceHash }
    if (!includeEvents) {
      const { node } = await client.run(accessToken, documents.getTripWorkflowChanges, variables)
      return withoutEvents(node)
    }
    const { node } = await client.run(
      accessToken,
      documents.getTripWorkflowChangesWithEvents,
      variables,
    )
    return { ...node, events: node.events.nodes }
  },

  async saveTripWorkflowEvents(accessToken, workflowId, headHash, events) {
    const input = { workflow_id: workflowId, head_event_hash: headHash, events }
    const { workflow } = await client.mutate(accessToken, documents.saveTripWorkflowEvents, input)
    return workflow.status
  },

  async respondToTripWorkflowRequest(accessToken, workflowId, accepted, comment) {
    const input = { workflow_id: workflowId, accepted, comment }
    const { workflow } = await client.mutate(
      accessToken,
      documents.respondToTripWorkflowRequest,
      input,
    )
    return workflow.status
  },
})

const withoutEvents = <T>(workflow: T) => ({ ...workflow, events: [] })
