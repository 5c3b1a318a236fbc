import { sleep } from 'app/core/async/sleep'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { bluetooth } from 'app/platform/bluetooth'
import type {
  AdapterState,
  Characteristic,
  Peripheral,
  Service,
} from 'app/platform/bluetooth/types'
import { PtAdaptor } from '../adaptors/pt'
import { XirgoAdaptor } from '../adaptors/xirgo'
import type { AdaptorChannel, DeviceAdaptor } from '../types'
import { DeviceChannel } from './DeviceChannel'

const logger = getLogger('app.services.eld.channels.ble')

const connectTimeoutMs = 15_000
const resultIntervalMs = 1000
const queryRetryMs = 18_000
const rssiIntervalMs = 1800

/** What one scan knows of the peripherals it has met, by their ids. */
interface ScanRun {
  lastProcessed: Map<string, number>
  /** Null while the module is asked for its serial number. */
  queries: Map<string, DeviceAdaptor | null>
  hasResult: boolean
}

/** Reaches the modules over the phone's Bluetooth. */
export class BleChannel extends DeviceChannel implements AdaptorChannel {
  isSupported = true
  private isReady = false
  private isEnumerating = false
  private isConnecting = false
  private bleState: AdapterState | null = null
  private writeCh: Characteristic | null = null
  private subscriptions: (() => void)[] = []
  private isRefreshingRssi = false

  constructor() {
    super()
    try {
      bluetooth.listen(state => this.onState(state))
    } catch (error) {
      logger.warn(`no Bluetooth: ${describeError(toError(error))}`)
    }
  }

  getState() {
    return this.bleState
  }

  beginEnumeration() {
    if (this.isEnumerating) return
    this.isEnumerating = true
    if (this.isReady) this.scan()
  }

  endEnumeration() {
    if (!this.isEnumerating) return
    this.isEnumerating = false
    if (this.isReady) bluetooth.stopScan()
  }

  async connect(adaptor: DeviceAdaptor) {
    const peripheral = getPeripheral(adaptor)
    this.isConnecting = true
    try {
      await this.configure(adaptor, peripheral, await peripheral.connect(connectTimeoutMs))
    } catch (error) {
      // With the link left open the module could not be found again.
      await this.disconnect(adaptor).catch(() => {})
      throw error
    } finally {
      this.isConnecting = false
    }
    const { vin, displayFwVersion, engineConnected } = adaptor
    if (vin) this.onPropertyChanged({ name: 'vin', value: vin })
    if (displayFwVersion)
      this.onPropertyChanged({ name: 'firmwareVersion', value: displayFwVersion })
    if (engineConnected !== null)
      this.onPropertyChanged({ name: 'engineConnected', value: engineConnected })
  }

  async disconnect(adaptor: DeviceAdaptor, isLinkGone = false) {
    logger.debug('in ble:disconnect')
    const peripheral = getPeripheral(adaptor)
    this.endForwarding()
    await adaptor.closeDevice()
    for (const end of this.subscriptions) end()
    this.subscriptions = []
    this.writeCh = null
    if (this.isConnectedAdaptor(adaptor)) {
      this.endStream()
      this.connectedAdaptor = null
    }
    if (!isLinkGone) await peripheral.cancelConnection()
  }

  async onDeviceDisconnected(error: Error | null, adaptor: DeviceAdaptor, force = false) {
    logger.debug(`lost the connection, error=${error?.message ?? null}`)
    await this.disconnect(adaptor, !force).catch(() => {})
    this.emit('disconnected', adaptor)
  }

  async DEBUGsendCmd(text: string) {
    if (text === '') logger.debug('no msg')
    else await this.getConnectedAdaptor().sendCommand!(text)
  }

  async writeBytes(bytes: Uint8Array, characteristic: Characteristic | null = this.writeCh) {
    if (!characteristic) {
      logger.debug('not connected or not writable')
      throw new Error('unable to write to BLE device')
    }
    const { isWritableWithResponse, isWritableWithoutResponse } = characteristic
    if (!isWritableWithResponse && !isWritableWithoutResponse) {
      logger.debug('given characteristic is not writable')
      throw new Error('given characteristic is not writable')
    }
    await characteristic.write(bytes, !isWritableWithoutResponse)
  }

