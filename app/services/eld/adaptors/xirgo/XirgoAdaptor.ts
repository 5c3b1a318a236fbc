/*
 * Polls the characteristics of a module into one set of latest values, and builds records from
 * that set on a timer of its own. A peripheral is first matched to one of two service layouts.
 * Configuring it then finds the characteristics, reads the VIN, the engine bus and the driver ID,
 * and starts the repeaters. The pollers only update the shared values, and a record takes them as
 * they are, so a failed read leaves the previous value in use. A change of ignition or motion in
 * layout B triggers a record at once. Closing can happen during any of these steps, so code that
 * starts timers after an await checks first whether the module is still open.
 */
import { limitTime } from 'app/core/async/limitTime'
import { Emitter } from 'app/core/Emitter'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { formatInstant, toInstant } from 'app/core/time/instant'
import type { Characteristic, Service } from 'app/platform/bluetooth/types'
import type { AdaptorChannel, AdaptorEvents, DeviceAdaptor, PeripheralHandle } from '../../types'
import { readVin } from '../readVin'
import { createRecord, type HeldValues } from './createRecord'
import { Repeater } from './Repeater'
import {
  type CharacteristicEntry,
  type PollClass,
  type ValueName,
  type XirgoService,
  XirgoServiceA,
  XirgoServiceB,
  type XirgoValues,
} from './services'

const logger = getLogger('app.services.eld.adaptors.xirgo')

/**
 * Only the length of this prefix matters: it is cut off the name to get the serial number. What
 * identifies a module is its service ID.
 */
const namePrefix = 'XT6300'
/**
 * Without a limit, one read that never ends would stop its poller for good, as a repeater waits
 * for its run to end.
 */
const readTimeoutMs = 5000
/** How often to write the next driver ID to the module, in ms. */
const driverIdIntervalMs = 238_500
/**
 * The ID after this one is 2 again.
 */
const maxDriverId = 2_147_483_646

/** Reads XT6300 modules. They send no messages, but have a characteristic for each value. */
export class XirgoAdaptor extends Emitter<AdaptorEvents> implements DeviceAdaptor {
  readonly productName = 'XT6300'
  readonly serialNumber: string
  readonly firmwareVersion = 'n/a'
  readonly displayFwVersion = 'not available'
  readonly keepsRecords = false
  readonly isSyncing = false
  /**
   * Null until the module has been configured for the first time.
   */
  engineConnected: boolean | null = null

  /**
   * A value that the layout lacks has no key here, and null means that it hasn't been read since
   * the module was opened.
   */
  private readonly values: HeldValues = {}
  /**
   * Filled when the module is configured and emptied when it is closed, so a read after closing
   * fails at once.
   */
  private readonly found = new Map<
    ValueName,
    { entry: CharacteristicEntry; characteristic: Characteristic }
  >()
  /**
   * The pause starts when a run has ended, so a poller never overlaps itself, though different
   * pollers can interleave. A run that throws ends its repeater, so the pollers must handle failed
   * reads themselves.
   */
  private readonly repeaters = {
    fastest: new Repeater(() => this.fastestPoller(), 500),
    fast: new Repeater(() => this.fastPoller(), 1500),
    slow: new Repeater(() => this.slowPoller(), 10_000),
    record: new Repeater(() => this.emitRawData(), 4000),
  }
  private isOpen = false
  /**
   * Isn't reset by closing, so the numbers go on if the same adaptor is opened again.
   */
  private seqNo = 0
  private lastReadTime: Temporal.Instant | null = null
  private lastRecordTime: Temporal.Instant | null = null
  private driverId = 0
  private driverIdTime = 0

  constructor(
    readonly obj: PeripheralHandle,
    readonly channel: AdaptorChannel,
    private readonly svc: XirgoService,
  ) {
    super()
    this.serialNumber = obj.name?.slice(namePrefix.length) ?? ''
  }

