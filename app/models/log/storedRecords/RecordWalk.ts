import { getLogger } from 'app/core/logging'
import { formatInstant, isBefore } from 'app/core/time/instant'
import { KmToMiles } from 'app/core/units'
import { driveEndingHaltMs, minMovingSpeed, minRunningRpm } from 'app/models/vehicle/motion'
import { type RawData, RawDataType } from 'app/models/vehicle/RawData'
import { getReadings, type TripStart } from 'app/models/vehicle/readings'
import type { Vehicle } from 'app/models/vehicle/Vehicle'
import { DailyLog } from '../DailyLog'
import { hasRecordedDrivingAt } from '../dailyLogUtils/recordedDriving'
import { wasRecordedWhileDriving } from '../dailyLogUtils/statusChanges'
import { DutyStatusChange, type ELDEvent, EngineStartStop, IntermediateLog } from '../ELDEvents'
import { EventCode, EventRecordOrigin, EventType } from '../eldEventCodes'
import { hasRightTime, isComplete, isGap, isLostOnDrive, isSameRecord } from './recordRules'

export interface Surroundings {
  vehicle: Vehicle | null
  /**
   * The record of the engine's start, if the engine was running at the first record. Otherwise
   * null.
   */
  engineStart: Instruments | null
  /** The driver's logs, oldest first. */
  logs: readonly DailyLog[]
  /**
   * When the phone lost the module. From then on, the records fill a gap in the phone's own
   * recording. Null if there is no such gap.
   */
  disconnectTime: Temporal.Instant | null
}

type Instruments = Pick<RawData, 'time' | 'odometer' | 'engineHours'>

/** Events that belong together, and the vehicle's readings when they started. */
export interface Block {
  events: readonly ELDEvent[]
  readings: ReturnType<typeof getInitialReadings>
}

type EventClass = typeof DutyStatusChange | typeof IntermediateLog | typeof EngineStartStop

const { OffDuty, Driving, OnDuty } = EventCode.DutyStatusChange
const { Normal: HourlyLog } = EventCode.IntermediateLog
const { PowerUp, PowerDown } = EventCode.EngineStartStop

const logger = getLogger('app.models.log.storedRecords')

const minuteMs = 60_000
const documentedMs = 57 * minuteMs
/** If the last record of a drive is older than this, the drive ended with that record. */
const maxAgeMs = 11 * minuteMs
const noTrip: TripStart = { startTime: null, startOdometer: null, startHours: null }

/**
 * Goes through the records that a module has stored, and creates the events that no phone recorded
 * when they happened. Each stretch of driving becomes a block.
 */
export class RecordWalk {
  readonly blocks: Block[] = []
  /** The events that aren't in a block yet, and the vehicle's readings when they started. */
  events: ELDEvent[] = []
  readings: Block['readings'] | null = null
  tripStart: TripStart
  /** An event that could end an earlier drive where the module lost the phone that recorded it. */
  firstEnd: ELDEvent | null = null
  last: RawData | null = null
  /**
   * True once the records have reached `disconnectTime`. Later events are the driver's own, and
   * aren't put into blocks.
   */
  hasReconnected = false
  /** The first record of a moving vehicle whose time can't be right. */
  untimed: RawData | null = null

  private status: number = OffDuty
  private lastExamined: RawData | null = null
  /** When driving was last documented. */
  private driveMark: Temporal.Instant | null = null
  /**
   * True if something other than an ordinary stop ended the driving, so that it can't be continued.
   */
  private isEndFinal = false

  constructor(private readonly surroundings: Surroundings) {
    const { engineStart } = surroundings
    this.tripStart = engineStart ? completeTrip(noTrip, engineStart) : noTrip
  }

  take(record: RawData) {
    const { time, type } = record
    if (!time || type === RawDataType.GPSLoss || isSameRecord(record, this.lastExamined)) return
    this.lastExamined = record
    logger.trace(`examining ${type} ${formatInstant(time)}`)
    if (!hasRightTime(record)) {
      if (type === RawDataType.MotionStart || this.isMoving(record)) this.untimed ??= record
      return
    }
    if (this.last && isGap(this.last, record)) this.endAtGap(this.last, record)
    const current = this.endAtUseType(record)
    const since = this.hasReconnected ? this.last!.time : this.surroundings.disconnectTime
    this.last = current
    this.tripStart = completeTrip(this.tripStart, current)
    if (current.type === RawDataType.Disconnect)
      this.firstEnd ??= this.create(DutyStatusChange, OnDuty, current)
    this.readings ??= getInitialReadings(current, this.tripStart)
    this.maybeReconnect(current)
    if (this.hasReconnected) this.endAtChosenStatus(since!, current.time!)
    this.follow(current)
  }

