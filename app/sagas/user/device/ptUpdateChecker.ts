import { updateDeviceInfo } from 'app/actions/device'
import { FORCE_FIRMWARE_CHECK, NEW_STREAMED_RECORD } from 'app/actions/device/types'
import { Config } from 'app/core/Config'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import {
  actionChannel,
  buffers,
  call,
  delay,
  getServices,
  race,
  rethrowInterrupt,
  take,
} from 'app/core/tasks'
import type { Device, RawData } from 'app/models/ModelRegistry'
import type { Backend } from 'app/services/backend/types'
import { PtAdaptor } from 'app/services/eld/adaptors/pt/PtAdaptor'
import { retryUntilStored } from '../retryUntilStored'

type Request = Parameters<Backend['getJSON']>[0]

const logger = getLogger('app.sagas.user.ptDevice')

const wakeMs = 60_000

/** Checks for new firmware for the connected module once a day and on request. */
export function* ptUpdateChecker() {
  const { getState } = yield* getServices()
  const requests = yield* actionChannel(FORCE_FIRMWARE_CHECK, buffers.dropping(1))
  let isForced = false
  while (true) {
    const { connectedTo, fwUpgradeInProgress } = getState().device
    if (connectedTo && !fwUpgradeInProgress && (isForced || isDue(connectedTo))) {
      const fwInfo = yield* ptUpdateCheck(connectedTo)
      if (getState().device.connectedTo?.uid === connectedTo.uid) {
        const lastUpdateCheck = Temporal.Now.instant().toString()
        yield* retryUntilStored(updateDeviceInfo({ lastUpdateCheck, fwInfo }))
        isForced = false
      }
    }
    const { request } = yield* race({ request: take(requests), wake: delay(wakeMs) })
    if (request) isForced = true
  }
}

/**
 * Asks the manufacturer's service for new firmware once the module has reported its position.
 * Returns the list of available files.
 */
function* ptUpdateCheck(device: Device): Generator<unknown, readonly unknown[]> {
  const { devices } = yield* getServices()
  const adaptor = devices.getAdaptor(device)
  const { record } = yield* take(NEW_STREAMED_RECORD)
  if (!(adaptor instanceof PtAdaptor) || !canBeAsked(adaptor)) return []

  const { realModelNo: model, serialNumber: serial, firmwareVersion, btFirmwareVersion } = adaptor
  const versions = { mvi: reverse(firmwareVersion), bvi: reverse(btFirmwareVersion) }
  yield* ask('post', 'tm', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ ...getPosition(record), serial, ...versions, type: 'UPGRADE' }),
  })
  const query = Object.entries({ model, serial, ...versions })
    .map(([name, value]) => `${name}=${encodeURIComponent(value ?? '')}`)
    .join('&')
  const list = yield* ask('fw get', `fw?${query}`)
  return Array.isArray(list) ? list : []
}

/** Returns undefined if the request fails. */
function* ask(purpose: string, path: string, options: Partial<Request> = {}) {
  const { backend } = yield* getServices()
  try {
    const { json } = yield* call(() =>
      backend.getJSON({
        ...options,
        url: `${Config.FIRMWARE_URL}/device-api/prod/${path}`,
        headers: { 'X-api-key': Config.FIRMWARE_KEY, ...options.headers },
      }),
    )
    return json
  } catch (error) {
    rethrowInterrupt(error)
    logger.debug(`exception during update ${purpose}: ${toError(error).message}`)
    return undefined
  }
}

/** Returns true a day after the last check, at the same time of day. */
function isDue({ deviceInfo }: Device) {
  const lastCheck = Temporal.Instant.from(deviceInfo?.lastUpdateCheck ?? '1970-01-01T00:00:00Z')
  const nextCheck = lastCheck.toZonedDateTimeISO(Temporal.Now.timeZoneId()).add({ days: 1 })
  return Temporal.Instant.compare(Temporal.Now.instant(), nextCheck.toInstant()) > 0
}

const canBeAsked = ({ productName, realModelNo, firmwareVersion }: PtAdaptor) =>
  Config.FIRMWARE_URL !== '' &&
  productName === 'PT30' &&
  !!firmwareVersion &&
  !!realModelNo &&
  !realModelNo.includes('-sim', 1)

const getPosition = ({ gpsHeading, gpsLat, gpsLon, odometer }: RawData) => ({
  heading: gpsHeading ?? 0,
  latitude: gpsLat ?? 0,
  longitude: gpsLon ?? 0,
  odometer: odometer ?? 0,
})

/** The service expects the parts of a version number in reverse order. */
const reverse = (version: string | null) => (version ?? '').split(',').reverse().join(',')
