/*
 * Looks up an ELD module, registers one and uploads its raw data. The lookup goes by product name
 * and serial number, while the upload needs the backend's ID, which both the lookup and the
 * registration return. A module that the backend doesn't know is a normal result of the lookup,
 * not an error.
 */
import type { Device } from 'app/models/vehicle/Device'
import { mutation, query } from '../operation'
import { integer, object, optional, text } from '../selection'

/** Operations for ELD modules, which the backend calls loggers. */
export const deviceOperations = {
  /** Returns the input of `Device.fromBackend`. */
  getDeviceByNameAndSerial: query(
    '$product_name: String!, $serial_number: String!',
    optional({
      logger: object(
        {
          id: text,
          version: integer,
          product_name: text,
          serial_number: text,
          ...optional({
            created_at: text,
            display_name: text,
            carrier: object({ id: text, ...optional({ name: text }) }),
          }),
        },
        'logger(product_name: $product_name, serial_number: $serial_number)',
      ),
    }),
    async (ask, accessToken: string, productName: string, serialNumber: string) => {
      const variables = { product_name: productName, serial_number: serialNumber }
      const { logger } = await ask(accessToken, variables)
      // Null is passed on for an unknown module. Otherwise the carrier's ID is copied to the top
      // level, as null if the module has no carrier.
      return logger && { ...logger, carrier_id: logger.carrier?.id ?? null }
    },
  ),

  createDevice: mutation(
    'register_logger',
    'RegisterLoggerInput',
    { logger: object({ id: text, version: integer }) },
    async (
      send,
      accessToken: string,
      device: Pick<Device, 'productName' | 'serialNumber' | 'displayName'>,
    ) => {
      const { logger } = await send(accessToken, {
        product_name: device.productName,
        serial_number: device.serialNumber,
        display_name: device.displayName,
      })
      return logger
    },
  ),

  uploadRawData: mutation(
    'save_raw_data',
    'SaveRawDataInput',
    { logger: object({ id: text }) },
    async (
      send,
      accessToken: string,
      loggerId: string,
      fields: readonly string[],
      rows: readonly (readonly unknown[])[],
    ) => {
      // The rows are plain arrays without names, so only the position of a value can tie it to an
      // entry of `fields`.
      await send(accessToken, { logger_id: loggerId, fields, rows })
    },
  ),
}
