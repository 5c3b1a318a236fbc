import { documents } from '../documents'
import type { HttpClient } from '../HttpClient'
import type { DVIROperations } from '../types'

export const dvirOperations = (client: HttpClient): DVIROperations => ({
  async getDVIRsByUser(accessToken, driverId, last) {
    const variables = { user_id: driverId, last_n: last }
    const { response } = await client.run(accessToken, documents.getDVIRsByUser, variables)
    const { nodes } = response.dvirs
    const vehicles = new Map(nodes.map(({ vehicle }) => [vehicle.id, vehicle]))
    return { vehicles: [...vehicles.values()], dvirs: nodes.map(toResult) }
  },

  async getDVIRsByVehicle(accessToken, vehicleId, last) {
    const variables = { vehicle_id: vehicleId, last_n: last }
    const { response } = await client.run(accessToken, documents.getDVIRsByVehicle, variables)
    return response.dvirs.nodes.map(toResult)
  },

  async getDVIR(accessToken, dvirId) {
    const { node } = await client.run(accessToken, documents.getDVIR, { dvir_id: dvirId })
    return toResult(node)
  },

  async createDVIR(accessToken, input) {
    const { dvir } = await client.mutate(accessToken, documents.createDVIR, input)
    return dvir
  },

  async updateDVIR(accessToken, input) {
    const { dvir } = await client.mutate(accessToken, documents.updateDVIR, input)
    return dvir
  },
})

const toResult = ({ id, payload }: { id: string; payload: Record<string, unknown> }) => ({
  id,
  ...payload,
})
