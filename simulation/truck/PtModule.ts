import { Emitter } from 'app/core/Emitter'
import { FirmwareFile } from './FirmwareFile'
import { type EventCode, eventCodes, type RecordCode, writeRecord } from './ptRecords'
import type { Truck } from './Truck'

interface Options {
  model?: 'PT30' | 'PT40'
  serialNumber?: string
  /** If this ends with "-sim", the app doesn't look for new firmware. */
  modelNumber?: string
  /** The first number is the level. From 86 on, a PT30 transfers its records like a PT40. */
  firmware?: string
  vin?: string
  /** Milliseconds between two streamed records. */
  streamMs?: number
}

interface PtModuleEvents {
  /** True if a phone has connected, false if it has disconnected. */
  connection: boolean
  event: { code: EventCode; time: number }
}

/** A phone as the module sees it. */
interface PtPhone {
  /** Gets a message without "$" and carriage return. */
  receive(text: string): void
  /** Called when the phone notices that the connection is lost. */
  lose(): void
}

/** What a connected phone can do. */
export interface PtLink {
  send(command: string): void
  /** Sends a packet of a firmware file. */
  sendFileData(packet: Uint8Array): void
  close(): void
}

const partialMs = 5 * 60_000
const fuelReportMs = 30_000
/** With older firmware, a record is repeated until the phone acknowledges it. */
const repeatMs = 5000
/** How much later than the module a phone notices a lost connection. */
const noticeMs = 2000
const restartMs = 5000
/** How late a clock is that hasn't been set. */
const unsetMs = 10 * 365 * 24 * 3_600_000

const garbage = [
  'REV&D=20240115&T=1430',
  'REV&D=99999999&T=999999&N=x&E=?&G=1,x,x,x,x,x,x&V=x&R=x&O=x&H=x',
  'SIF&S=0',
  '\0\xff=&&=',
  `SDG&S=0&e=${'9,'.repeat(5000)}`,
]

/** An ELD module of the PT family in a truck. It stores its records while no phone is connected. */
export class PtModule extends Emitter<PtModuleEvents> {
  readonly model: 'PT30' | 'PT40'
  readonly serialNumber: string
  firmware: string
  vin: string
  /** The malfunction lamp, the bus, the number of codes, and the codes. */
  troubleCodes = '0,4,0'
  /** The latest firmware file that a phone has sent. */
  firmwareFile: FirmwareFile | null = null
  /** The module's response to the next file. "0" means success. */
  firmwareStatus = '0'

  private readonly modelNumber: string
  private readonly streamMs: number
  private phone: PtPhone | null = null
  private timer: ReturnType<typeof setInterval> | undefined
  private readonly stored: string[] = []
  private lastSeqNo = 0
  /** How far the clocks of the truck and the module are behind the phone's. */
  lateMs = 0
  private isClockSet = true
  /** In the module's time. */
  private recordedUntil = 0
  private awayUntil = 0
  private silentUntil = 0
  private isTransferring = false
  private lastTransfer = 0
  /** The parameters that the phone has subscribed to, by slot. */
  private readonly subscriptions = new Map<string, string>()
  private lastFuelReport = 0

  constructor(
    private truck: Truck,
    options: Options = {},
  ) {
    super()
    this.model = options.model ?? 'PT30'
    this.serialNumber = options.serialNumber ?? '123456'
    this.modelNumber = options.modelNumber ?? '4030-sim'
    this.firmware = options.firmware ?? '86,1,4'
    this.vin = options.vin ?? '1M8GDM9AXKP042788'
    this.streamMs = options.streamMs ?? 1000
    this.enter(truck)
  }

  isIn(truck: Truck) {
    return this.truck === truck
  }

  /** Moves the module to another truck, and records its drive so far. Its clock may be late. */
  enter(truck: Truck, lateMs = 0) {
    this.truck = truck
    this.lateMs = lateMs
    this.recordedUntil = truck.startTime - 1
  }

  /** True if phones can find the module. */
  get isInReach() {
    return Date.now() >= this.awayUntil
  }

  /** Connects a phone. If another phone is connected, it loses the module. */
  connect(phone: PtPhone): PtLink {
    const former = this.phone
    this.end()
    former?.lose()
    this.record()
    this.store('BL1', this.now)
    this.phone = phone
    this.timer = setInterval(() => this.stream(), this.streamMs)
    this.emit('connection', true)
    const whenConnected = (action: () => void) => {
      if (this.phone === phone && !this.isSilent) action()
    }
    return {
      send: command => whenConnected(() => this.handleCommand(command)),
      sendFileData: packet => whenConnected(() => this.addToFile(packet)),
      close: () => {
        if (this.phone === phone) this.end()
      },
    }
  }

  /** Makes the module unreachable for a time. */
  loseLink(ms: number) {
    const { phone } = this
    this.end()
    this.awayUntil = Date.now() + ms
    if (phone) setTimeout(() => phone.lose(), noticeMs)
  }

  /** Makes the module stop responding for a time, without losing the connection. */
  fallSilent(ms: number) {
    this.silentUntil = Date.now() + ms
  }

  /** Sets or resets the clock. After a power loss, the module gets the time from satellites. */
  setClock(isSet: boolean) {
    this.record()
    this.isClockSet = isSet
  }

  sendGarbage() {
    for (const text of garbage) this.phone?.receive(text)
  }

  private get now() {
    return Date.now() - this.lateMs
  }

  private get isSilent() {
    return Date.now() < this.silentUntil
  }

