import { limitTime } from 'app/core/async/limitTime'
import { sleep } from 'app/core/async/sleep'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { bluetooth as phoneBluetooth } from 'app/platform/bluetooth'
import type {
  AdapterState,
  Bluetooth,
  Characteristic,
  Peripheral,
  Service,
} from 'app/platform/bluetooth/types'
import { PtAdaptor } from '../adaptors/pt/PtAdaptor'
import { XirgoAdaptor } from '../adaptors/xirgo/XirgoAdaptor'
import type { AdaptorChannel, DeviceAdaptor } from '../types'
import { DeviceChannel, describeModule } from './DeviceChannel'

const logger = getLogger('app.services.eld.channels.ble')

const connectTimeoutMs = 15_000
/** Reading the signal, writing and disconnecting take milliseconds, unless the module is gone. */
const operationTimeoutMs = 5000
const scanDelayMs = 100
/** Android stops reporting results after ten minutes, so the scan is restarted before that. */
const scanPeriodMs = 9 * 60_000
/** Android rejects the sixth scan within 30 seconds. */
const scanRetryMs = 35_000
const resultIntervalMs = 1000
const queryTimeoutMs = 18_000
const queryRetryMs = 18_000
const rssiIntervalMs = 1800

/** What is known about the peripherals found since the search started, by their IDs. */
interface ScanRun {
  lastProcessed: Map<string, number>
  /** Peripherals that were asked for their serial number. */
  asked: Set<string>
  /** Peripherals that have reported their serial number. */
  known: Map<string, DeviceAdaptor>
  hasResult: boolean
}

/** A module that the phone should connect to as soon as it is in range. */
interface Reconnection {
  readonly adaptor: DeviceAdaptor
  /** Null until the phone has connected. */
  services: readonly Service[] | null
}

/** Connects to modules over the phone's Bluetooth. */
export class BleChannel extends DeviceChannel implements AdaptorChannel {
  private isReady = false
  private isEnumerating = false
  /** The connection attempt in progress. A disconnect cancels it by setting this to null. */
  private attempt: { adaptor: DeviceAdaptor } | null = null
  private bleState: AdapterState | null = null
  private subscriptions: (() => void)[] = []
  private scanTimer: ReturnType<typeof setTimeout> | undefined
  private isRefreshingRssi = false
  private reconnection: Reconnection | null = null
  /**
   * Operations that close the connection when they end, by peripheral ID. Anything else that uses
   * the peripheral has to wait, because its connection would be closed, too.
   */
  private readonly heldLinks = new Map<string, Promise<void>>()

  constructor(private readonly bluetooth: Bluetooth = phoneBluetooth) {
    super()
    try {
      this.bluetooth.listen(state => this.onState(state))
    } catch (error) {
      logger.warn(`no Bluetooth: ${describeError(toError(error))}`)
    }
  }

  getState() {
    return this.bleState
  }

  beginEnumeration() {
    if (this.isEnumerating) return
    clearTimeout(this.scanTimer)
    this.isEnumerating = true
    if (this.isReady) this.scan()
  }

  endEnumeration() {
    clearTimeout(this.scanTimer)
    if (!this.isEnumerating) return
    this.isEnumerating = false
    if (this.isReady) this.bluetooth.stopScan()
  }

  async connect(adaptor: DeviceAdaptor) {
    const peripheral = getPeripheral(adaptor)
    const attempt = { adaptor }
    this.attempt = attempt
    const checkIsWanted = () => {
      if (this.attempt !== attempt) throw new Error('disconnected meanwhile')
    }
    try {
      let services = this.takeReconnection(adaptor)
      if (!services) {
        await this.heldLinks.get(peripheral.id)
        checkIsWanted()
        const begin = Date.now()
        services = await limitTime(peripheral.connect(), connectTimeoutMs)
        checkIsWanted()
        // Timers don't run while the phone sleeps, so the timeout may be hours late. The module may
        // have been away in the meantime.
        if (Date.now() - begin > connectTimeoutMs) throw new Error('the phone slept meanwhile')
      }
      await this.configure(adaptor, peripheral, services)
      checkIsWanted()
      // A module found by a scan has answered before. One that `reconnect` connected to isn't back
      // until it answers.
      if (adaptor.firmwareVersion === null) throw new Error('the module does not answer')
    } catch (error) {
      // If the connection stayed open, a scan couldn't find the module again.
      if (this.attempt === attempt) await this.disconnect(adaptor).catch(() => {})
      throw error
    }
    this.attempt = null
    const { vin, displayFwVersion, engineConnected } = adaptor
    if (vin !== null) this.onPropertyChanged({ name: 'vin', value: vin })
    if (displayFwVersion)
      this.onPropertyChanged({ name: 'firmwareVersion', value: displayFwVersion })
    if (engineConnected !== null)
      this.onPropertyChanged({ name: 'engineConnected', value: engineConnected })
  }

