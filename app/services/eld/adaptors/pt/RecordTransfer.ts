import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { toInstant } from 'app/core/time/instant'
import type { RawData } from 'app/models/ModelRegistry'
import type { DeviceProperties } from '../../types'
import type { Commands } from './Commands'
import type { PtMessage } from './messages'

const logger = getLogger('app.services.eld.adaptors.pt')

/** How long the module can be quiet before it counts as having no more records. */
const idleMs = 6000
/** How many times to ask again for records that the module counts but doesn't send. */
const maxChecks = 3

interface Receiver {
  onRecord(record: RawData): void
  onProgress(progress: DeviceProperties['syncProgress']): void
}

/**
 * Transfers a module's stored records to the phone. The transfer starts once the app has requested
 * it and is listening. Records that arrive earlier are queued.
 */
export class RecordTransfer {
  /** True if the module counts its records, and only sends them on request. */
  hasNewMethod = false
  private isRequested = false
  private isStreaming = false
  private hasBegun = false
  private queue: RawData[] = []
  private lastText: string | null = null
  /** The latest record from the module, until it is acknowledged. */
  private unacknowledged: RawData | null = null
  /** True if the module has sent the latest record again, although it was acknowledged. */
  private isRepeated = false
  private lastActivity = 0
  /** How many records the module still has, or null if unknown. `total` is the most it has had. */
  private count: number | null = null
  private total = 0
  private checks = 0

  constructor(
    private readonly commands: Commands,
    private readonly receiver: Receiver,
  ) {}

  request() {
    this.isRequested = true
    if (this.hasBegun) this.repeat()
    else this.maybeBegin()
  }

  setIsStreaming(isStreaming: boolean) {
    this.isStreaming = isStreaming
    this.maybeBegin()
  }

  /** Prepares for the next connection, which starts with the record that wasn't acknowledged. */
  reset() {
    this.isRequested = false
    this.isStreaming = false
    this.hasBegun = false
    this.queue = []
    this.lastText = null
    this.unacknowledged = null
    this.count = null
    this.total = 0
    this.checks = 0
  }

  /** Asks for the module's stored records, if any. Older modules send them without a request. */
  async find() {
    if (!this.hasNewMethod) return
    await this.commands.run('REN', 2000)
    if (this.count !== 0) await this.commands.run('RER', 300)
  }

  /**
   * Returns false for a copy of a record that isn't acknowledged yet. With the newer method, stored
   * records come as RES, so a stored REV is ignored.
   */
  expects({ name, text }: PtMessage) {
    const isKnown = this.unacknowledged && text === this.lastText
    return !isKnown && !(this.hasNewMethod && name === 'REV')
  }

  add(record: RawData, text: string) {
    this.isRepeated = text === this.lastText
    if (!this.isRepeated) this.checks = 0
    this.lastText = text
    this.unacknowledged = record
    if (this.hasBegun) this.receiver.onRecord(record)
    else this.queue.push(record)
  }

  setCount(count: number | null) {
    this.count = count
    if (count === null) return
    this.total = Math.max(count, this.total)
    this.receiver.onProgress({ progress: this.total - count, total: this.total })
  }

  async acknowledge(seqGen: number, seqNo: number) {
    // Reset this first, because the next record can arrive before the command has ended.
    this.unacknowledged = null
    // A repeated record doesn't count as activity. A module that can't delete a record would send
    // it forever.
    if (!this.isRepeated) this.lastActivity = Date.now()
    const name = this.hasNewMethod ? 'SES' : 'SEV'
    try {
      await this.commands.send(`${name}&S=0&N=${seqNo}&D=${seqGen}`)
      if (this.count === null) return
      if (this.count > 1) this.setCount(this.count - 1)
      else if (!this.commands.isWaitingFor('REN')) await this.commands.run('REN', 2000)
    } catch (error) {
      logger.debug(`could not acknowledge the record seqNo=${seqNo}: ${toError(error).message}`)
    }
  }

  /**
   * Returns true during the transfer. If a module has gone quiet, asks for its remaining records.
   */
  checkIsActive() {
    if (!this.hasBegun || this.unacknowledged) return true
    if (Date.now() - this.lastActivity < idleMs) return this.count !== 0
    if (!this.count || this.checks === maxChecks) return false
    this.checks++
    logger.debug('re-checking stored events')
    this.count = null
    this.lastActivity = Date.now()
    this.findAgain().catch(() => {})
    return true
  }

  /**
   * Delivers the latest record again, because the app couldn't use it before. The module may not
   * send it again automatically.
   */
  private repeat() {
    if (!this.unacknowledged) return
    this.lastActivity = Date.now()
    this.receiver.onRecord(this.unacknowledged.clone({ receivedAt: toInstant(Date.now()) }))
  }

  private async findAgain() {
    await this.commands.run('REN', 2000)
    if (!this.count) return
    this.lastActivity = Date.now()
    await this.commands.run('RER', 300)
  }

  private maybeBegin() {
    if (this.hasBegun || !this.isRequested || !this.isStreaming) return
    this.hasBegun = true
    this.lastActivity = Date.now()
    const waiting = this.queue
    this.queue = []
    for (const record of waiting) this.receiver.onRecord(record)
  }
}
