import { firmwareUpgradeProgress, type UpgradeReport, updateDeviceInfo } from 'app/actions/device'
import { BEGIN_FIRMWARE_UPGRADE, END_CONNECT, type UpgradeContext } from 'app/actions/device/types'
import { assert } from 'app/core/assert'
import { createDeferred } from 'app/core/async/Deferred'
import { Config } from 'app/core/Config'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { type Action, isOfType } from 'app/core/store'
import {
  actionChannel,
  call,
  callInThread,
  delay,
  getServices,
  put,
  race,
  rethrowInterrupt,
  shield,
  take,
} from 'app/core/tasks'
import type { Device } from 'app/models/ModelRegistry'
import { files } from 'app/platform/files'
import type { PtAdaptor } from 'app/services/eld/adaptors/pt/PtAdaptor'
import { retryUntilStored } from '../retryUntilStored'
import { ptSendFirmware } from './ptSendFirmware'

const logger = getLogger('app.sagas.user.ptDevice')

const probeMs = 1000
const answerMs = 5000
const restartMs = 30_000
const resultMs = 30_000

/** The file type that makes the module restart. */
const restartingType = 1

const statusTexts = new Map([
  ['1', 'Failure/Error'],
  ['6', 'File I/O Error'],
  ['7', 'Sequence Error'],
  ['8', 'Device Timeout'],
  ['9', 'Size Mismatch'],
  ['10', 'Checksum Error'],
])

/** An entry of the manufacturer's list. Its values haven't been validated. */
interface Firmware {
  /** The address without its scheme. */
  url?: unknown
  /** The file's MD5 digest in base64. */
  checksum?: unknown
  type?: unknown
}

/** Installs the next firmware on the connected module whenever the driver requests it. */
export function* ptUpgrader() {
  while (true) {
    const { context } = yield* take(BEGIN_FIRMWARE_UPGRADE)
    logger.debug('got BEGIN_FIRMWARE_UPGRADE')
    let result: UpgradeReport = {}
    try {
      const error = yield* upgrade(context)
      result = error === null ? { state: 'success' } : { state: 'fail', error }
    } finally {
      // Report the end of an interrupted upgrade, too, because the screen is locked until then.
      yield* shield(report, { ...result, done: true, context })
    }
  }
}

function* report(values: UpgradeReport) {
  yield* put(firmwareUpgradeProgress(values))
}

/** Returns null if the upgrade succeeds, otherwise an error message for the driver. */
function* upgrade(context: UpgradeContext): Generator<unknown, string | null> {
  const { devices, getState } = yield* getServices()
  const { connectedTo } = getState().device
  if (!connectedTo) return 'No ELD device connected.'
  const [firmware] = connectedTo.deviceInfo?.fwInfo ?? []
  if (!firmware) return 'No firmware upgrade available.'
  const adaptor = devices.getAdaptor(connectedTo) as PtAdaptor
  try {
    yield* call(() => adaptor.doCommand('RGD', probeMs))
  } catch (error) {
    rethrowInterrupt(error)
    return toError(error).message
  }
  try {
    // Use a separate thread, so that the action channel closes with it.
    yield* callInThread(install, firmware, connectedTo, adaptor, context)
    return null
  } catch (error) {
    rethrowInterrupt(error)
    const { message } = toError(error)
    logger.error(`exception during firmware upgrade: ${message}`)
    return `Firmware upgrade error: ${message}`
  }
}

function* install(
  { url, checksum, type }: Firmware,
  device: Device,
  adaptor: PtAdaptor,
  context: UpgradeContext,
) {
  const { backend } = yield* getServices()
  const path = `${files.temporary}/fw-${crypto.randomUUID()}.bin`
  const download = backend.getFile({ url: getAddress(`${url}`), path })
  try {
    yield* call(() => download)
    const size = yield* call(() => files.size(path))
    logger.debug(`downloaded ${size} bytes to ${path}`)
    const digest = yield* call(() => files.md5(path))
    assert(toBase64(digest) === checksum, 'file checksum mismatch')
    yield* transfer(path, size, `${type}`, adaptor, context)
    yield* forgetFirmware(device)
  } finally {
    // The download continues after an interruption. Delete its file once it has finished.
    void download.then(() => files.delete(path)).catch(() => {})
  }
}

function* transfer(
  path: string,
  size: number,
  type: string,
  adaptor: PtAdaptor,
  context: UpgradeContext,
) {
  const accepted = createDeferred<ReadonlyMap<string, string>>()
  const ended = createDeferred<ReadonlyMap<string, string>>()
  const end = () => call(() => ended.promise)
  adaptor.SFSdeferred = accepted
  adaptor.RFEdeferred = ended
  try {
    yield* call(() => adaptor.sendCommand(`RFS&C=R&Z=${size}&I=${type}`))
    const answer = yield* race({
      accepted: call(() => accepted.promise),
      ended: end(),
      timeout: delay(answerMs),
    })
    assert(!answer.timeout, 'no response from RFS')
    if (answer.ended) throw new Error(`got RFE ${JSON.stringify(Object.fromEntries(answer.ended))}`)
    const status = answer.accepted?.get('S')
    assert(status === '0', `got SFS result ${status}`)

    const connects = yield* actionChannel(isConnected)
    // The module can end a transfer early.
    yield* race({ sent: ptSendFirmware(path, size, adaptor, context), ended: end() })
    const { ended: result } = yield* race({ ended: end(), timeout: delay(resultMs) })
    assert(result, 'timeout waiting for RFE')
    const code = result.get('u') ?? ''
    const text = statusTexts.get(code)
    assert(code === '0', `Update status: ${code}${text ? ` ${text}` : ''}`)
    yield* report({ progress: 1, context })

    const hasReconnected =
      type === `${restartingType}` &&
      (yield* race({ connected: take(connects), timeout: delay(restartMs) })).connected
    if (!hasReconnected) yield* call(() => adaptor.configureDevice([], true))
  } finally {
    adaptor.SFSdeferred = adaptor.RFEdeferred = null
  }
}

const isConnected = (action: Action) => isOfType(action, END_CONNECT) && action.success

/** Removes the installed firmware from the module's list. */
function* forgetFirmware({ uid }: Device) {
  const { getState } = yield* getServices()
  const { connectedTo } = getState().device
  if (connectedTo?.uid !== uid) return
  const fwInfo = connectedTo.deviceInfo?.fwInfo?.slice(1)
  yield* retryUntilStored(updateDeviceInfo({ fwInfo }))
}

/**
 * Adds HTTPS to the address. Files on the firmware service's own host use the scheme of that
 * service, which may run on a developer's machine.
 */
function getAddress(url: string) {
  const [, scheme, host] = /^(\w+:)\/\/([^/]+)/.exec(Config.FIRMWARE_URL) ?? []
  return `${url.split('/', 1)[0] === host ? scheme : 'https:'}//${url}`
}

const toBase64 = (hexadecimal: string) =>
  btoa(hexadecimal.replace(/../g, pair => String.fromCharCode(Number.parseInt(pair, 16))))
