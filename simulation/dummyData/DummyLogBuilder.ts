/*
 * Builds log events and change requests for dummy logs from short descriptions such as a time, a
 * place and a status name. Public methods create the event, `eldEvent` gives ELD events their own
 * number and vehicle, and `event` stamps and collects everything. The results pile up in two
 * public arrays, in the order of the calls. A context object holds the counters, and builders for
 * consecutive days must share it for the numbering to continue.
 */
import { typedPosition } from 'app/actions/eld/eventValues'
import { isBefore } from 'app/core/time/instant'
import { ChangeRequestStatus } from 'app/models/log/changeRequestConstants'
import { DailyLogCarrier, DailyLogDriver, describeVehicle } from 'app/models/log/DailyLogParts'
import { EventCode, EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { HeaderFieldEdit } from 'app/models/log/headerEdits'
import { LogDate } from 'app/models/log/LogDate'
import {
  type Carrier,
  type ChangeRequest,
  ChangeRequests,
  type DailyLogEvent,
  DailyLogEvents,
  Device,
  type ELDEvent,
  ELDEvents,
  type User,
  Vehicle,
} from 'app/models/ModelRegistry'

const { OffDuty, SleeperBerth, Driving, OnDuty } = EventCode.DutyStatusChange
const { Normal, APU, YardMoves } = EventCode.UseTypeChange
const { Automatic, DriverEdit, NonDriverEdit } = EventRecordOrigin

/**
 * The keys of these maps are the names that callers may use. The types below are derived from
 * them, so a new entry is accepted everywhere at once.
 */
const dutyStatusMap = {
  driving: Driving,
  onDuty: OnDuty,
  offDuty: OffDuty,
  sleeperBerth: SleeperBerth,
}
const useTypeMap = { normal: Normal, personalConveyance: APU, yardMove: YardMoves }
const eventSourceMap = { eld: Automatic, driver: DriverEdit, carrier: NonDriverEdit }

type DutyStatusName = keyof typeof dutyStatusMap
type UseTypeName = keyof typeof useTypeMap
type EventSource = keyof typeof eventSourceMap

/**
 * Shared by all builders. Readings are put on a clone, never on this object.
 */
const vehicle = new Vehicle({
  remoteId: 'vehicle:1',
  vin: '1XKYD49X4GJ450127',
  cmvPowerUnitNumber: 'cmv-1',
})
const device = new Device({
  remoteId: 'logger:1',
  productName: 'Waybill',
  serialNumber: 'logger:serial-1',
  displayName: 'logger:display',
})

/** Values that continue from one day to the next. Log events are numbered from `sequenceNo` on. */
export const createContext = (sequenceNo = 0) => ({
  sequenceNo,
  eldSequenceNo: sequenceNo,
  lastVehicleInstanceId: null as string | null,
  tripMiles: 0,
  tripHours: 0,
})

export type DummyLogContext = ReturnType<typeof createContext>

/**
 * Writes the events of one log day. Times are relative to the carrier's start of the day, so
 * "00:00:00" isn't always midnight.
 */
export class DummyLogBuilder {
  readonly dailyLogEvents: DailyLogEvent[] = []
  readonly changeRequests: ChangeRequest[] = []
  /**
   * The creation time of the latest event, which only moves forward.
   */
  private now: Temporal.Instant

  /**
   * The context is changed in place. Without one, the builder starts its own count from zero.
   */
  constructor(
    private readonly user: User,
    private readonly carrier: Carrier,
    private readonly date: string,
    private readonly context = createContext(),
  ) {
    this.now = this.relativeTime('00:00:00')
  }

  initLog() {
    const { InitLog } = DailyLogEvents
    const payload = new InitLog.Payload({
      carrier: DailyLogCarrier.fromCarrier(this.carrier),
      driver: DailyLogDriver.fromUser(this.user),
    })
    this.event(new InitLog({ date: this.date, payload }))
  }

  editHeaders(values: Readonly<Record<string, string>>) {
    const { EditHeaderFields } = DailyLogEvents
    const fields = Object.entries(values).map(
      ([field, value]) => new HeaderFieldEdit({ field, value }),
    )
    const payload = new EditHeaderFields.Payload({ fields })
    this.event(new EditHeaderFields({ date: this.date, payload }))
  }

  /**
   * The readings serve as both the totals and the trip values. Call this before adding duty
   * statuses, as those take the latest vehicle from the context, or null if there is none.
   */
  vehicle(instanceId: string, miles: number, hours: number) {
    const { AddVehicle } = DailyLogEvents
    const identity = describeVehicle(withReadings(vehicle, miles, hours, miles, hours), device)
    const payload = new AddVehicle.Payload({ instanceId, ...identity })
    this.event(new AddVehicle({ date: this.date, payload }))
    this.context.lastVehicleInstanceId = instanceId
  }

  dutyStatusChange(
    time: string,
    location: string,
    dutyStatus: DutyStatusName,
    source: EventSource,
    notes: string | null = null,
  ) {
    this.eldEvent(
      new ELDEvents.DutyStatusChange({
        ...this.setupChangeParams(time, location, source),
        eventCode: dutyStatusMap[dutyStatus],
        annotation: notes,
      }),
    )
  }

  useTypeChange(
    time: string,
    location: string,
    useType: UseTypeName,
    source: EventSource,
    notes: string | null = null,
  ) {
    this.eldEvent(
      new ELDEvents.UseTypeChange({
        ...this.setupChangeParams(time, location, source),
        eventCode: useTypeMap[useType],
        annotation: notes,
      }),
    )
  }

  /**
   * Adds driving without a logged-in driver, and the request to accept it. The statuses are in
   * order, by time. If a time is earlier than the previous one, it's on the next day.
   */
  unidentifiedRecords(
    vehicleInstanceId: string,
    location: string,
    statuses: Readonly<Record<string, DutyStatusName>>,
    { comment = null, dayOffset = 0 }: { comment?: string | null; dayOffset?: number } = {},
  ) {
    const affectedDates: string[] = []
    let days = dayOffset
    let previousTime = ''
    const events = Object.entries(statuses).map(([time, dutyStatus]) => {
      // Comparing the texts works because times are written with leading zeros. After "23:00",
      // "01:00" is smaller and moves on to the next day. Times are the keys of an object, so the
      // same time can't occur on two days.
      if (time < previousTime) days += 1
      previousTime = time
      const date = LogDate.offset(this.date, days)
      // Dates are added in order, so the first one is the day on which the driving starts.
      if (!affectedDates.includes(date)) affectedDates.push(date)
      // Names its own vehicle, which keeps `eldEvent` from filling in the latest one.
      const event = new ELDEvents.DutyStatusChange({
        ...this.setupChangeParams(time, location, 'eld', days),
        eventCode: dutyStatusMap[dutyStatus],
        vehicleInstanceId,
        isUnidentified: true,
      })
      // The event goes into the log of its own day, which may be later than the builder's date.
      return this.eldEvent(event, date)
    })
    const { AssignEldEventsVehicle, AssignLocalEldEvents } = ChangeRequests
    // A vehicle without any identity, only with readings.
    const unknown = withReadings(new Vehicle(), 100, 3, 0, 0)
    // At least one status is needed, because the times come from the first and last event. This
    // has to follow the loop: `sourceSequenceNo` is then the number of the last event added. The
    // payload lists ELD numbers instead, which differ from the log's numbers once other events
    // have been added.
    this.changeRequests.push(
      new AssignLocalEldEvents({
        userId: this.user.id,
        date: affectedDates[0],
        affectedDates,
        startTime: events[0].eventDateTime,
        endTime: events.at(-1)!.eventDateTime,
        // The events are already in the logs, so the driver can answer.
        status: ChangeRequestStatus.LOCALLY_OPENED,
        sourceSequenceNo: this.context.sequenceNo,
        requestComment: comment,
        payload: new AssignLocalEldEvents.Payload({
          vehicle: new AssignEldEventsVehicle(describeVehicle(unknown, device)),
          eldEventSeqNos: events.map(event => event.sequenceNo!),
        }),
      }),
    )
  }

  /**
   * Returns the numbered copy, since the event passed in has no number and change requests need
   * it.
   */
  private eldEvent(event: ELDEvent, date = this.date) {
    const { context } = this
    const payload = event.clone({
      sequenceNo: ++context.eldSequenceNo,
      vehicleInstanceId: event.vehicleInstanceId ?? context.lastVehicleInstanceId,
    })
    // Passing the event's time moves the creation time forward to it, unless a later event has
    // been written already.
    this.event(new DailyLogEvents.AddEldEvent({ date, payload }), event.eventDateTime)
    return payload
  }

  /** Adds an event one second after the previous one, or later if it happened later. */
  private event(event: DailyLogEvent, time = this.now) {
    // After an event at 08:00:00, one for 09:00 is stamped 09:00:00, but one for 07:00 gets
    // 08:00:01. Without a time of its own, an event also gets one second more. No two events of a
    // builder share a creation time.
    this.now = isBefore(this.now, time) ? time : this.now.add({ seconds: 1 })
    const sequenceNo = ++this.context.sequenceNo
    this.dailyLogEvents.push(event.clone({ userId: this.user.id, createdAt: this.now, sequenceNo }))
  }

  private setupChangeParams(
    time: string,
    locationDescription: string,
    source: EventSource,
    dayOffset = 0,
  ) {
    // Taken before the increase, so the first event shows 0 miles and the next one 10. Every call
    // moves the counters, which makes the order of calls matter.
    const { tripMiles, tripHours } = this.context
    this.context.tripMiles += 10
    this.context.tripHours += Temporal.PlainTime.from(time).since('00:00').total('hours')
    return {
      eventDateTime: this.relativeTime(time, dayOffset),
      eventRecordOrigin: eventSourceMap[source],
      locationDescription,
      ...typedPosition,
      tripVehicleMiles: tripMiles,
      tripEngineHours: tripHours,
    }
  }

  private relativeTime(time: string, days = 0) {
    // The offset is applied to the date before its start is looked up, so a day that is longer or
    // shorter than 24 hours doesn't shift the following ones.
    const start = LogDate.start(LogDate.offset(this.date, days), this.carrier)
    // Adds elapsed time: "06:30" means six and a half hours after the start of the day, even if
    // the clocks change in between.
    return start.add(Temporal.PlainTime.from(time).since('00:00'))
  }
}

function withReadings(
  vehicle: Vehicle,
  vehicleMiles: number,
  engineHours: number,
  tripVehicleMiles: number,
  tripEngineHours: number,
) {
  return vehicle.clone({ vehicleMiles, engineHours, tripVehicleMiles, tripEngineHours })
}
