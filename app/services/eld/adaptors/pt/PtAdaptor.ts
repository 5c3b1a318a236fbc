import { assert } from 'app/core/assert'
import type { Deferred } from 'app/core/async/Deferred'
import { limitTime } from 'app/core/async/limitTime'
import { sleep } from 'app/core/async/sleep'
import { Emitter, listen } from 'app/core/Emitter'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { RawDataType } from 'app/models/vehicle/RawData'
import type { Service } from 'app/platform/bluetooth/types'
import type { AdaptorChannel, AdaptorEvents, DeviceAdaptor, PeripheralHandle } from '../../types'
import { readVin } from '../readVin'
import { BleStream } from './BleStream'
import { Commands } from './Commands'
import { readNumber } from './conversions'
import {
  codesWithoutType,
  findMissingKey,
  fuelSubscriptions,
  type PtMessage,
  readMessage,
  recordTypes,
  settings,
} from './messages'
import { RecordTransfer } from './RecordTransfer'
import { Reports } from './Reports'
import { isLiveRecord, readRecord } from './readRecord'

const logger = getLogger('app.services.eld.adaptors.pt')

const silenceCheckMs = 11_110
/** A longer pause between two checks means that the phone was asleep. */
const longestCheckMs = 16_665
const silenceTimeoutMs = 31_000
const troubleCodePollMs = 300_000
const connectTimeoutMs = 10_000

type Reply = PtMessage['values']

/** Controls PT30 and PT40 modules, which take commands and send records as lines of text. */
export class PtAdaptor extends Emitter<AdaptorEvents> implements DeviceAdaptor {
  readonly productName: string
  readonly keepsRecords = true
  realModelNo: string | null = null
  firmwareVersion: string | null = null
  btFirmwareVersion: string | null = null
  vin: string | null = null
  engineConnected: boolean | null = null
  engineRunning: boolean | null = null
  /** A firmware transfer sets these to get the module's next SFS and RFE messages. */
  SFSdeferred: Deferred<Reply> | null = null
  RFEdeferred: Deferred<Reply> | null = null

  private vinHadError = false
  private readonly stream: BleStream
  private readonly commands = new Commands(text => this.sendCommand(text))
  private readonly recordTransfer = new RecordTransfer(this.commands, {
    onRecord: record => this.emit('newStoredBleRecord', record),
    onProgress: value => this.emit('propertyChanged', { name: 'syncProgress', value }),
  })
  private readonly knownCodes = new Set(codesWithoutType)
  private readonly reports = new Reports()
  private hasTroubleCodes = false
  private lastRevTime = 0
  private lastTimeoutCheck = 0
  private silenceTimer: ReturnType<typeof setInterval> | null = null
  private troubleCodeTimer: ReturnType<typeof setInterval> | null = null
  private stopListening: (() => void) | null = null
  private isRefreshingVin = false

  constructor(
    readonly obj: PeripheralHandle,
    readonly channel: AdaptorChannel,
    public serialNumber: string | null = null,
  ) {
    super()
    this.productName = (obj.name ?? '').slice(0, 4)
    this.stream = new BleStream(channel)
  }

  /** Returns null if the peripheral isn't a PT30 or PT40. */
  static identify(
    peripheral: PeripheralHandle,
    channel: AdaptorChannel,
    serialNumber?: string | null,
  ) {
    const isOurs = /^PT[34]0_/.test(peripheral.name ?? '')
    return isOurs ? new PtAdaptor(peripheral, channel, serialNumber) : null
  }

  get displayName() {
    return `${this.productName} ${this.serialNumber}`
  }
  get channelId() {
    return this.obj.id ?? null
  }
  get rssi() {
    return this.obj.rssi
  }
  get displayFwVersion() {
    return this.firmwareVersion && `${this.firmwareVersion} / ${this.btFirmwareVersion}`
  }
  get isSyncing() {
    return this.recordTransfer.checkIsActive()
  }

  async querySerialNumber() {
    const { obj } = this
    assert(obj.connect && obj.cancelConnection, 'the module has no connection')
    let stopMonitor: (() => void) | undefined
    try {
      const services = await limitTime(obj.connect(), connectTimeoutMs)
      const stream = this.findStreamCharacteristics(services)
      this.initBleStream()
      stopMonitor = stream?.monitor((error, value) => this.bleStreamHandler(error, value))
      await this.doCommand('RIF', 2000, true)
    } catch (error) {
      logger.debug(`failure during querySerialNumber: ${toError(error).message}`)
      throw error
    } finally {
      stopMonitor?.()
      await obj.cancelConnection().catch(() => {})
      this.stream.forgetCharacteristics()
    }
  }

  findStreamCharacteristics(services: readonly Service[]) {
    return this.stream.findCharacteristics(services)
  }

  initBleStream() {
    this.stream.clear()
  }

