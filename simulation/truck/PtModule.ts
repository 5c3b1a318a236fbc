import { Emitter } from 'app/core/Emitter'
import { FirmwareFile } from './FirmwareFile'
import { type EventCode, eventCodes, type RecordCode, writeRecord } from './ptRecords'
import type { Truck } from './Truck'

interface Options {
  model?: 'PT30' | 'PT40'
  serialNumber?: string
  /** With "-sim" the application looks for no new firmware. */
  modelNumber?: string
  /** Its first number is the level; from 86 on a PT30 hands its records over as a PT40 does. */
  firmware?: string
  vin?: string
  /** Between two streamed records. */
  streamMs?: number
}

interface PtModuleEvents {
  /** Whether a phone is connected from now on. */
  connection: boolean
  event: { code: EventCode; time: number }
}

/** A phone as the module knows it. */
interface PtPhone {
  /** Takes a message, without "$" and carriage return. */
  receive(text: string): void
  /** The phone notices that the link is gone. */
  lose(): void
}

/** What a connected phone can do. */
export interface PtLink {
  send(command: string): void
  /** Takes a packet of a firmware file. */
  sendFileData(packet: Uint8Array): void
  close(): void
}

const partialMs = 5 * 60_000
const fuelReportMs = 30_000
/** With the older firmware a record is repeated until the phone has thanked for it. */
const repeatMs = 5000
/** So much later than the module a phone notices that the link is gone. */
const noticeMs = 2000
const restartMs = 5000
/** By so much a clock that isn't set is late. */
const unsetMs = 10 * 365 * 24 * 3_600_000

const garbage = [
  'REV&D=20240115&T=1430',
  'REV&D=99999999&T=999999&N=x&E=?&G=1,x,x,x,x,x,x&V=x&R=x&O=x&H=x',
  'SIF&S=0',
  '\0\xff=&&=',
  `SDG&S=0&e=${'9,'.repeat(5000)}`,
]

/** An ELD module of the PT family in a truck. It stores its records while no phone listens. */
export class PtModule extends Emitter<PtModuleEvents> {
  readonly model: 'PT30' | 'PT40'
  readonly serialNumber: string
  firmware: string
  vin: string
  /** The malfunction lamp, the bus, the number of codes, then the codes. */
  troubleCodes = '0,4,0'
  /** The last one that a phone has sent. */
  firmwareFile: FirmwareFile | null = null
  /** What the module says of the next file, "0" for success. */
  firmwareStatus = '0'

  private readonly modelNumber: string
  private readonly streamMs: number
  private phone: PtPhone | null = null
  private timer: ReturnType<typeof setInterval> | undefined
  private readonly stored: string[] = []
  private lastSeqNo = 0
  /** How far the truck's clock, and with it the module's, is behind the phone's. */
  lateMs = 0
  private isClockSet = true
  /** By the module's clock. */
  private recordedUntil = 0
  private awayUntil = 0
  private silentUntil = 0
  private isHandingOver = false
  private lastHandOver = 0
  /** The parameters that the phone wants to be told, by their slots. */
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

  /** Changes the truck, and records what this one has done before. Its clock may be late. */
  enter(truck: Truck, lateMs = 0) {
    this.truck = truck
    this.lateMs = lateMs
    this.recordedUntil = truck.startTime - 1
  }

  /** Whether a phone can find the module. */
  get isInReach() {
    return Date.now() >= this.awayUntil
  }

  /** Takes the place of a phone that is connected already. */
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

  /** Nobody reaches the module for so long. */
  loseLink(ms: number) {
    const { phone } = this
    this.end()
    this.awayUntil = Date.now() + ms
    if (phone) setTimeout(() => phone.lose(), noticeMs)
  }

  /** The link stays, but the module says and answers nothing for so long. */
  fallSilent(ms: number) {
    this.silentUntil = Date.now() + ms
  }

  /** After a loss of power the module doesn't know the time until it finds satellites. */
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

  /** Only with the newer firmware; with the older the phone gets the stored records unasked. */
  private get waitsForRequest() {
    return this.model === 'PT40' || Number.parseInt(this.firmware, 10) >= 86
  }

  private end() {
    if (!this.phone) return
    this.phone = null
    clearInterval(this.timer)
    this.isHandingOver = false
    this.subscriptions.clear()
    this.record()
    this.store('BL0', this.now)
    this.emit('connection', false)
  }

  /** Tells a phone how the truck is doing, as the module itself does time and again. */
  stream() {
    this.record()
    if (this.isSilent) return
    this.sendLive('PER', this.now)
    if (!this.waitsForRequest && Date.now() - this.lastHandOver >= repeatMs) this.handOver()
    if (Date.now() - this.lastFuelReport < fuelReportMs) return
    this.lastFuelReport = Date.now()
    for (const [slot, parameter] of this.subscriptions)
      this.send(`RSD&d=${parameter},0,128&n=${slot}`)
  }

  /** Tells the phone what has happened since the last time, or stores it. */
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

  /** A module on its own notes the time every 5 minutes, as long as the engine runs. */
  private getPartials(from: number, to: number) {
    const partials: { code: RecordCode; time: number }[] = []
    let time = partialMs * (Math.floor(from / partialMs) + 1)
    for (; time <= to; time += partialMs)
      if (this.truck.read(time).isEngineRunning) partials.push({ code: 'PER', time })
    return partials
  }

  private sendLive(code: RecordCode, time: number) {
    // With the engine fall silent all who could tell its speed.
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
        this.handOver()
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

  /** Sends the oldest stored record; the next follows when the phone has thanked for it. */
  private handOver() {
    this.isHandingOver = true
    this.lastHandOver = Date.now()
    const [record] = this.stored
    if (record) this.send(this.waitsForRequest ? `RES&${record}` : `REV&${record}&l=0`)
  }

  private forget(date: string, seqNo: string) {
    const index = this.stored.findIndex(text => text.startsWith(date) && text.includes(seqNo))
    if (index < 0) return
    this.stored.splice(index, 1)
    if (index === 0 && this.isHandingOver) this.handOver()
  }

  private addToFile(packet: Uint8Array) {
    const file = this.firmwareFile
    const result = file?.add(packet)
    if (!file || !result) return
    const status = result === '0' ? this.firmwareStatus : result
    this.send(`RFE&I=${file.type}&u=${status}`)
    if (status !== '0') return
    this.firmware = this.firmware.replace(/^\d+/, level => `${Number(level) + 1}`)
    // The main program starts anew.
    if (file.type === '1') this.loseLink(restartMs)
  }
}
