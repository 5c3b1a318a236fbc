/*
 * Reads and changes driver records through the backend's queries and mutations, and fetches avatar
 * images through the client directly. A field set here gives both the text of a request and the
 * type of its answer, so one edit changes both. To refresh a driver, `getDriverInfo` asks for the
 * driver and the known carrier in one request, and falls back to the driver alone. Reads send the
 * last known versions so that old data isn't returned, while changes return the version that the
 * driver has afterwards.
 */
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { ELD_VERSION } from '../constants'
import type { HttpClient } from '../HttpClient'
import { mutation, query } from '../operation'
import {
  type Answer,
  array,
  flag,
  integer,
  node,
  nodes,
  object,
  optional,
  text,
  tolerant,
} from '../selection'
import { type CarrierNode, carrierFields } from './carrier'

const logger = getLogger('app.services.backend.http')

const driverFields = {
  id: text,
  version: integer,
  ...optional({
    email: text,
    first_name: text,
    last_name: text,
    created_at: text,
    state: text,
    license_number: text,
    phone_number: text,
    allow_yard_move: flag,
    allow_personal_conveyance: flag,
    exempt_from_hos_rules: flag,
    hos_rules_mode: text,
    duty_cycle_type: text,
    vehicle_type: text,
    ex_us_30_minute_break: flag,
    ex_us_24_hour_cycle_reset: flag,
    split_berth_enabled: flag,
    saved_devices: array,
    avatar_id: text,
    locked_to_app_install: object({ install_id: text }),
    carrier: tolerant(carrierFields, object(carrierFields)),
  }),
}

/** The input of `User.fromBackend`. */
export type DriverNode = Answer<typeof driverFields>

/**
 * Trip workflows select these fields for their drivers too, so a field added here also enlarges
 * those requests.
 */
export const driverSummaryFields = {
  id: text,
  ...optional({ first_name: text, last_name: text, email: text }),
}

/**
 * Without a `carrierId`, only the driver is requested and `carrierVersion` isn't used.
 */
interface DriverInfoRequest {
  driverId: string
  /** Only data that is newer than these versions is returned. */
  driverVersion?: number | null
  carrierId?: string | null
  carrierVersion?: number | null
}

interface DriverInfo {
  /**
   * Null if no newer driver came back, so null alone doesn't mean that the driver is gone.
   */
  driver: DriverNode | null
  /** The driver's new carrier, or a newer version of the known one. */
  carrier?: CarrierNode | null
}

/**
 * The arguments are plain text, so each query that uses this node must declare `$driver_id` and
 * `$driver_version` itself.
 */
const driverNode = tolerant(
  driverFields,
  node('Driver', 'id: $driver_id, version_gt: $driver_version', driverFields),
)

const getDriver = query(
  '$driver_id: ID!, $driver_version: Int',
  optional({ driver: driverNode }),
  async (ask, accessToken: string, request: DriverInfoRequest): Promise<DriverInfo> => {
    const { driverId, driverVersion } = request
    // A missing version becomes 0, which asks for any version above 0. With a `driverVersion` of
    // 7, only version 8 or later is returned.
    const variables = { driver_id: driverId, driver_version: driverVersion ?? 0 }
    const { driver } = await ask(accessToken, variables)
    return driver?.carrier ? { driver, carrier: driver.carrier } : { driver }
  },
)

const getDriverAndCarrier = query(
  '$driver_id: ID!, $driver_version: Int, $carrier_id: ID!, $carrier_version: Int!',
  optional({
    driver: driverNode,
    carrier: tolerant(
      carrierFields,
      node('Carrier', 'id: $carrier_id, version_gt: $carrier_version', carrierFields),
    ),
  }),
  async (ask, accessToken: string, request: DriverInfoRequest): Promise<DriverInfo> => {
    const { driverId, driverVersion, carrierId, carrierVersion } = request
    const info = await ask(accessToken, {
      driver_id: driverId,
      driver_version: driverVersion ?? 0,
      carrier_id: carrierId,
      carrier_version: carrierVersion ?? 0,
    })
    // The request asks for the carrier that the phone knows, but the driver may have moved. If the
    // phone sends carrier 5 and the driver now belongs to carrier 9, the answer for 5 is replaced
    // by 9. If no newer driver came back, there is nothing to compare, and the answer for 5 stays.
    const own = info.driver?.carrier
    return own && own.id !== carrierId ? { ...info, carrier: own } : info
  },
)

export const driverOperations = {
  /** Only the installation that has the lock may change the driver's records. */
  lockDriverToAppInstall: mutation(
    'lock_driver_to_app_install',
    'LockDriverToAppInstallInput',
    { driver: object({ version: integer }) },
    async (send, accessToken: string, force = false) => {
      const { driver } = await send(accessToken, { force, eld_version: ELD_VERSION })
      return driver
    },
  ),

  unlockDriverFromAppInstall: mutation(
    'unlock_driver_from_app_install',
    'UnlockDriverFromAppInstallInput',
    { driver: object({ version: integer }) },
    async (send, accessToken: string) => {
      const { driver } = await send(accessToken, {})
      return driver
    },
  ),

  async getDriverInfo(client: HttpClient, accessToken: string, request: DriverInfoRequest) {
    if (request.carrierId) {
      try {
        // The `await` is needed: without it, a rejected promise would leave the `try` block before
        // `catch` could see it.
        return await getDriverAndCarrier(client, accessToken, request)
      } catch (error) {
        // The carrier that the phone knows may no longer exist, but the driver still does.
        if (!BackendError.matchesCode(error, BackendError.NodeNotFound)) throw error
      }
    }
    return getDriver(client, accessToken, request)
  },

  /** `fields` come from `User.toBackend`. `avatar` is the path of a new picture, or null. */
  updateDriverInfo: mutation(
    'update_driver',
    'UpdateDriverInput',
    { driver: object({ version: integer, ...optional({ avatar_id: text }) }) },
    async (
      send,
      accessToken: string,
      version: number,
      fields: Readonly<Record<string, unknown>>,
    ) => {
      const { avatar } = fields
      // `version` comes after the spread, so an entry of that name in `fields` can't replace it.
      // Version 3 with `{ avatar: null }` gives `{ avatar: null, version: 3, fields: ['avatar']
      // }`.
      const input = { ...fields, version, fields: Object.keys(fields) }
      // Only a path needs an upload. A null avatar is still sent and listed in `fields`, but
      // without an attachment.
      const attachments =
        typeof avatar === 'string' ? [{ path: avatar, fields: ['input.avatar'] }] : []
      const { driver } = await send(accessToken, input, { attachments })
      return { version: driver.version, avatarId: driver.avatar_id }
    },
  ),

  getDriverAvatar(client: HttpClient, accessToken: string, avatarId: string) {
    logger.debug(`downloading avatar=${avatarId}`)
    return client.getImage(accessToken, 'avatars', avatarId)
  },

  /** Searches the drivers of the carrier. */
  driverSearch: query(
    '$carrier_id: ID!, $query: String!',
    {
      node: node('Carrier', 'id: $carrier_id', {
        drivers: nodes(driverSummaryFields, 'drivers(query: $query)'),
      }),
    },
    async (
      ask,
      accessToken: string,
      query: string,
      carrier: { readonly remoteId: string | null },
    ) => {
      // `$carrier_id` is declared as non-null, so the carrier must have a `remoteId` before a
      // search.
      const { node } = await ask(accessToken, { carrier_id: carrier.remoteId, query })
      return node.drivers.nodes
    },
  ),
}
