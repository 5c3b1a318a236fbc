import { assert } from 'app/core/assert'
import { createDeferred, type Deferred } from 'app/core/async/Deferred'
import { sleep } from 'app/core/async/sleep'
import { Emitter } from 'app/core/Emitter'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { RawDataType } from 'app/models/vehicle/RawData'
import type { Characteristic, Service } from 'app/platform/bluetooth/types'
import type { AdaptorChannel, AdaptorEvents, DeviceAdaptor, PeripheralHandle } from '../../types'
import { readGps, readNumber, readTroubleCodes, readVin, type TroubleCodes } from './conversions'
import { HandOver } from './HandOver'
import { MessageBuffer } from './MessageBuffer'
import {
  findMissingKey,
  fuelSubscriptions,
  type PtMessage,
  readMessage,
  recordTypes,
  settings,
} from './messages'
import { isLiveRecord, readRecord } from './readRecord'

const logger = getLogger('app.services.eld.adaptors.pt')

const packetLength = 20
const silenceCheckMs = 11_110
/** After a longer pause between two checks it was the phone that slept. */
const longestCheckMs = 16_665
const longestSilenceMs = 31_000
const troubleCodePollMs = 300_000
const troubleCodesValidMs = 30 * 60_000
const fuelLevelValidMs = 60_000
const connectTimeoutMs = 10_000

interface Timed<T> {
  value: T
  time: number
}

type Reply = PtMessage['values']

/** Speaks with the modules PT30 and PT40, which take commands and send records as lines of text. */
export class PtAdaptor extends Emitter<AdaptorEvents> implements DeviceAdaptor {
  readonly productName: string
  realModelNo: string | null = null
  firmwareVersion: string | null = null
  btFirmwareVersion: string | null = null
  vin = ''
  engineConnected: boolean | null = null
  engineRunning: boolean | null = null
  readonly canRetrievePastSeqGens = false
  /** Placed here by a firmware transfer, which then gets the module's next answer of the kind. */
  SFSdeferred: Deferred<Reply> | null = null
  RFEdeferred: Deferred<Reply> | null = null