  /** Returns null if the peripheral isn't an XT6300. */
  static identify(peripheral: PeripheralHandle, channel: AdaptorChannel) {
    const svc = [XirgoServiceA, XirgoServiceB].find(({ SERVICE_UUID }) =>
      peripheral.serviceIds?.includes(SERVICE_UUID),
    )
    const hasSerialNumber = (peripheral.name ?? '').length > namePrefix.length
    return svc && hasSerialNumber ? new XirgoAdaptor(peripheral, channel, svc) : null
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
  /**
   * Null if the VIN was never read, but empty if the module has no valid one.
   */
  get vin() {
    return this.values.vin ?? null
  }
  get engineRunning() {
    return this.values.engIgn ?? null
  }

  /**
   * Prepares the module and starts the polling. A missing VIN or engine bus is tolerated, because
   * the fast poll looks for them again, but the connect fails if the driver ID can't be read.
   */
  async configureDevice(services: readonly Service[]) {
    logger.debug('in configureDevice')
    this.isOpen = true
    this.findCharacteristics(services)
    await this.loadVIN()
    this.setEngineConnected(await this.hasEngineBus())
    await this.setDriverId(await this.updateItem('driverId'))
    // closeDevice has already stopped the repeaters in this case, so starting them now would leave
    // timers that nobody stops.
    if (!this.isOpen) throw new Error('the module was closed meanwhile')

    const { fastest, fast, slow, record } = this.repeaters
    // The first runs are spread over 1.3 seconds, and all start well before the first record,
    // which is due after 4 seconds.
    slow.start(100)
    fast.start(700)
    // Only layout B has values that need to be read this often.
    if (this.found.has('moving')) fastest.start(1300)
    record.start()
  }

  /**
   * Doesn't wait for a poll in progress. Its remaining reads find no characteristic, and a stopped
   * repeater doesn't start again.
   */
  async closeDevice() {
    logger.debug('in closeDevice')
    this.isOpen = false
    for (const repeater of Object.values(this.repeaters)) repeater.stop()
    this.found.clear()
  }

  beginSync() {}

  private findCharacteristics(services: readonly Service[]) {
    const { SERVICE_UUID, CHARMAP, unread } = this.svc
    const service = services.find(({ id }) => id === SERVICE_UUID)
    if (!service) throw new Error('the module lacks its service')
    for (const characteristic of service.characteristics) {
      const { id } = characteristic
      const entry = CHARMAP[id]
      if (entry) {
        this.found.set(entry.name, { entry, characteristic })
        // Clears what an earlier connection left, so that old values don't get into new records.
        this.values[entry.name] = null
      } else if (!unread.includes(id)) {
        logger.debug(`unrecognized characteristic ${id}`)
      }
    }
  }

  /**
   * Reads and decodes one value. The value is replaced only if both succeed, so a truncated answer
   * leaves the previous one in place.
   */
  private async updateItem<N extends ValueName>(name: N) {
    const item = this.found.get(name)
    if (!item) throw new Error('the module does not have it')
    const bytes = await limitTime(item.characteristic.read(), readTimeoutMs)
    // The map doesn't tie a name to its type, so the cast does. It holds because each entry has
    // the decoder for its own name.
    const value = item.entry.decode(bytes) as XirgoValues[N]
    this.values[name] = value
    this.lastReadTime = toInstant(Date.now())
    return value
  }

  /** Resolves to false if the value couldn't be read. */
  private async tryUpdate(name: ValueName) {
    try {
      await this.updateItem(name)
      return true
    } catch (error) {
      logger.debug(`could not read ${name}: ${toError(error).message}`)
      return false
    }
  }

  private async loadVIN() {
    await this.tryUpdate('vin')
    // After a failed read this may be a VIN that was corrected before. Reading that again doesn't
    // change it.
    if (this.vin !== null) this.values.vin = readVin(this.vin).vin
  }

  /** Returns true if the module has found the engine bus. Layout B doesn't say, so it's assumed. */
  private async hasEngineBus() {
    if (this.svc === XirgoServiceB) return true
    // A failed read counts as no bus. A protocol that isn't listed decodes to null, which counts
    // as a bus.
    return (await this.tryUpdate('protocol')) && this.values.protocol !== 'NONE'
  }

  private setEngineConnected(value: boolean) {
    if (value === this.engineConnected) return
    this.engineConnected = value
    this.emit('propertyChanged', { name: 'engineConnected', value })
  }

  /** Writes the next driver ID to the module. IDs start again at 2 after the highest one. */
  private async setDriverId(previous: number) {
    this.driverId = previous >= 2 && previous < maxDriverId ? previous + 1 : 2
    // Set before the write, so that a failed write is also followed by a full interval rather than
    // by a retry at the next fast poll.
    this.driverIdTime = Date.now()
    const bytes = new Uint8Array(8)
    // The ID takes bytes 3 to 6, lowest byte first, and the others stay 0: 42 is written as
    // 0000002A00000000.
    new DataView(bytes.buffer).setUint32(3, this.driverId, true)
    try {
      await this.channel.writeBytes!(bytes, this.found.get('driverId')?.characteristic ?? null)
    } catch (error) {
      logger.debug(`writeBytes to driverId: ${toError(error).message}`)
    }
  }

  /**
   * Looks for a change of ignition or motion, and reports it without waiting for the record timer.
   */
  private async fastestPoller() {
    // Kept from before the poll, which overwrites both values.
    const { engIgn, moving } = this.values
    const line = await this.poll('fastest')
    // Null means that there was no earlier reading, so the first one doesn't count as a change.
    const hasChanged =
      (engIgn !== null && engIgn !== this.values.engIgn) ||
      (moving !== null && moving !== this.values.moving)
    if (!hasChanged || !this.isOpen) return
    // The time must be newer than that of the last record, or emitRawData would drop this one as a
    // repetition.
    await this.tryUpdate('time')
    logger.debug(`ffpoll:${line}`)
    this.emitRawData()
    logger.debug('restarting emitRawData')
    // The next regular record then follows a full 4 seconds later. The module may have been closed
    // while the time was read, hence the second check.
    if (this.isOpen) this.repeaters.record.start()
  }

  private async fastPoller() {
    // Asks for the engine bus on each run until it is found. After that the module counts as
    // connected to it, and isn't asked again.
    if (!this.engineConnected && (await this.hasEngineBus())) await this.takeEngineBus()
    logger.debug(`fpoll:${await this.poll('fast')}`)
    if (Date.now() - this.driverIdTime > driverIdIntervalMs) await this.setDriverId(this.driverId)
  }

  private async slowPoller() {
    const line = await this.poll('slow')
    await this.tryUpdate('time')
    logger.debug(`spoll:${line}`)
  }

  private async takeEngineBus() {
    const known = this.vin
    await this.loadVIN()
    if (this.vin) logger.debug(`read vin ${this.vin}`)
    // The VIN is announced before the engine bus, and only if it is valid and new.
    if (this.vin && this.vin !== known)
      this.emit('propertyChanged', { name: 'vin', value: this.vin })
    this.setEngineConnected(true)
  }

  /** Reads all values of a poll class, and returns them as text for the log. */
  private async poll(pollClass: PollClass) {
    let line = ''
    // Reads one value after the other. Closing empties the map, which also ends this loop.
    for (const [name, { entry }] of this.found) {
      if (entry.poll !== pollClass) continue
      const text = await this.updateItem(name).then(JSON.stringify, () => '(FAILED)')
      line += ` ${name}=${text}`
    }
    return line
  }

  private emitRawData() {
    // The phone's time of the last successful read, which can be earlier than this moment if reads
    // have failed since.
    const receivedAt = this.lastReadTime ?? toInstant(Date.now())
    const record = createRecord(this.values, this.engineConnected)
    // A module clock that stands still would otherwise give a new record with the same time every
    // 4 seconds. A dropped record doesn't use a sequence number.
    if (this.lastRecordTime?.equals(record.time!)) {
      logger.debug('not emitting another record at same timestamp')
      return
    }
    this.lastRecordTime = record.time
    this.seqNo++
    const times = `time: ${formatInstant(record.time!)} receivedAt: ${formatInstant(receivedAt)}`
    logger.debug(`seqNo: ${this.seqNo} ${times}`)
    this.emit('newStreamedBleRecord', record.clone({ seqNo: this.seqNo, receivedAt }))
  }
}
