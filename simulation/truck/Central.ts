import { createDeferred, type Deferred } from 'app/core/async/Deferred'
import { sleep } from 'app/core/async/sleep'
import type {
  AdapterState,
  Bluetooth,
  Characteristic,
  Peripheral,
  ScanListener,
  Service,
} from 'app/platform/bluetooth/types'

/** A module as phones see it over Bluetooth. */
export interface Radio {
  readonly name: string
  /** The services that the module advertises. */
  readonly serviceIds: readonly string[]
  readonly isInReach: boolean
  connect(onLost: () => void): RadioLink
}

interface RadioLink {
  readonly services: readonly Service[]
  close(): void
}

interface Link extends RadioLink {
  isOpen: boolean
  readonly monitors: Set<(error: Error) => void>
}

/** What happens to an operation: it fails, takes longer, never ends, or loses the connection. */
export type Fault = 'fails' | 'slow' | 'hangs' | 'cuts'

const advertisingMs = 400
/** As on Android, a scan that runs for longer doesn't report anything. */
const longestScanMs = 10 * 60_000
const connectingMs = 300
const delayMs = 200

/** The codes of the phones' Bluetooth library. */
const errorCodes = { cancelled: 2, disconnected: 201, alreadyConnected: 203 }

/** The Bluetooth adapter of a phone near simulated modules. */
export class Central implements Bluetooth {
  rssi = -60
  /**
   * Faults by operation: "scan", "connect", "rssi", or "read" or "write" with the ID of a
   * characteristic. A scan that "hangs" finds nothing, as on a phone whose screen is off.
   */
  readonly faults = new Map<string, Fault>()
  /** How often the phone tried to connect to a module to which it was already connecting. */
  refusals = 0
  private state: AdapterState = 'PoweredOn'
  private readonly stateListeners = new Set<(state: AdapterState) => void>()
  private timer: ReturnType<typeof setInterval> | undefined
  private endScan: ScanListener['onError'] | undefined
  private readonly links = new Map<Radio, Link>()
  /** Attempts to connect that are still running. */
  private readonly attempts = new Map<Radio, Deferred<never>>()
  private readonly lossListeners = new Map<Radio, Set<(error: Error | null) => void>>()

  constructor(private readonly radios: readonly Radio[] = []) {}

  /** Changes the adapter's state. Without power, connections are lost, and all operations fail. */
  setState(state: AdapterState) {
    this.state = state
    for (const listener of this.stateListeners) listener(state)
    if (state === 'PoweredOn') return
    const fail = this.endScan
    this.stopScan()
    fail?.(new Error('no power'))
    for (const radio of this.attempts.keys()) this.endAttempt(radio, 'disconnected')
    for (const radio of this.links.keys()) this.lose(radio)
  }

  listen(onState: (state: AdapterState) => void) {
    this.stateListeners.add(onState)
    queueMicrotask(() => onState(this.state))
  }

  scan({ onFound, onError }: ScanListener) {
    this.stopScan()
    if (this.faults.get('scan') === 'fails' || this.state !== 'PoweredOn')
      return queueMicrotask(() => onError(new Error('no scan')))
    this.endScan = onError
    const endTime = Date.now() + longestScanMs
    this.timer = setInterval(() => {
      if (Date.now() > endTime || this.faults.get('scan') === 'hangs') return
      for (const radio of this.radios) if (radio.isInReach) onFound(this.advertise(radio))
    }, advertisingMs)
  }

  stopScan() {
    clearInterval(this.timer)
    this.endScan = undefined
  }

  /** The modules to which the phone is connected. */
  get connected() {
    return [...this.links.keys()].map(({ name }) => name)
  }

  /** The modules to which the phone is trying to connect. */
  get awaited() {
    return [...this.attempts.keys()].map(({ name }) => name)
  }