  private vinHadError = false
  private readonly buffer = new MessageBuffer()
  private controlRead: Characteristic | null = null
  private controlWrite: Characteristic | null = null
  private transferWrite: Characteristic | null = null
  private readonly waitForResponse = new Map<string, Set<Deferred>>()
  private readonly unknownEvents = new Set<string>()
  private readonly handOver: HandOver
  private hasTroubleCodes = false
  private troubleCodes: Timed<TroubleCodes> | null = null
  private readonly fuelLevels = new Map<string, Timed<number>>()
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
    this.handOver = new HandOver({
      sendCommand: text => this.sendCommand(text),
      doCommand: (text, timeoutMs) => this.doCommand(text, timeoutMs),
      isWaitingFor: name => this.waitForResponse.has(name),
      emitRecord: record => this.emit('newStoredBleRecord', record),
      emitProgress: value => this.emit('propertyChanged', { name: 'syncProgress', value }),
    })
  }

  /** Null for a peripheral of another kind. */
  static identify(peripheral: PeripheralHandle, channel: AdaptorChannel) {
    return /^PT[34]0_/.test(peripheral.name ?? '') ? new PtAdaptor(peripheral, channel) : null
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
    return this.handOver.checkIsActive()
  }

  async querySerialNumber() {
    const { obj } = this
    assert(obj.connect && obj.cancelConnection, 'the module has no connection')
    let stopMonitor: (() => void) | undefined
    try {
      const { notify } = this.findStreamCharacteristics(await obj.connect(connectTimeoutMs))
      this.initBleStream()
      stopMonitor = notify?.monitor((error, value) => this.bleStreamHandler(error, value))
      await this.doCommand('RIF', 2000, true)
    } catch (error) {
      logger.debug(`failure during querySerialNumber: ${toError(error).message}`)
      throw error
    } finally {
      stopMonitor?.()
      await obj.cancelConnection().catch(() => {})
      this.forgetCharacteristics()
    }
  }

  findStreamCharacteristics(services: readonly Service[]) {
    const found = services.find(({ id }) => id.startsWith('6e400001'))?.characteristics ?? []
    const find = (start: string) => found.find(({ id }) => id.startsWith(start)) ?? null
    this.controlRead = find('6e400003')
    this.controlWrite = find('6e400002')
    this.transferWrite = find('6e400004')
    return { notify: this.controlRead, write: this.controlWrite }
  }

  initBleStream() {
    this.buffer.clear()
  }

  bleStreamHandler(error: Error | null, value: Uint8Array) {
    if (error) {
      logger.debug(`bleStreamHandler: ${error.message}`)
      return
    }
    const message = this.buffer.add(value)
    if (message !== null) this.parseMessage(message)
  }

  /** Takes one message; one that can't be read costs only itself. */
  parseMessage(text: string) {
    logger.debug(`received ${text}`)
    const message = readMessage(text)
    try {
      const missing = findMissingKey(message, this.productName)
      if (missing) throw new Error(`missing key ${missing}`)
      this.handleMessage(message)
    } catch (error) {
      logger.warn(`malformed message (${toError(error).message})`)
      this.dismiss(message)
    }
  }

  async configureDevice(_services: readonly Service[] = [], waitForFirmwareChange = false) {
    if (!this.stopListening) {
      const follow = (isStreaming: boolean) => this.handOver.setIsStreaming(isStreaming)
      this.channel.addListener('streaming', follow)
      this.stopListening = () => this.channel.removeListener('streaming', follow)
      this.handOver.resume()
    }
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
    await this.handOver.find()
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
    // The module repeats what it was not thanked for, once it is asked again.
    this.handOver.reset()
    this.forgetCharacteristics()
    this.engineConnected = null
  }

  beginSync() {
    this.handOver.request()
  }

  ackStoredRecord(seqGen: number, seqNo: number) {
    return this.handOver.acknowledge(seqGen, seqNo)
  }

  async deleteStoredRecords(seqGen: number, firstSeqNo: number, lastSeqNo = firstSeqNo) {
    try {
      for (let seqNo = firstSeqNo; seqNo <= lastSeqNo; seqNo++)
        await this.sendCommand(`SEV&S=0&N=${seqNo}&D=${seqGen}`)
    } catch (error) {
      logger.debug(`could not delete stored records: ${toError(error).message}`)
    }
  }

  async sendCommand(text: string) {
    logger.debug(`sending $${text}`)
    if (this.channel.sendSimCommand) this.channel.sendSimCommand(text)
    else await this.sendData(toBytes(`$${text}\r`))
  }

  async sendData(bytes: Uint8Array) {
    for (let start = 0; start < bytes.length; start += packetLength)
      await this.channel.writeBytes!(bytes.slice(start, start + packetLength), this.controlWrite)
  }

  /** Sends a command and waits for its answer; without one it ends with false, or fails if asked to. */
  async doCommand(text: string, timeoutMs: number, failOnTimeout = false): Promise<boolean> {
    const name = text.split('&')[0]
    const reply = createDeferred()
    const waiting = this.waitForResponse.get(name) ?? new Set()
    this.waitForResponse.set(name, waiting.add(reply))
    const timeout = new Error('timeout')
    const timer = setTimeout(() => reply.reject(timeout), timeoutMs)
    try {
      await Promise.race([reply.promise, this.sendCommand(text).then(() => reply.promise)])
      return true
    } catch (error) {
      if (error !== timeout) throw error
      logger.debug(`timed out waiting for response to ${text}`)
      if (failOnTimeout) throw error
      return false
    } finally {
      clearTimeout(timer)
      waiting.delete(reply)
      if (waiting.size === 0) this.waitForResponse.delete(name)
    }
  }

  /** Sends a piece of a firmware file. */
  async sendFileData(bytes: Uint8Array) {
    assert(bytes.length <= packetLength, 'byteArray too long')
    assert(this.transferWrite, 'lost connection')
    await this.channel.writeBytes!(bytes, this.transferWrite)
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

  private async pollDTCs(timeoutMs = 1000) {
    if (this.SFSdeferred) return
    try {
      await this.doCommand('RDG', timeoutMs, true)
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
      return
    }
    if (this.SFSdeferred) this.lastRevTime = now
    if (now - this.lastRevTime < longestSilenceMs) return
    logger.debug('canceling connection due to REV timeout')
    await this.channel.onDeviceDisconnected(null, this, true)
  }

  private handleMessage(message: PtMessage) {
    const { name, values } = message
    const get = (key: string) => values.get(key) ?? ''
    switch (name) {
      case 'REV':
      case 'RES':
        this.lastRevTime = Date.now()
        this.handleRecord(message)
        break
      case 'SGD':
        this.handleRecord(message)
        break
      case 'SIF':
        if (get('S') === '0') this.takeIdentity(values)
        else logger.trace(`got SIF with S=${get('S')}`)
        break
      case 'SVI':
        this.takeVin(get('v'))
        this.answer('RVI')
        break
      case 'SFS':
        this.SFSdeferred?.resolve(values)
        break
      case 'RFE':
        this.RFEdeferred?.resolve(values)
        break
      case 'SEN':
        this.answer('REN')
        this.handOver.setCount(readNumber(get('h')))
        break
      case 'SDG':
        if (get('S') === '0') this.takeTroubleCodes(get('e'))
        this.answer('RDG')
        break
      case 'RSD':
        this.takeFuelLevel(get('d'))
        break
      case 'SSV':
      case 'SER':
      case 'SSS':
        this.answer(name.replace(/^S/, 'R'))
    }
  }

  private handleRecord(message: PtMessage) {
    const { name, text, values } = message
    const isLive = isLiveRecord(message)
    // The newer method hands these over in its own way.
    if (name === 'REV' && !isLive && this.handOver.hasNewMethod) return
    const gps = readGps(values.get('G')!)
    if (!gps) throw new Error('not enough items in GPS field')
    if (!isLive && !this.handOver.take(text)) return

    const type = this.getRecordType(values.get('E')!, text)
    const { record, engineConnected } = readRecord(message, type, gps, {
      productName: this.productName,
      firmwareVersion: this.firmwareVersion,
      hasNoVin: this.hasNoVin,
      troubleCodes: getValid(this.troubleCodes, troubleCodesValidMs),
      fuelLevel1: getValid(this.fuelLevels.get('96'), fuelLevelValidMs),
      fuelLevel2: getValid(this.fuelLevels.get('38'), fuelLevelValidMs),
    })
    if (!isLive) {
      this.handOver.add(record)
      return
    }
    this.engineRunning = record.engineRunning
    this.followEngine(engineConnected)
    if (name === 'SGD') this.answer('RGD')
    else this.emit('newStreamedBleRecord', record)
  }

  /** Lets the module go on after a stored record that can't be read. */
  private dismiss({ name, text, values }: PtMessage) {
    const [seqGen, seqNo] = [values.get('D'), values.get('N')].map(readNumber)
    if (seqGen === null || seqNo === null || !['REV', 'RES'].includes(name)) return
    if (isLiveRecord({ name, text, values })) return
    void this.ackStoredRecord(seqGen, seqNo)
  }

  private getRecordType(code: string, text: string) {
    if (code in recordTypes) return recordTypes[code]
    if (!this.unknownEvents.has(code)) logger.debug(`unrecognized event ${code}, msg=${text}`)
    this.unknownEvents.add(code)
    return RawDataType.Missing
  }

  private followEngine(isConnected: boolean) {
    if (isConnected === this.engineConnected) return
    if (isConnected && this.engineConnected !== null && this.hasNoVin) {
      // The engine has woken up, and with it comes the VIN.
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
      if (this.vin !== known) this.emit('propertyChanged', { name: 'vin', value: this.vin })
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
      this.handOver.hasNewMethod = isPt40 || level >= 86
      logger.debug(
        `firmware=${version}, dtcAvailable=${this.hasTroubleCodes}, newRetrievalMethod=${this.handOver.hasNewMethod}`,
      )
    }
    this.serialNumber = get('L')
    this.realModelNo = get('P')
    const vin = get('v')
    if (vin !== null) this.takeVin(vin.replace('*', ''))
    this.answer('RIF')
  }

  private takeVin(text: string) {
    const { vin, hadError } = readVin(text)
    this.vin = vin
    this.vinHadError = hadError
  }

  private takeTroubleCodes(list: string) {
    const value = readTroubleCodes(list)
    if (!value) logger.debug('invalid or unrecognized SDG')
    this.troubleCodes = value && { value, time: Date.now() }
  }

  private takeFuelLevel(report: string) {
    const [parameter, , value, ...rest] = report.split(',')
    const raw = readNumber(value)
    if (raw === null || rest.length > 0) logger.debug('incorrect number of fields in RSD')
    else this.fuelLevels.set(parameter, { value: (100 * raw) / 255, time: Date.now() })
  }

  private get hasNoVin() {
    return this.vin === '' && !this.vinHadError
  }

  private answer(command: string) {
    for (const reply of this.waitForResponse.get(command) ?? []) reply.resolve()
  }

  private forgetCharacteristics() {
    this.controlRead = this.controlWrite = this.transferWrite = null
  }
}

function getValid<T>(held: Timed<T> | null | undefined, validMs: number): T | null {
  return held && Date.now() - held.time < validMs ? held.value : null
}

function toBytes(text: string) {
  return Uint8Array.from(text, letter => letter.charCodeAt(0))
}
