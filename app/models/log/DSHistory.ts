import { assert } from 'app/core/assert'
import { remember } from 'app/core/remember'
import { isBefore } from 'app/core/time/instant'
import { Model, Types } from '../RecordBase'
import { DutyStatusChange, type ELDEvent } from './ELDEvents'
import { LogDate, type LogDay } from './LogDate'

export class DSBlock extends Model.createType({
  name: 'DSBlock',
  snakeCase: true,
  fields: {
    dutyStatus: Types.INT({ required: true }),
    startTime: Types.DATETIME({ required: true }),
    /** In seconds. Null unless it has been calculated. */
    duration: Types.TRANSIENT<number>(),
  },
}) {
  get endTime() {
    return this.duration === null ? null : this.startTime.add({ seconds: this.duration })
  }
}

/**
 * The duty statuses before a daily log. With them, the hours of service can be calculated without
 * the older logs.
 */
export class DSHistory extends Model.createType({
  name: 'DSHistory',
  snakeCase: true,
  fields: {
    /** The time and the number of the latest event in the history. */
    endTime: Types.DATETIME({ required: true }),
    sourceEldSequenceNo: Types.INT(),
    carrierTimezone: Types.TIME_ZONE(),
    carrierStartTime: Types.TIME_OF_DAY({ serializedName: 'carrier_start_time_of_day' }),
    /** Newest first. */
    blocks: Types.LISTOF(DSBlock, {
      serialize: blocks => blocks.map(writeBlock),
      deserialize: data => (data as object[]).map(readBlock),
    }),
  },
}) {
  static readonly MaxDayHistory = 16
  static readonly MinBlockCount = 4

  static initialize(endTime: Temporal.Instant, carrier: LogDay) {
    return new DSHistory({
      endTime,
      sourceEldSequenceNo: 0,
      carrierTimezone: carrier.timezone,
      carrierStartTime: carrier.startTime,
    })
  }

  updateWithEvents(events: readonly ELDEvent[], { carrier }: { carrier: LogDay }) {
    const added: DSBlock[] = []
    let dutyStatus = this.blocks[0]?.dutyStatus
    let { endTime, sourceEldSequenceNo } = this
    for (const event of events) {
      const { eventDateTime, eventCode, sequenceNo } = event
      assert(!isBefore(eventDateTime, endTime), 'new ELD event is older than DSHistory.endTime')
      assert(event.isActiveForDriver, 'ELD event is not active for driver')
      assert(event instanceof DutyStatusChange, 'ELD event is not a DutyStatusChange')
      if (eventCode !== dutyStatus) {
        added.push(new DSBlock({ dutyStatus: eventCode, startTime: eventDateTime }))
      }
      dutyStatus = eventCode
      endTime = eventDateTime
      sourceEldSequenceNo = sequenceNo
    }
    if (events.length === 0) return this
    return this.clone({
      blocks: withoutOldBlocks([...added.reverse(), ...this.blocks], endTime, carrier),
      endTime,
      sourceEldSequenceNo,
      carrierTimezone: carrier.timezone,
      carrierStartTime: carrier.startTime,
    })
  }
}

// Each log's history repeats most of the previous one. Without these caches, writing and reading
// the blocks would take longer than all the rest of the logs.
const writeBlock = remember((block: DSBlock) => Model.serialize(block))

const maxKnownBlocks = 1000
const knownBlocks = new Map<unknown, DSBlock>()

function readBlock(data: { start_time?: unknown; duty_status?: unknown }): DSBlock {
  const known = knownBlocks.get(data.start_time)
  if (known && known.dutyStatus === data.duty_status) return known
  const block = Model.deserialize(data, DSBlock)
  if (knownBlocks.size === maxKnownBlocks) knownBlocks.clear()
  knownBlocks.set(data.start_time, block)
  return block
}

/**
 * Drops the blocks that ended before the history's first day, but keeps at least `MinBlockCount`.
 */
function withoutOldBlocks(blocks: readonly DSBlock[], time: Temporal.Instant, carrier: LogDay) {
  const firstDate = LogDate.offset(LogDate.at(time, carrier), -DSHistory.MaxDayHistory)
  const cutoff = LogDate.start(firstDate, carrier).epochMilliseconds
  let count = blocks.length
  while (
    count > DSHistory.MinBlockCount &&
    blocks[count - 2].startTime.epochMilliseconds < cutoff
  ) {
    count -= 1
  }
  return count === blocks.length ? blocks : blocks.slice(0, count)
}
