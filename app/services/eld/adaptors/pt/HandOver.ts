import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { toInstant } from 'app/core/time/instant'
import type { RawData } from 'app/models/ModelRegistry'
import type { DeviceProperties } from '../../types'
import type { Commands } from './Commands'
import type { PtMessage } from './messages'

const logger = getLogger('app.services.eld.adaptors.pt')

/** After so long without a record or an answer, the module may have no more. */
const idleMs = 6000
/** So often the module is asked again for records that it counts but doesn't send. */
const maxChecks = 3

interface Receiver {
  onRecord(record: RawData): void
  onProgress(progress: DeviceProperties['syncProgress']): void
}

/**
 * The way of a module's stored records to the phone. It begins when the application has asked for
 * them and listens; what comes earlier waits.
 */
export class HandOver {
  /** With this method the module counts its records, and sends them only when asked. */
  hasNewMethod = false
  private isRequested = false
  private isStreaming = false
  private hasBegun = false
  private queue: RawData[] = []
  private lastText: string | null = null
  /** The record that the module has not been thanked for yet. */
  private unthanked: RawData | null = null
  /** The last record had come before, although the module was thanked for it. */
  private isRepeated = false
  private lastActivity = 0
  /** What the module still holds, if it has said so, and the most that it held. */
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

  /** On the next connection the module begins with the record that it was not thanked for. */
  reset() {
    this.isRequested = false
    this.isStreaming = false
    this.hasBegun = false
    this.queue = []
    this.lastText = null
    this.unthanked = null
    this.count = null
    this.total = 0
    this.checks = 0
  }

  /** Asks for the records, if there are any. */
  async find() {
    if (!this.hasNewMethod) return
    await this.commands.run('REN', 2000)
    if (this.count !== 0) await this.commands.run('RER', 300)
  }

  /** Until it is acknowledged, a record may come repeatedly. With the newer method it comes as RES. */
  expects({ name, text }: PtMessage) {
    const isKnown = this.unthanked && text === this.lastText
    return !isKnown && !(this.hasNewMethod && name === 'REV')
  }

  add(record: RawData, text: string) {
    this.isRepeated = text === this.lastText
    if (!this.isRepeated) this.checks = 0
    this.lastText = text
    this.unthanked = record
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
    // The next record can arrive before the command has ended.
    this.unthanked = null
    // A module that can't delete a record would send it for ever.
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

  /** Asking makes a module that has gone quiet look for its records again. */
  checkIsActive() {
    if (!this.hasBegun || this.unthanked) return true
    if (Date.now() - this.lastActivity < idleMs) return this.count !== 0
    if (!this.count || this.checks === maxChecks) return false
    this.checks++
    logger.debug('re-checking stored events')
    this.count = null
    this.lastActivity = Date.now()
    this.findAgain().catch(() => {})
    return true
  }

  /** The application had no use for the last record yet. The module may not send it again by itself. */
  private repeat() {
    if (!this.unthanked) return
    this.lastActivity = Date.now()
    this.receiver.onRecord(this.unthanked.clone({ receivedAt: toInstant(Date.now()) }))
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
