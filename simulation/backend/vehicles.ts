/*
 * Answers the app's requests about loggers and vehicles. Creating either one first looks for an
 * existing record, and the error for a duplicate carries its ID. Vehicles are looked up within one
 * carrier, while loggers are looked up across all carriers. Access to a record that belongs to a
 * carrier is checked with `requireMember`, using the carrier ID in the stored row.
 */
import { fuzzyMatch } from 'app/core/fuzzyMatch'
import { BackendError } from 'app/models/BackendError'
import { requireVersion } from './accounts'
import { requireCarrier, requireMember } from './carriers'
import { nodes, now, pickFields, type Subject } from './resolvers'
import type { CarrierRow, LoggerRow, VehicleRow } from './tables'

export const vehicles = {
  mutations: {
    register_logger(input: RegisterLoggerInput, call) {
      const { db } = call
      const carrier_id = requireCarrier(call)
      // The search isn't limited to the carrier, so a logger registered by one carrier can't be
      // registered by another.
      const existing = db.loggers.find(isModule(input))
      if (existing) throw new BackendError(BackendError.NodeAlreadyExists, { node: existing.id })
      return {
        logger: db.loggers.save({
          id: db.createId(),
          version: 1,
          created_at: now(),
          carrier_id,
          ...input,
        }),
      }
    },

    // Each call adds one entry to the logger's own list and keeps the earlier ones. The logger
    // itself isn't changed, so its version stays the same.
    save_raw_data({ logger_id, fields, rows }: SaveRawDataInput, call) {
      const logger = call.db.loggers.get(logger_id)
      if (!logger) throw new BackendError(BackendError.NodeNotFound)
      requireMember(logger.carrier_id, call)
      call.db.append(`rawData-${logger.id}`, [{ fields, rows }])
      return { logger }
    },

    create_vehicle(input: CreateVehicleInput, call) {
      const { db } = call
      const carrier_id = requireCarrier(call)
      // Unlike a logger, the same vehicle may exist once for each carrier.
      const existing = db.vehicles.find(
        vehicle => vehicle.carrier_id === carrier_id && vehicle.vin === input.vin,
      )
      if (existing) throw new BackendError(BackendError.NodeAlreadyExists, { node: existing.id })
      return {
        vehicle: db.vehicles.save({
          id: db.createId(),
          version: 1,
          created_at: now(),
          carrier_id,
          ...input,
        }),
      }
    },

    update_vehicle(input: UpdateVehicleInput, call) {
      const vehicle = call.db.vehicles.get(input.id)
      if (!vehicle) throw new BackendError(BackendError.NodeNotFound)
      requireMember(vehicle.carrier_id, call)
      // The client sends the version that its change is based on, which is compared with the
      // stored one before anything is saved.
      requireVersion(input.version, vehicle.version)
      // Of the vehicle's fields, only `quirks` can change here. The VIN and the unit number stay
      // as created.
      const changes: Partial<VehicleRow> = pickFields(input, ['quirks'])
      // The version comes last, so neither spread can replace it. Each saved update raises it by
      // one, from 1 at creation.
      return {
        vehicle: call.db.vehicles.save({ ...vehicle, ...changes, version: vehicle.version + 1 }),
      }
    },
  },

  types: {
    Query: {
      logger(_: unknown, module: RegisterLoggerInput, call) {
        call.driver()
        return call.db.loggers.find(isModule(module))
      },
    },
    Logger: {
      carrier: ({ carrier_id }: LoggerRow, _: object, { db }) => db.carriers.get(carrier_id),
    },
    Carrier: {
      vehicle({ id }: CarrierRow, { vin }: { vin: string }, call) {
        requireMember(id, call)
        // The VIN alone isn't enough, since another carrier may have a vehicle with the same one.
        return call.db.vehicles.find(vehicle => vehicle.carrier_id === id && vehicle.vin === vin)
      },
      vehicles({ id }: CarrierRow, { query }: { query: string }, call) {
        requireMember(id, call)
        // The query is matched against the unit number and the VIN as one text, so either can be
        // searched for.
        const found = call.db.vehicles.filter(
          ({ carrier_id, power_unit_number, vin }) =>
            carrier_id === id && fuzzyMatch(query, `${power_unit_number} ${vin}`),
        )
        return nodes(found)
      },
    },
  },
} satisfies Subject

/**
 * Makes a test for `find`. A logger is identified by its product name and serial number together.
 * The display name is ignored, so a different one doesn't make a new logger.
 */
const isModule = (module: RegisterLoggerInput) => (logger: LoggerRow) =>
  logger.product_name === module.product_name && logger.serial_number === module.serial_number

interface RegisterLoggerInput {
  product_name: string
  serial_number: string
  display_name: string | null
}

interface SaveRawDataInput {
  logger_id: string
  fields: string[]
  rows: unknown[][]
}

interface CreateVehicleInput {
  vin: string
  power_unit_number: string | null
  has_auto_idle_pd: boolean | null
  quirks: object | null
}

interface UpdateVehicleInput {
  id: string
  version: number
  fields: string[]
  quirks: object | null
}