  async reconnect(lost: DeviceAdaptor) {
    const peripheral = getPeripheral(lost)
    if (this.heldLinks.has(peripheral.id)) throw new Error('its link is still being closed')
    // Create a new adaptor, because what the old one knows about the module may be out of date.
    const reconnection: Reconnection = {
      adaptor: identify(peripheral, this, lost.serialNumber)!,
      services: null,
    }
    this.reconnection = reconnection
    const services = await peripheral.connect(true)
    if (this.reconnection !== reconnection) throw new Error('disconnected meanwhile')
    reconnection.services = services
    return describeModule(reconnection.adaptor)
  }

  async stopReconnecting() {
    const { reconnection } = this
    this.reconnection = null
    if (!reconnection) return
    const { id, cancelConnection } = getPeripheral(reconnection.adaptor)
    await this.holdLink(id, limitTime(cancelConnection(), operationTimeoutMs))
  }

  async disconnect(adaptor: DeviceAdaptor, isLinkGone = false) {
    logger.debug('in ble:disconnect')
    const peripheral = getPeripheral(adaptor)
    if (this.attempt?.adaptor === adaptor) this.attempt = null
    if (this.isConnectedAdaptor(adaptor)) this.release()
    try {
      await adaptor.closeDevice()
      if (!isLinkGone) await limitTime(peripheral.cancelConnection(), operationTimeoutMs)
    } finally {
      // Keep the adaptor until now. If a scan replaced it earlier, the loss of its connection would
      // be ignored.
      if (this.isConnectedAdaptor(adaptor)) this.connectedAdaptor = null
    }
  }

  async onDeviceDisconnected(error: Error | null, adaptor: DeviceAdaptor, force = false) {
    // The phone can report the same lost connection twice, and also a disconnect that the app
    // requested.
    if (this.subscriptions.length === 0) return
    logger.debug(`lost the connection, error=${error?.message ?? null}`)
    await this.disconnect(adaptor, !force).catch(() => {})
    this.emit('disconnected', adaptor)
  }

  async DEBUGsendCmd(text: string) {
    if (text === '') logger.debug('no msg')
    else await this.getConnectedAdaptor().sendCommand!(text)
  }

  async writeBytes(bytes: Uint8Array, characteristic: Characteristic | null) {
    if (!characteristic) {
      logger.debug('not connected or not writable')
      throw new Error('unable to write to BLE device')
    }
    const { isWritableWithResponse, isWritableWithoutResponse } = characteristic
    if (!isWritableWithResponse && !isWritableWithoutResponse) {
      logger.debug('given characteristic is not writable')
      throw new Error('given characteristic is not writable')
    }
    const isWritten = characteristic.write(bytes, !isWritableWithoutResponse)
    await limitTime(isWritten, operationTimeoutMs)
  }

  /**
   * Returns the services that `reconnect` has found, if it has connected to this module. Otherwise,
   * stops reconnecting and returns null.
   */
  private takeReconnection(adaptor: DeviceAdaptor) {
    const { reconnection } = this
    if (reconnection?.adaptor !== adaptor || !reconnection.services) {
      void this.stopReconnecting()
      return null
    }
    this.reconnection = null
    return reconnection.services
  }

  /** Keeps other code from using the peripheral until the work has succeeded or failed. */
  private async holdLink(id: string, work: Promise<unknown>) {
    const end = work.then(
      () => {},
      () => {},
    )
    this.heldLinks.set(id, end)
    await end
    this.heldLinks.delete(id)
  }

  private release() {
    this.endForwarding()
    for (const end of this.subscriptions) end()
    this.subscriptions = []
    this.endStream()
  }

  private async configure(
    adaptor: DeviceAdaptor,
    peripheral: Peripheral,
    services: readonly Service[],
  ) {
    const stream = adaptor.findStreamCharacteristics?.(services)
    if (stream === null) {
      logger.error('could not find the stream service')
      throw new Error('could not find the stream service')
    }
    this.connectedAdaptor = adaptor
    void this.refreshRssi()
    this.subscriptions.push(
      peripheral.onDisconnected(error => this.onDeviceDisconnected(error, adaptor)),
    )
    this.forward(adaptor)
    if (stream) {
      adaptor.initBleStream?.()
      const end = stream.monitor((error, value) => adaptor.bleStreamHandler?.(error, value))
      this.subscriptions.push(end)
    }
    await adaptor.configureDevice(services)
  }