  /** Ends driving that can't have continued until now. Returns true if there was any. */
  end(now: Temporal.Instant) {
    const { last } = this
    if (this.status !== Driving || !last?.time || !isComplete(last)) return false
    if (now.epochMilliseconds - last.time.epochMilliseconds < maxAgeMs) return false
    logger.debug(`exceeded MAX_SYNC_TIME_GAP_M, inserting ODND at ${formatInstant(last.time)}`)
    this.endDriving(last, last.time)
    return true
  }

  /** Creates an on-duty event with the last record's data. */
  createOnDuty(time: Temporal.Instant) {
    return this.last && this.create(DutyStatusChange, OnDuty, this.last, time)
  }

  private follow(record: RawData) {
    const time = record.time!
    switch (record.type) {
      case RawDataType.PowerOn:
        if (this.events.length === 0) return
        if (this.status === Driving) this.stop(record, time, true)
        this.close()
        return
      case RawDataType.Partial:
      case RawDataType.Disconnect:
        if (!this.isMoving(record)) return
        this.drive(record)
        if (record.type === RawDataType.Partial && !this.isDocumented(time)) {
          this.events.push(this.create(IntermediateLog, HourlyLog, record))
          this.driveMark = time
        }
        return
      case RawDataType.EngineOn:
        this.events.push(this.create(EngineStartStop, PowerUp, record))
        this.tripStart = completeTrip(noTrip, record)
        return
      case RawDataType.EngineOff:
        this.stopEngine(record)
        return
      case RawDataType.MotionStart:
        if (this.status === OnDuty && !this.isEndFinal) this.undoShortStop(time)
        this.drive(record)
        return
      case RawDataType.MotionStop:
        if (this.status !== Driving) return
        this.stop(record, time, false)
        if (this.events.length > 1) this.close()
    }
  }

  private drive(record: RawData) {
    if (this.status === Driving) return
    this.events.push(this.create(DutyStatusChange, Driving, record))
    this.status = Driving
    this.driveMark = record.time
  }

  private stop(record: RawData, time: Temporal.Instant, isFinal: boolean) {
    this.events.push(this.create(DutyStatusChange, OnDuty, record, time))
    this.status = OnDuty
    this.isEndFinal = isFinal
  }

  /** Ends driving whose end isn't in the records. */
  private endDriving(record: RawData, time: Temporal.Instant) {
    this.stop(record, time, true)
    if (this.events.length > 1) this.close()
    this.driveMark = time
  }

  private endAtGap(last: RawData, next: RawData) {
    logger.debug('record gap detected')
    if (this.status === Driving) {
      logger.debug(`inserting ODND at ${formatInstant(last.time!)}`)
      this.endDriving(last, last.time!)
    }
    // If a phone was following a drive, the engine has probably been running since the last record.
    if (!isLostOnDrive(next)) this.tripStart = noTrip
  }

  /**
   * Ends the driving if the driver has started or ended a special use since the last record.
   * Returns the record. If the change has the same time, the record is moved to one second later.
   */
  private endAtUseType(record: RawData) {
    const { last } = this
    if (!last?.time || this.status !== Driving) return record
    const changes = this.findChanges(EventType.UseTypeChange, last.time, record.time!)
    if (changes.length === 0) return record
    const before = changes[0].eventDateTime.subtract({ seconds: 1 })
    this.endDriving(last, isBefore(before, last.time) ? last.time : before)
    const isAtOnce = changes.at(-1)!.eventDateTime.equals(record.time!)
    return isAtOnce ? record.clone({ time: record.time!.add({ seconds: 1 }) }) : record
  }

  private maybeReconnect(record: RawData) {
    const { disconnectTime, logs, vehicle } = this.surroundings
    if (!disconnectTime || this.hasReconnected || isBefore(record.time!, disconnectTime)) return
    if (this.status === Driving) {
      const seconds = record.time!.equals(disconnectTime) ? 3 : 0
      this.stop(record, disconnectTime.subtract({ seconds }), true)
    }
    if (this.events.length > 0) this.close()
    this.hasReconnected = true
    if (vehicle) this.tripStart = vehicle
    const log = logs[DailyLog.findIndexForTime(logs, disconnectTime)]
    const status = log?.getDutyStatusAt(disconnectTime) ?? OffDuty
    const isTyped = status === Driving && !hasRecordedDrivingAt(logs, disconnectTime)
    this.status = isTyped ? OnDuty : status
    // The phone has continued to document the drive.
    const documented = logs
      .flatMap(({ activeEldEvents }) => activeEldEvents)
      .findLast(wasRecordedWhileDriving)
    this.driveMark = documented?.eventDateTime ?? null
  }

