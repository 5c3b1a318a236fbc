import { withoutMark } from 'app/models/vehicle/Vehicle'
import { documents } from '../documents'
import type { HttpClient } from '../HttpClient'
import type { VehicleOperations } from '../types'

export const vehicleOperations = (client: HttpClient): VehicleOperations => ({
  async getDeviceByNameAndSerial(accessToken, productName, serialNumber) {
    const variables = { product_name: productName, serial_number: serialNumber }
    const { logger } = await client.run(accessToken, documents.getLogger, variables)
    return logger && { ...logger, carrier_id: logger.carrier?.id ?? null }
  },

  async createDevice(accessToken, { productName, serialNumber, displayName }) {
    const { logger } = await client.mutate(accessToken, documents.registerLogger, {
      product_name: productName,
      serial_number: serialNumber,
      display_name: displayName,
    })
    return logger
  },

  async uploadRawData(accessToken, loggerId, fields, rows) {
    const input = { logger_id: loggerId, fields, rows }
    await client.mutate(accessToken, documents.saveRawData, input)
  },

  async getVehicleByVin(accessToken, vin) {
    const { viewer } = await client.run(accessToken, documents.getVehicleByVin, { vin })
    const { carrier } = viewer
    return carrier?.vehicle ? { ...carrier.vehicle, carrier_id: carrier.id } : null
  },

  async getVehicleById(accessToken, vehicleId, sourceVersion) {
    const variables = { vehicle_id: vehicleId, source_version: sourceVersion ?? 0 }
    const { vehicle } = await client.run(accessToken, documents.getVehicle, variables)
    return vehicle
  },

  async createVehicle(accessToken, { vin, cmvPowerUnitNumber, hasAutoIdlePD, quirks }) {
    const { vehicle } = await client.mutate(accessToken, documents.createVehicle, {
      vin: vin && withoutMark(vin),
      power_unit_number: cmvPowerUnitNumber,
      has_auto_idle_pd: hasAutoIdlePD,
      quirks,
    })
    return vehicle
  },

  async updateVehicle(accessToken, { remoteId, version, quirks }) {
    const input = { id: remoteId, version, fields: ['quirks'], quirks }
    const { vehicle } = await client.mutate(accessToken, documents.updateVehicle, input)
    return vehicle
  },

  async vehicleSearch(accessToken, query, carrier) {
    const variables = { carrier_id: carrier.remoteId, query }
    const { node } = await client.run(accessToken, documents.searchVehicles, variables)
    return node.vehicles.nodes
  },
})