  private async configure(
    adaptor: DeviceAdaptor,
    peripheral: Peripheral,
    services: readonly Service[],
  ) {
    const stream = adaptor.findStreamCharacteristics?.(services)
    if (stream && !stream.notify) {
      logger.error('could not find the stream service')
      throw new Error('could not find the stream service')
    }
    this.writeCh = stream?.write ?? null
    this.connectedAdaptor = adaptor
    void this.refreshRssi()
    this.subscriptions.push(
      peripheral.onDisconnected(error => this.onDeviceDisconnected(error, adaptor)),
    )
    this.forwardProperties(adaptor)
    if (stream?.notify) {
      adaptor.initBleStream?.()
      const end = stream.notify.monitor((error, value) => adaptor.bleStreamHandler?.(error, value))
      this.subscriptions.push(end)
    }
    await adaptor.configureDevice(services)
  }

  private onState(state: AdapterState) {
    logger.debug(`ble new state ${state}`)
    this.bleState = state
    this.emit('state', state)
    if (state === 'Unsupported') this.isSupported = false
    if (state === 'PoweredOn' && !this.isReady) {
      this.isReady = true
      setTimeout(() => {
        if (this.isEnumerating && this.isReady) this.scan()
      }, 100)
    }
    if (!['Resetting', 'Unauthorized', 'PoweredOff'].includes(state)) return
    const wasReady = this.isReady
    this.isReady = false
    if (wasReady && this.connectedAdaptor)
      void this.onDeviceDisconnected(new Error(state), this.connectedAdaptor)
  }

  private scan() {
    const run: ScanRun = { lastProcessed: new Map(), queries: new Map(), hasResult: false }
    bluetooth.scan({
      onError: error => {
        logger.info(`ble deviceScan error ${error.message}`)
        this.isEnumerating = false
        run.hasResult = false
        this.emit('deviceScanError', error)
      },
      onFound: peripheral => {
        if (!run.hasResult) this.emit('deviceScanError', null)
        run.hasResult = true
        if (this.isEnumerating && !this.isConnecting) this.onFound(peripheral, run)
      },
    })
    if (this.connectedAdaptor) void this.refreshRssi()
  }

  private onFound(peripheral: Peripheral, { lastProcessed, queries }: ScanRun) {
    const { id } = peripheral
    if (!isReading(peripheral.rssi)) peripheral.rssi = null
    const now = Date.now()
    if (now - (lastProcessed.get(id) ?? 0) < resultIntervalMs) return
    lastProcessed.set(id, now)

    // A second link, to ask for the serial number, would cut the live one.
    const live = this.connectedAdaptor?.channelId === id ? this.connectedAdaptor : null
    const known = live ?? queries.get(id)
    if (known) {
      known.obj.rssi = peripheral.rssi ?? known.obj.rssi
      this.foundDevice(known)
      return
    }
    const adaptor = PtAdaptor.identify(peripheral, this) ?? XirgoAdaptor.identify(peripheral, this)
    if (!adaptor || known === null) return
    if (adaptor.serialNumber) this.foundDevice(adaptor)
    else void this.querySerialNumber(adaptor, id, queries)
  }

  private async querySerialNumber(adaptor: DeviceAdaptor, id: string, queries: ScanRun['queries']) {
    queries.set(id, null)
    try {
      await adaptor.querySerialNumber?.()
    } catch {
      // The adaptor has logged it, and the module is asked again.
    }
    if (adaptor.serialNumber) queries.set(id, adaptor)
    else setTimeout(() => queries.delete(id), queryRetryMs)
  }

  /** While the driver looks at the modules around, the connected one shows its signal, too. */
  private async refreshRssi() {
    const adaptor = this.connectedAdaptor
    if (!adaptor || this.isRefreshingRssi) return
    this.isRefreshingRssi = true
    while (this.connectedAdaptor === adaptor && this.isEnumerating) {
      try {
        const rssi = await getPeripheral(adaptor).readRssi()
        if (isReading(rssi) && rssi !== adaptor.obj.rssi) {
          adaptor.obj.rssi = rssi
          this.emit('adaptorPropertyChanged', { adaptor, change: { name: 'rssi', value: rssi } })
        }
      } catch (error) {
        logger.debug(`readRSSI error ${toError(error).message}`)
      }
      await sleep(rssiIntervalMs)
    }
    this.isRefreshingRssi = false
  }
}

function getPeripheral({ obj }: DeviceAdaptor) {
  if (!('connect' in obj)) throw new Error('the module is no Bluetooth peripheral')
  return obj as Peripheral
}

/** With 127 and more an adapter says that it couldn't measure. */
const isReading = (rssi: number | null): rssi is number => rssi !== null && rssi < 127