  bleStreamHandler(error: Error | null, value: Uint8Array) {
    if (error) {
      logger.debug(`bleStreamHandler: ${error.message}`)
      return
    }
    const message = this.stream.receive(value)
    if (message !== null) this.parseMessage(message)
  }

  /** Handles one message. If it can't be read, it is skipped and doesn't affect the others. */
  parseMessage(text: string) {
    logger.debug(`received ${text}`)
    const message = readMessage(text)
    const { name } = message
    const missing = findMissingKey(message, this.productName)
    if (missing) this.refuse(message, `missing key ${missing}`)
    else if (name === 'REV' || name === 'RES' || name === 'SGD') this.handleRecord(message)
    else this.handleReply(message)
  }

  async configureDevice(_services: readonly Service[] = [], waitForFirmwareChange = false) {
    this.stopListening ??= listen(this.channel, 'streaming', isStreaming =>
      this.recordTransfer.setIsStreaming(isStreaming),
    )
    await this.identifyModule(waitForFirmwareChange)
    if (this.productName === 'PT40') await this.doCommand('RVI&Q=1', 1000)
    for (const setting of settings[this.productName] ?? []) await this.doCommand(setting, 350)
    if (this.hasTroubleCodes && !this.troubleCodeTimer) {
      this.troubleCodeTimer = setInterval(() => this.pollDTCs(), troubleCodePollMs)
      await this.pollDTCs()
    }
    if (this.productName === 'PT30') {
      for (const subscription of fuelSubscriptions) await this.doCommand(subscription, 400)
      await this.doCommand('RGD', 8000)
    }
    await this.recordTransfer.find()
    this.lastRevTime = this.lastTimeoutCheck = Date.now()
    this.silenceTimer ??= setInterval(() => this.timeoutCheck(), silenceCheckMs)
  }

  async closeDevice() {
    logger.debug('in closeDevice()')
    if (this.silenceTimer) clearInterval(this.silenceTimer)
    if (this.troubleCodeTimer) clearInterval(this.troubleCodeTimer)
    this.silenceTimer = this.troubleCodeTimer = null
    this.stopListening?.()
    this.stopListening = null
    this.recordTransfer.reset()
    this.commands.cancel()
    this.stream.forgetCharacteristics()
    this.engineConnected = null
  }

  beginSync() {
    this.recordTransfer.request()
  }

  ackStoredRecord(seqGen: number, seqNo: number) {
    return this.recordTransfer.acknowledge(seqGen, seqNo)
  }

  async sendCommand(text: string) {
    logger.debug(`sending $${text}`)
    if (this.channel.sendSimCommand) this.channel.sendSimCommand(text)
    else await this.stream.send(text)
  }

  /** Resolves to false on a timeout, or rejects if `failOnTimeout` is set. */
  doCommand(text: string, timeoutMs: number, failOnTimeout?: boolean) {
    return this.commands.run(text, timeoutMs, failOnTimeout)
  }

  /** Sends a packet of a firmware file. */
  sendFileData(packet: Uint8Array) {
    return this.stream.sendFileData(packet)
  }

  private async identifyModule(waitForFirmwareChange: boolean) {
    const known = waitForFirmwareChange ? this.firmwareVersion : null
    const [tries, timeoutMs] = waitForFirmwareChange ? [10, 10_000] : [4, 5000]
    for (let count = 0; count < tries; count++) {
      await this.doCommand('RIF', timeoutMs)
      if (this.firmwareVersion !== known) return
      await sleep(2000)
    }
  }

  private async pollDTCs() {
    if (this.SFSdeferred) return
    try {
      await this.doCommand('RDG', 1000, true)
    } catch (error) {
      logger.debug(`ignoring error from doCommand(RDG): ${toError(error).message}`)
    }
  }

  private async timeoutCheck() {
    const now = Date.now()
    const sinceCheck = now - this.lastTimeoutCheck
    this.lastTimeoutCheck = now
    if (sinceCheck > longestCheckMs) {
      logger.debug('skipping timeout check due to high latency')
      // The phone may have missed records while it was asleep.
      this.lastRevTime = now
      return
    }
    if (this.SFSdeferred) this.lastRevTime = now
    if (now - this.lastRevTime < silenceTimeoutMs) return
    logger.debug('canceling connection due to REV timeout')
    await this.channel.onDeviceDisconnected(null, this, true)
  }