  /** True with newer firmware. Older firmware sends the stored records without a request. */
  private get waitsForRequest() {
    return this.model === 'PT40' || Number.parseInt(this.firmware, 10) >= 86
  }

  private end() {
    if (!this.phone) return
    this.phone = null
    clearInterval(this.timer)
    this.isTransferring = false
    this.subscriptions.clear()
    this.record()
    this.store('BL0', this.now)
    this.emit('connection', false)
  }

  /** Sends the truck's readings, as the module does regularly. */
  stream() {
    this.record()
    if (this.isSilent) return
    this.sendLive('PER', this.now)
    if (!this.waitsForRequest && Date.now() - this.lastTransfer >= repeatMs) this.sendOldestRecord()
    if (Date.now() - this.lastFuelReport < fuelReportMs) return
    this.lastFuelReport = Date.now()
    for (const [slot, parameter] of this.subscriptions)
      this.send(`RSD&d=${parameter},0,128&n=${slot}`)
  }

  /** Sends everything that has happened since the last time to the phone, or stores it. */
  private record() {
    const [from, to] = [this.recordedUntil, this.now]
    this.recordedUntil = to
    const events = this.truck
      .getEvents(from, to)
      .map(({ kind, time }) => ({ code: eventCodes[kind], time }))
    if (this.phone && !this.isSilent) {
      for (const { code, time } of events) this.sendLive(code, time)
      return
    }
    const records = [...events, ...this.getPartials(from, to)]
    for (const { code, time } of records.sort((a, b) => a.time - b.time)) this.store(code, time)
  }

  /** Returns the records of a module without a phone: one every 5 minutes while the engine runs. */
  private getPartials(from: number, to: number) {
    const partials: { code: RecordCode; time: number }[] = []
    let time = partialMs * (Math.floor(from / partialMs) + 1)
    for (; time <= to; time += partialMs)
      if (this.truck.read(time).isEngineRunning) partials.push({ code: 'PER', time })
    return partials
  }

  private sendLive(code: RecordCode, time: number) {
    // If the engine is off, the systems that report its speed are off, too.
    const age = this.truck.read(time).isEngineRunning ? 1 : 99
    this.send(`REV&${this.write(code, time)}&a=${age}&o=1&l=1`)
  }

  private store(code: RecordCode, time: number) {
    this.stored.push(this.write(code, time))
  }

  private write(code: RecordCode, time: number) {
    if (code !== 'PER') this.emit('event', { code, time })
    const reading = this.truck.read(time)
    return writeRecord(code, ++this.lastSeqNo, {
      ...reading,
      time: this.isClockSet ? time : time - unsetMs,
    })
  }

  private send(text: string) {
    this.phone?.receive(text)
  }

  private handleCommand(command: string) {
    const [name, ...pieces] = command.split('&')
    const values = new Map(pieces.map(piece => piece.split('=') as [string, string]))
    const get = (key: string) => values.get(key) ?? ''
    switch (name) {
      case 'RIF':
        this.send(this.describe())
        break
      case 'RVI':
        this.send(`SVI&Q=1&S=0&b=0&v=${this.vin}`)
        break
      case 'RSV':
        this.send('SSV&S=0')
        break
      case 'RSS':
        this.subscriptions.set(get('n'), get('s').split(',')[0])
        this.send(`SSS&S=0&n=${get('n')}`)
        break
      case 'RDG':
        this.send(`SDG&S=0&e=0,${this.troubleCodes}`)
        break
      case 'RGD':
        this.send(`SGD&${writeRecord('PER', 0, this.truck.read(this.now))}&S=0`)
        break
      case 'REN':
        this.send(`SEN&${this.model === 'PT40' ? 'Q=1&' : ''}S=0&h=${this.stored.length}`)
        break
      case 'RER':
        this.send('SER&S=0')
        this.sendOldestRecord()
        break
      case 'SES':
      case 'SEV':
        this.forget(`D=${get('D')}&`, `&N=${get('N')}&`)
        break
      case 'RFS':
        this.firmwareFile = new FirmwareFile(Number(get('Z')), get('I'))
        this.send('SFS&S=0')
    }
  }

  private describe() {
    const { model, firmware, serialNumber, modelNumber, vin } = this
    const identity = `SIF&S=0&M=${firmware}&B=3,2&L=${serialNumber}&P=${modelNumber}`
    return model === 'PT40' ? identity : `${identity}&v=*${vin}`
  }

  /** Sends the oldest stored record. The next one follows when the phone has acknowledged it. */
  private sendOldestRecord() {
    this.isTransferring = true
    this.lastTransfer = Date.now()
    const [record] = this.stored
    if (record) this.send(this.waitsForRequest ? `RES&${record}` : `REV&${record}&l=0`)
  }

  private forget(date: string, seqNo: string) {
    const index = this.stored.findIndex(text => text.startsWith(date) && text.includes(seqNo))
    if (index < 0) return
    this.stored.splice(index, 1)
    if (index === 0 && this.isTransferring) this.sendOldestRecord()
  }

  private addToFile(packet: Uint8Array) {
    const file = this.firmwareFile
    const result = file?.add(packet)
    if (!file || !result) return
    const status = result === '0' ? this.firmwareStatus : result
    this.send(`RFE&I=${file.type}&u=${status}`)
    if (status !== '0') return
    this.firmware = this.firmware.replace(/^\d+/, level => `${Number(level) + 1}`)
    // After an update, the main program restarts.
    if (file.type === '1') this.loseLink(restartMs)
  }
}
