/*
 * Reads, creates and updates DVIRs. A report arrives as an ID and a payload whose contents aren't
 * checked here, and the three read operations pass it through `toResult`, which merges both into
 * one flat object. The two lists differ in one way: the one for a driver also selects the vehicle
 * of each report and returns the vehicles separately.
 */
import { mutation, query } from '../operation'
import { integer, node, nodes, object, record, text } from '../selection'
import { vehicleFields } from './vehicle'

const dvirFields = { id: text, payload: record }

/** The reports that these operations return are the input of `DVIR.fromBackend`. */
export const dvirOperations = {
  /** Returns the driver's latest reports, and each of their vehicles once. */
  getDVIRsByUser: query(
    '$user_id: ID!, $last_n: Int!',
    {
      response: node('Driver', 'id: $user_id', {
        dvirs: nodes({ ...dvirFields, vehicle: object(vehicleFields) }, 'dvirs(last: $last_n)'),
      }),
    },
    async (ask, accessToken: string, driverId: string, last: number) => {
      const { response } = await ask(accessToken, { user_id: driverId, last_n: last })
      const { nodes } = response.dvirs
      // The map is keyed by ID, so reports on vehicles 8, 9 and 8 give two vehicles, in the order
      // 8, 9. For a repeated ID, the last copy is kept at the first one's position.
      const vehicles = new Map(nodes.map(({ vehicle }) => [vehicle.id, vehicle]))
      return { vehicles: [...vehicles.values()], dvirs: nodes.map(toResult) }
    },
  ),

  getDVIRsByVehicle: query(
    '$vehicle_id: ID!, $last_n: Int!',
    {
      response: node('Vehicle', 'id: $vehicle_id', {
        dvirs: nodes(dvirFields, 'dvirs(last: $last_n)'),
      }),
    },
    async (ask, accessToken: string, vehicleId: string, last: number) => {
      const { response } = await ask(accessToken, { vehicle_id: vehicleId, last_n: last })
      return response.dvirs.nodes.map(toResult)
    },
  ),

  getDVIR: query(
    '$dvir_id: ID!',
    { node: node('DVIR', 'id: $dvir_id', dvirFields) },
    async (ask, accessToken: string, dvirId: string) => {
      const { node } = await ask(accessToken, { dvir_id: dvirId })
      return toResult(node)
    },
  ),

  /** `input` is the result of `DVIR.toBackendCreate`. */
  createDVIR: mutation(
    'create_dvir',
    'CreateDVIRInput',
    { dvir: object({ id: text, version: integer }) },
    async (send, accessToken: string, input: object) => {
      const { dvir } = await send(accessToken, input)
      return dvir
    },
  ),

  /** `input` is the result of `DVIR.toBackendUpdate`. */
  updateDVIR: mutation(
    'update_dvir',
    'UpdateDVIRInput',
    { dvir: object({ id: text, version: integer, status: text }) },
    async (send, accessToken: string, input: object) => {
      const { dvir } = await send(accessToken, input)
      return dvir
    },
  ),
}

/**
 * Copies only the ID and the payload, so a selected `vehicle` doesn't end up in the report. The
 * operations above may refer to this constant because they run only after the module has loaded.
 */
const toResult = ({ id, payload }: { id: string; payload: Record<string, unknown> }) => ({
  id,
  ...payload,
})