  private handleReply({ name, values }: PtMessage) {
    const get = (key: string) => values.get(key) ?? ''
    switch (name) {
      case 'SIF':
        if (get('S') === '0') this.takeIdentity(values)
        else logger.trace(`got SIF with S=${get('S')}`)
        break
      case 'SVI':
        this.takeVin(get('v'))
        this.commands.answer('RVI')
        break
      case 'SFS':
        this.SFSdeferred?.resolve(values)
        break
      case 'RFE':
        this.RFEdeferred?.resolve(values)
        break
      case 'SEN':
        this.recordTransfer.setCount(readNumber(get('h')))
        this.commands.answer('REN')
        break
      case 'SDG':
        if (get('S') === '0') this.reports.takeTroubleCodes(get('e'))
        this.commands.answer('RDG')
        break
      case 'RSD':
        this.reports.takeFuelLevel(get('d'))
        break
      case 'SSV':
      case 'SER':
      case 'SSS':
        this.commands.answer(name.replace(/^S/, 'R'))
    }
  }

  private handleRecord(message: PtMessage) {
    const { name, text } = message
    const isLive = isLiveRecord(message)
    if (name !== 'SGD') this.lastRevTime = Date.now()
    if (!isLive && !this.recordTransfer.expects(message)) return

    const result = this.tryToRead(message)
    if (!result) return
    const { record, engineConnected } = result
    if (!isLive) {
      this.recordTransfer.add(record, text)
      return
    }
    this.engineRunning = record.engineRunning
    this.followEngine(engineConnected)
    if (name === 'SGD') this.commands.answer('RGD')
    else this.emit('newStreamedBleRecord', record)
  }

  private tryToRead(message: PtMessage) {
    try {
      return readRecord(message, this.getRecordType(message), {
        productName: this.productName,
        firmwareVersion: this.firmwareVersion,
        hasNoVin: this.hasNoVin,
        reports: this.reports,
      })
    } catch (error) {
      this.refuse(message, toError(error).message)
      return null
    }
  }

  private refuse(message: PtMessage, reason: string) {
    logger.warn(`malformed message (${reason})`)
    if (isLiveRecord(message) || !this.recordTransfer.expects(message)) return
    // Acknowledge the record. Otherwise, the module would repeat it forever, and hold back the ones
    // after it.
    const [seqGen, seqNo] = ['D', 'N'].map(key => readNumber(message.values.get(key)))
    if (seqGen !== null && seqNo !== null) void this.ackStoredRecord(seqGen, seqNo)
  }

  private getRecordType({ values, text }: PtMessage) {
    const code = values.get('E') ?? ''
    const type = recordTypes.get(code)
    if (type) return type
    if (!this.knownCodes.has(code)) logger.debug(`unrecognized event ${code}, msg=${text}`)
    this.knownCodes.add(code)
    return RawDataType.Missing
  }

  private followEngine(isConnected: boolean) {
    if (isConnected === this.engineConnected) return
    if (isConnected && this.engineConnected !== null && this.hasNoVin) {
      // The engine has just woken up, so the module can now read the VIN.
      if (this.isRefreshingVin) return
      logger.debug('re-querying for vin')
      this.isRefreshingVin = true
      setTimeout(() => this.refreshVin(true))
    } else {
      this.setEngineConnected(isConnected)
    }
  }

  private async refreshVin(setEngineConnected: boolean) {
    const known = this.vin
    try {
      if (!(await this.doCommand(this.productName === 'PT40' ? 'RVI&Q=1' : 'RIF', 5000))) return
      if (this.vin !== null && this.vin !== known)
        this.emit('propertyChanged', { name: 'vin', value: this.vin })
      if (setEngineConnected && !this.engineConnected) this.setEngineConnected(true)
    } catch (error) {
      logger.debug(`refreshVin error ${toError(error).message}`)
    } finally {
      this.isRefreshingVin = false
    }
  }

  private setEngineConnected(value: boolean) {
    this.engineConnected = value
    this.emit('propertyChanged', { name: 'engineConnected', value })
  }

  private takeIdentity(values: Reply) {
    const get = (key: string) => values.get(key) ?? null
    const [version, btVersion] = [get('M'), get('B')]
    if (version !== this.firmwareVersion || btVersion !== this.btFirmwareVersion) {
      this.firmwareVersion = version
      this.btFirmwareVersion = btVersion
      this.emit('propertyChanged', { name: 'firmwareVersion', value: this.displayFwVersion! })
      const level = Number.parseInt(version ?? '', 10)
      const isPt40 = this.productName === 'PT40'
      this.hasTroubleCodes = isPt40 || level >= 45
      this.recordTransfer.hasNewMethod = isPt40 || level >= 86
      logger.debug(
        `firmware=${version}, dtcAvailable=${this.hasTroubleCodes}, newRetrievalMethod=${this.recordTransfer.hasNewMethod}`,
      )
    }
    this.serialNumber = get('L')
    this.realModelNo = get('P')
    const vin = get('v')
    if (vin !== null) this.takeVin(vin.replace('*', ''))
    this.commands.answer('RIF')
  }

  private takeVin(text: string) {
    const { vin, hadError } = readVin(text)
    this.vin = vin
    this.vinHadError = hadError
  }

  private get hasNoVin() {
    return !this.vin && !this.vinHadError
  }
}
