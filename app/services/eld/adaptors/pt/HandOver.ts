import { getLogger } from 'app/core/logging'
import type { RawData } from 'app/models/ModelRegistry'
import type { DeviceProperties } from '../../types'

const logger = getLogger('app.services.eld.adaptors.pt')

/** After so long without a record or an answer, the module may have no more. */
const idleMs = 6000
/** So often the module is asked again for records that it counts but doesn't send. */
const maxChecks = 3

interface Module {
  sendCommand(text: string): Promise<void>
  /** Ends with whether the module answered. */
  doCommand(text: string, timeoutMs: number): Promise<boolean>
  isWaitingFor(name: string): boolean
  emitRecord(record: RawData): void
  emitProgress(progress: DeviceProperties['syncProgress']): void
}

/**
 * The way of a module's stored records to the phone. It begins when the application asks for them and
 * listens; what comes earlier waits.
 */
export class HandOver {
  /** With this method the module counts its records and sends the next after each answer. */
  hasNewMethod = false
  private isRequested = false
  private isStreaming = false
  private hasBegun = false
  private queue: RawData[] = []
  private awaitingAck = false
  private lastText: string | null = null
  private lastActivity = Date.now()
  /** What the module still holds, if it has said so, and the most that it held. */
  private count: number | null = null
  private total: number | null = null
  private checks = 0

  constructor(private readonly module: Module) {}

  request() {
    this.isRequested = true
    this.maybeBegin()
  }

  setIsStreaming(isStreaming: boolean) {
    this.isStreaming = isStreaming
    this.maybeBegin()
  }

  /** For a new connection, which asks for the records again. */
  reset() {
    this.isRequested = false
    this.isStreaming = false
    this.hasBegun = false
    this.queue = []
    this.awaitingAck = false
    this.lastText = null
    this.count = null
    this.total = null
    this.checks = 0
  }

  resume() {
    this.awaitingAck = false
    this.lastActivity = Date.now()
  }

  /** Whether the text brings something new; until it is acknowledged, a record comes repeatedly. */
  take(text: string) {
    if (text === this.lastText) return false
    this.lastText = text
    return true
  }

  add(record: RawData) {
    this.awaitingAck = true
    this.checks = 0
    if (this.hasBegun) this.module.emitRecord(record)
    else this.queue.push(record)
  }

  /** Looks for the records that the module holds from before the connection. */
  async find() {
    if (!this.hasNewMethod) return
    await this.module.doCommand('REN', 2000)
    if (this.count === null || this.count > 0) await this.module.doCommand('RER', 300)
  }

  setCount(count: number | null) {
    this.count = count
    if (count === null) return
    if (this.total === null || count > this.total) this.total = count
    this.emitProgress(count, this.total)
  }

  async acknowledge(seqGen: number, seqNo: number) {
    this.lastText = null
    try {
      const command = this.hasNewMethod ? 'SES' : 'SEV'
      await this.module.sendCommand(`${command}&S=0&N=${seqNo}&D=${seqGen}`)
      if (this.count !== null && this.count > 1) this.setCount(this.count - 1)
      else if (this.count !== null && !this.module.isWaitingFor('REN'))
        await this.module.doCommand('REN', 2000)
    } catch (error) {
      logger.debug(`could not acknowledge the record seqNo=${seqNo}: ${error}`)
    }
    this.lastActivity = Date.now()
    this.awaitingAck = false
  }

  /** Asking makes a module that has gone quiet look for its records again. */
  checkIsActive() {
    const isIdle = Date.now() - this.lastActivity >= idleMs
    if (!this.hasBegun || this.awaitingAck) return true
    if (!isIdle) return this.count !== 0
    if (!this.count || this.checks === maxChecks) return false
    this.checks++
    logger.debug('re-checking stored events')
    this.count = null
    this.lastActivity = Date.now()
    this.findMore().catch(() => {})
    return true
  }

  private async findMore() {
    await this.module.doCommand('REN', 2000)
    if (!this.count) return
    this.lastActivity = Date.now()
    await this.module.doCommand('RER', 300)
  }

  private maybeBegin() {
    if (this.hasBegun || !this.isRequested || !this.isStreaming) return
    this.hasBegun = true
    this.lastActivity = Date.now()
    const waiting = this.queue
    this.queue = []
    for (const record of waiting) this.module.emitRecord(record)
  }

  private emitProgress(count: number, total: number) {
    this.module.emitProgress({ progress: total - count, total })
  }
}
