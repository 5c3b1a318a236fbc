/*
 * Finds, creates and updates vehicles. The lookups share one field set, which the queries for
 * DVIRs and the type `VehicleNode` use as well. Creating a vehicle translates the app's property
 * names into those of the backend, while updating sends one property together with the ID and
 * version of the vehicle.
 */
import type { Vehicle } from 'app/models/vehicle/Vehicle'
import { withoutMark } from 'app/models/vehicle/VIN'
import { mutation, query } from '../operation'
import {
  type Answer,
  type Field,
  flag,
  integer,
  node,
  nodes,
  object,
  on,
  optional,
  record,
  text,
} from '../selection'

/**
 * Only the ID and the version are required. The cast on `quirks` changes just its static type, and
 * the value is still read as a record.
 */
export const vehicleFields = {
  id: text,
  version: integer,
  ...optional({
    created_at: text,
    vin: text,
    power_unit_number: text,
    has_auto_idle_pd: flag,
    quirks: record as Field<object>,
  }),
}

/** The input of `Vehicle.fromBackend`. */
export type VehicleNode = Answer<typeof vehicleFields>

export const vehicleOperations = {
  /** Searches the vehicles of the driver's carrier. */
  getVehicleByVin: query(
    '$vin: String!',
    {
      viewer: on('Driver', {
        id: text,
        ...optional({
          carrier: object({
            id: text,
            ...optional({ vehicle: object(vehicleFields, 'vehicle(vin: $vin)') }),
          }),
        }),
      }),
    },
    async (ask, accessToken: string, vin: string) => {
      const { viewer } = await ask(accessToken, { vin })
      const { carrier } = viewer
      // The result is null both when the driver has no carrier and when the carrier has no vehicle
      // with this VIN. The vehicle's own fields don't include a carrier, so its ID is added from
      // the enclosing object.
      return carrier?.vehicle ? { ...carrier.vehicle, carrier_id: carrier.id } : null
    },
  ),

  /** Returns null if the vehicle isn't newer than `sourceVersion`. */
  getVehicleById: query(
    '$vehicle_id: ID!, $source_version: Int',
    optional({
      vehicle: node('Vehicle', 'id: $vehicle_id, version_gt: $source_version', vehicleFields),
    }),
    async (ask, accessToken: string, vehicleId: string, sourceVersion?: number | null) => {
      // Without a known version, 0 is sent. If the caller has version 4 and the backend does too,
      // the result is null and the caller's copy is still current.
      const variables = { vehicle_id: vehicleId, source_version: sourceVersion ?? 0 }
      const { vehicle } = await ask(accessToken, variables)
      return vehicle
    },
  ),

  createVehicle: mutation(
    'create_vehicle',
    'CreateVehicleInput',
    { vehicle: object({ id: text, version: integer }) },
    async (
      send,
      accessToken: string,
      own: Pick<Vehicle, 'vin' | 'cmvPowerUnitNumber' | 'hasAutoIdlePD' | 'quirks'>,
    ) => {
      // A null or empty VIN is sent unchanged, and `withoutMark` only gets a VIN that has text.
      const { vehicle } = await send(accessToken, {
        vin: own.vin && withoutMark(own.vin),
        power_unit_number: own.cmvPowerUnitNumber,
        has_auto_idle_pd: own.hasAutoIdlePD,
        quirks: own.quirks,
      })
      return vehicle
    },
  ),

  /** Only sends the quirks. */
  updateVehicle: mutation(
    'update_vehicle',
    'UpdateVehicleInput',
    { vehicle: object({ id: text, version: integer }) },
    async (
      send,
      accessToken: string,
      { remoteId, version, quirks }: Pick<Vehicle, 'remoteId' | 'version' | 'quirks'>,
    ) => {
      // `fields` names the properties to update. To send another one, add it both here and to
      // `fields`.
      const input = { id: remoteId, version, fields: ['quirks'], quirks }
      const { vehicle } = await send(accessToken, input)
      return vehicle
    },
  ),

  vehicleSearch: query(
    '$carrier_id: ID!, $query: String!',
    {
      node: node('Carrier', 'id: $carrier_id', {
        vehicles: nodes(vehicleFields, 'vehicles(query: $query)'),
      }),
    },
    async (
      ask,
      accessToken: string,
      query: string,
      carrier: { readonly remoteId: string | null },
    ) => {
      // In this callback, `query` is the search text and hides the imported function of the same
      // name.
      const { node } = await ask(accessToken, { carrier_id: carrier.remoteId, query })
      return node.vehicles.nodes
    },
  ),
}