  private advertise(radio: Radio): Peripheral {
    return {
      id: `id of ${radio.name}`,
      name: radio.name,
      serviceIds: radio.serviceIds,
      rssi: this.rssi,
      connect: waits => this.connect(radio, waits),
      readRssi: async () => {
        await this.applyFault('rssi')
        return this.rssi
      },
      onDisconnected: listener => {
        const listeners = this.lossListeners.get(radio) ?? new Set()
        this.lossListeners.set(radio, listeners.add(listener))
        return () => listeners.delete(listener)
      },
      cancelConnection: async () => {
        this.endAttempt(radio, 'cancelled')
        this.lose(radio)
        await sleep(delayMs)
      },
    }
  }

  private async connect(radio: Radio, waits = false) {
    if (this.state !== 'PoweredOn') throw createError('disconnected')
    if (this.attempts.has(radio)) {
      // As on Android, the second attempt is refused, and the first one ends, too.
      this.refusals++
      this.endAttempt(radio, 'cancelled')
      throw createError('alreadyConnected')
    }
    const attempt = createDeferred<never>()
    const isUnderWay = () => this.attempts.get(radio) === attempt
    const reach = async () => {
      await this.applyFault('connect')
      do await sleep(connectingMs)
      while (waits && !radio.isInReach && isUnderWay())
      if (!radio.isInReach) throw createError('disconnected')
    }
    this.attempts.set(radio, attempt)
    try {
      await Promise.race([reach(), attempt.promise])
      if (!isUnderWay()) throw createError('cancelled')
    } finally {
      if (isUnderWay()) this.attempts.delete(radio)
    }
    // A phone has only one connection to a module, no matter how often it connects.
    this.lose(radio)
    const onLost = () => {
      if (this.links.get(radio) === link) this.lose(radio, new Error('the link is lost'))
    }
    const link: Link = { ...radio.connect(onLost), isOpen: true, monitors: new Set() }
    this.links.set(radio, link)
    return link.services.map(({ id, characteristics }) => ({
      id,
      characteristics: characteristics.map(characteristic => this.guard(characteristic, radio)),
    }))
  }

  private endAttempt(radio: Radio, reason: keyof typeof errorCodes) {
    const attempt = this.attempts.get(radio)
    this.attempts.delete(radio)
    attempt?.reject(createError(reason))
  }

  private lose(radio: Radio, error: Error | null = null) {
    const link = this.links.get(radio)
    if (!link) return
    this.links.delete(radio)
    link.isOpen = false
    link.close()
    for (const monitor of link.monitors) monitor(error ?? new Error('the link was closed'))
    for (const listener of this.lossListeners.get(radio) ?? []) listener(error)
  }

  /** Makes the characteristic fail as soon as the connection is lost. */
  private guard(characteristic: Characteristic, radio: Radio): Characteristic {
    const link = this.links.get(radio)!
    const use = async <T>(name: string, action: () => Promise<T>) => {
      const operation = `${name} ${characteristic.id}`
      if (this.faults.get(operation) === 'cuts') this.lose(radio, new Error('the link is lost'))
      await this.applyFault(operation)
      if (!link.isOpen) throw new Error('not connected')
      return action()
    }
    return {
      ...characteristic,
      read: () => use('read', () => characteristic.read()),
      write: (value, withResponse) => use('write', () => characteristic.write(value, withResponse)),
      monitor: listener => {
        const fail = (error: Error) => listener(error, new Uint8Array())
        link.monitors.add(fail)
        const end = characteristic.monitor(listener)
        return () => {
          link.monitors.delete(fail)
          end()
        }
      },
    }
  }

  private async applyFault(operation: string) {
    const fault = this.faults.get(operation)
    if (fault === 'slow') await sleep(delayMs)
    if (fault === 'hangs') await new Promise(() => {})
    if (fault === 'fails') throw new Error(`${operation} failed`)
  }
}

const createError = (name: keyof typeof errorCodes) =>
  Object.assign(new Error(name), { errorCode: errorCodes[name] })