  /**
   * Ends the driving if the driver has chosen a status while the connection was lost. The truck's
   * next departure then starts a new drive, and a stop no longer changes the status.
   */
  private endAtChosenStatus(from: Temporal.Instant, to: Temporal.Instant) {
    const isByDriver = ({ eventRecordOrigin }: ELDEvent) =>
      eventRecordOrigin === EventRecordOrigin.DriverEdit
    if (!this.findChanges(EventType.DutyStatusChange, from, to).some(isByDriver)) return
    this.status = OnDuty
    this.isEndFinal = true
  }

  private stopEngine(record: RawData) {
    const event = this.create(EngineStartStop, PowerDown, record)
    const lastBlock = this.blocks.at(-1)
    const isFirst = this.events.length === 0
    if (isFirst && lastBlock && !this.hasReconnected) {
      this.blocks[this.blocks.length - 1] = { ...lastBlock, events: [...lastBlock.events, event] }
      return
    }
    this.events.push(event)
    if (this.status === Driving) this.stop(record, record.time!, false)
    if (!isFirst) this.close()
  }

  private undoShortStop(time: Temporal.Instant) {
    const isClosed = this.events.length === 0 && !this.hasReconnected
    const block = isClosed ? this.blocks.at(-1) : undefined
    const events = block?.events ?? this.events
    const end = events.at(-1)
    if (end?.eventType !== EventType.DutyStatusChange || end.eventCode !== OnDuty) return
    const stopMs = time.epochMilliseconds - end.eventDateTime.epochMilliseconds
    if (stopMs >= driveEndingHaltMs) return
    if (this.findChanges(EventType.UseTypeChange, end.eventDateTime, time).length > 0) return
    if (block) {
      this.blocks.pop()
      this.readings = block.readings
    }
    this.events = events.slice(0, -1)
    this.status = Driving
  }

  private close() {
    if (this.hasReconnected) return
    this.blocks.push({ readings: this.readings!, events: this.events })
    this.events = []
    this.readings = null
  }

  private create(Type: EventClass, eventCode: number, record: RawData, time = record.time!) {
    const { vehicleMiles, engineHours, ...trip } = readVehicle(record, this.tripStart)
    const values = {
      eventCode,
      eventDateTime: time,
      eventRecordOrigin: EventRecordOrigin.Automatic,
      isUnidentified: true,
      totalVehicleMiles: vehicleMiles,
      totalEngineHours: engineHours,
      ...trip,
      latitude: record.gpsLat ?? 'X',
      longitude: record.gpsLon ?? 'X',
      dxSinceLastFix: 0,
    }
    return new Type(values)
  }

  private isMoving({ speed, rpm }: RawData) {
    const hasRpm = this.surroundings.vehicle?.hasRpm ?? true
    return (speed ?? 0) > minMovingSpeed && (!hasRpm || (rpm ?? 0) > minRunningRpm)
  }

  private isDocumented(time: Temporal.Instant) {
    const { driveMark } = this
    return driveMark && time.epochMilliseconds - driveMark.epochMilliseconds < documentedMs
  }

  private findChanges(type: number, from: Temporal.Instant, to: Temporal.Instant) {
    return DailyLog.getActiveEventsInTimeRange(this.surroundings.logs, from, to).filter(
      ({ eventType }) => eventType === type,
    )
  }
}

const readVehicle = (record: RawData, tripStart: TripStart) =>
  getReadings(record, tripStart, record.engineRunning ? record.time : null)

function getInitialReadings(record: RawData, tripStart: TripStart) {
  const { odometer, engineHours } = record
  const { tripVehicleMiles, tripEngineHours } = readVehicle(record, tripStart)
  return {
    initialTotalVehicleMiles: odometer && odometer * KmToMiles,
    initialTotalEngineHours: engineHours,
    initialTripVehicleMiles: tripVehicleMiles,
    initialTripEngineHours: tripEngineHours,
  }
}

/**
 * Fills in the missing start values of a trip. An odometer of 0 counts as missing, because modules
 * report 0 until they hear from the engine.
 */
function completeTrip(trip: TripStart, { time, odometer, engineHours }: Instruments): TripStart {
  return {
    startOdometer: trip.startOdometer || odometer,
    startTime: trip.startTime ?? time,
    startHours: trip.startTime ? trip.startHours : engineHours,
  }
}