  private onState(state: AdapterState) {
    logger.debug(`ble new state ${state}`)
    this.bleState = state
    this.emit('state', state)
    if (state === 'PoweredOn' && !this.isReady) {
      this.isReady = true
      if (this.isEnumerating) this.scanTimer = setTimeout(() => this.scan(), scanDelayMs)
    }
    if (!['Resetting', 'Unauthorized', 'PoweredOff'].includes(state)) return
    const wasReady = this.isReady
    this.isReady = false
    clearTimeout(this.scanTimer)
    if (wasReady && this.connectedAdaptor)
      void this.onDeviceDisconnected(new Error(state), this.connectedAdaptor)
  }

  private scan(run = createScanRun()) {
    this.scanTimer = setTimeout(() => this.scan(run), scanPeriodMs)
    this.bluetooth.scan({
      onError: error => {
        logger.info(`ble deviceScan error ${error.message}`)
        if (this.isEnumerating) {
          // Retry, because nothing else restarts the scan while the driver is on the road.
          clearTimeout(this.scanTimer)
          this.scanTimer = setTimeout(() => this.beginEnumeration(), scanRetryMs)
        }
        this.isEnumerating = false
        run.hasResult = false
        this.emit('deviceScanError', error)
      },
      onFound: peripheral => {
        if (!run.hasResult) this.emit('deviceScanError', null)
        run.hasResult = true
        if (this.isEnumerating && !this.attempt) this.onFound(peripheral, run)
      },
    })
    if (this.connectedAdaptor) void this.refreshRssi()
  }

  private onFound(peripheral: Peripheral, run: ScanRun) {
    const { id } = peripheral
    if (!isReading(peripheral.rssi)) peripheral.rssi = null
    const now = Date.now()
    if (now - (run.lastProcessed.get(id) ?? 0) < resultIntervalMs) return
    run.lastProcessed.set(id, now)

    // Don't ask these modules for their serial number. The second connection would cut off the
    // current one, or interrupt reconnecting.
    const linked = [this.connectedAdaptor, this.reconnection?.adaptor]
    const known = linked.find(adaptor => adaptor?.channelId === id) ?? run.known.get(id)
    if (known) {
      this.updateRssi(known, peripheral.rssi)
      this.foundDevice(known)
      return
    }
    const adaptor = identify(peripheral, this)
    if (!adaptor) return
    if (adaptor.serialNumber) this.foundDevice(adaptor)
    else if (!run.asked.has(id) && !this.heldLinks.has(id))
      void this.askSerialNumber(adaptor, id, run)
  }

  private async askSerialNumber(adaptor: DeviceAdaptor, id: string, run: ScanRun) {
    run.asked.add(id)
    // The adaptor logs a failure, and the module is asked again later.
    await this.holdLink(id, limitTime(adaptor.querySerialNumber!(), queryTimeoutMs))
    if (adaptor.serialNumber) run.known.set(id, adaptor)
    else setTimeout(() => run.asked.delete(id), queryRetryMs)
  }

  /** Updates the connected module's signal strength while the driver looks at nearby modules. */
  private async refreshRssi() {
    if (this.isRefreshingRssi) return
    this.isRefreshingRssi = true
    while (this.connectedAdaptor && this.isEnumerating) {
      const adaptor = this.connectedAdaptor
      try {
        const reading = getPeripheral(adaptor).readRssi()
        this.updateRssi(adaptor, await limitTime(reading, operationTimeoutMs))
      } catch (error) {
        logger.debug(`readRSSI error ${toError(error).message}`)
      }
      await sleep(rssiIntervalMs)
    }
    this.isRefreshingRssi = false
  }

  private updateRssi(adaptor: DeviceAdaptor, value: number | null) {
    if (!isReading(value) || value === adaptor.obj.rssi) return
    adaptor.obj.rssi = value
    if (this.isConnectedAdaptor(adaptor)) this.onPropertyChanged({ name: 'rssi', value })
  }
}

const createScanRun = (): ScanRun => ({
  lastProcessed: new Map(),
  asked: new Set(),
  known: new Map(),
  hasResult: false,
})

const identify = (peripheral: Peripheral, channel: BleChannel, serialNumber?: string | null) =>
  PtAdaptor.identify(peripheral, channel, serialNumber) ??
  XirgoAdaptor.identify(peripheral, channel)

function getPeripheral({ obj }: DeviceAdaptor) {
  if (!('connect' in obj)) throw new Error('the module is no Bluetooth peripheral')
  return obj as Peripheral
}

/** A Bluetooth adapter reports 127 or more if it couldn't measure the signal. */
const isReading = (rssi: number | null): rssi is number => rssi !== null && rssi < 127
