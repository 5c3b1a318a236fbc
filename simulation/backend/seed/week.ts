/*
 * Simulates a week of work along a fixed route and returns it as the logs and log events that a
 * phone would have uploaded. `driveWeek` opens a log for each day, `driveDay` plays the trip, and
 * `LogBook` turns every step into an event. Each event goes through the app's own reducer, so the
 * logs result from the events rather than being written separately. The clock, the odometer and
 * the counters live in the book and carry over between days, so steps must be called in the order
 * in which they happen.
 */
import { instantAt } from 'app/core/time/days'
import {
  AddEldEvent,
  AddVehicle,
  type DailyLogEvent,
  EditHeaderFields,
  InitLog,
} from 'app/models/log/DailyLogEvents'
import { DailyLogCarrier, DailyLogDriver, describeVehicle } from 'app/models/log/DailyLogParts'
import { dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { EventCode, EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { HeaderFieldEdit } from 'app/models/log/headerEdits'
import { LogDate } from 'app/models/log/LogDate'
import { Carrier, type DailyLog, Device, ELDEvents, User, Vehicle } from 'app/models/ModelRegistry'
import type {
  CarrierRow,
  DriverRow,
  LoggerRow,
  UploadedLog,
  UploadedLogEvent,
  VehicleRow,
} from '../tables'
import { signature } from './signature'

const { OffDuty, Driving, OnDuty } = EventCode.DutyStatusChange

/** Each place is an hour's drive from the next one. */
const places = [
  ['MO Kansas City', 39.1, -94.58],
  ['MO Cameron', 39.74, -94.24],
  ['MO Eagleville', 40.47, -93.99],
  ['IA Osceola', 41.03, -93.77],
  ['IA Ankeny', 41.73, -93.6],
  ['IA Williams', 42.49, -93.54],
  ['IA Northwood', 43.44, -93.22],
  ['MN Owatonna', 44.08, -93.23],
] as const
/**
 * Added by each call of `drive`. The seven legs of a day make 385 miles.
 */
const MILES_PER_HOUR = 55

interface Seeds {
  driver: DriverRow
  carrier: CarrierRow
  vehicle: VehicleRow
  logger: LoggerRow
}

/** Returns the driver's logs of the seven days before today. Two of them are days of rest. */
export function driveWeek(seeds: Seeds) {
  // The carrier comes first because the vehicle is built with it, and its time zone decides when a
  // day starts.
  const carrier = Carrier.fromBackend(seeds.carrier)
  const vehicle = Vehicle.fromBackend(seeds.vehicle, carrier)
  const device = Device.fromBackend(seeds.logger)
  const book = new LogBook(User.fromBackend(seeds.driver), carrier, vehicle, device)
  const today = LogDate.today(carrier)
  for (let day = -7; day < 0; day++) {
    const date = LogDate.offset(today, day)
    const at = (timeOfDay: string) => instantAt(date, timeOfDay, carrier.timezone)
    // The log has to be opened before anything else, since `begin` sets the date and time that
    // later events take.
    book.begin(date, at('00:00'))
    // Later logs inherit these fields.
    if (day === -7) book.editHeader({ shipping_info: 'BOL 40117', trailer_info: '53-118' })
    // A day of rest gets only its opening event and the signature.
    const isResting = day === -4 || day === -3
    // Even days lead back to Kansas City. The driver goes out on day -7, back on -6, out on -5,
    // back on -2 and out on -1. The rest covers one even and one odd day, so each trip starts
    // where the previous one ended.
    const isReturn = day % 2 === 0
    if (!isResting) driveDay(book, at(isReturn ? '04:10' : '04:25'), isReturn)
    // Yesterday's log is left for the driver to sign.
    if (day < -1) book.sign(at('21:00'))
  }
  return book.toBackend()
}

/**
 * Adds seven hours of driving with a break, to the last place on one day and back on the next. The
 * day ends early enough for the driver to be rested at any hour of the following day.
 */
function driveDay(book: LogBook, start: Temporal.Instant, isReturn: boolean) {
  // The copy matters: `reverse` works in place and would turn the shared route around for the
  // following days.
  const stops = isReturn ? [...places].reverse() : places
  book.time = start
  // Must precede the duty statuses, because it adds the vehicle that they refer to and resets the
  // trip counters.
  book.startEngine(stops[0])
  book.setDutyStatus(OnDuty, stops[0], 'Pre-trip inspection')
  book.advanceTime(30)
  // `hour` is also the number of legs driven so far. With eight stops, the last one has index 7. A
  // day that starts at 04:25 ends at 13:30: 30 minutes of inspection, 420 of driving, 45 of lunch
  // and 50 of unloading.
  stops.forEach((stop, hour) => {
    if (hour > 0) book.drive()
    // Halfway, in Ankeny on the way out and in Osceola on the way back.
    if (hour === 4) {
      book.setDutyStatus(OffDuty, stop, 'Lunch')
      book.advanceTime(45)
    }
    // Driving begins at the first stop and again after lunch. The stops passed in between only get
    // a position, and the last one gets none because the unloading status is recorded there.
    if (hour === 0 || hour === 4) book.setDutyStatus(Driving, stop)
    else if (hour < stops.length - 1) book.recordPosition(stop)
  })
  const end = stops.at(-1)!
  book.setDutyStatus(OnDuty, end, 'Unloading')
  book.advanceTime(50)
  book.setDutyStatus(OffDuty, end)
  book.stopEngine(end)
}

type Place = (typeof places)[number]

/** Writes logs as the app does, with numbered events. */
class LogBook {
  /**
   * A placeholder until `begin` sets the time of the first day.
   */
  time = Temporal.Instant.fromEpochMilliseconds(0)
  private date = ''
  private logs: readonly DailyLog[] = []
  private readonly events: DailyLogEvent[] = []
  /**
   * Counts ELD events only, while `add` numbers all events. On the first day, the engine start is
   * event 4 but ELD event 1, after the log, the header and the vehicle.
   */
  private eldSequenceNo = 0
  private tripHours = 0
  private tripMiles = 0
  /**
   * The totals run through the whole week. The trip values restart with the engine.
   */
  private totalMiles = 212_480
  private totalHours = 4_310

  constructor(
    private readonly driver: User,
    private readonly carrier: Carrier,
    private readonly vehicle: Vehicle,
    private readonly device: Device,
  ) {}

  begin(date: string, time: Temporal.Instant) {
    this.date = date
    this.time = time
    const payload = new InitLog.Payload({
      carrier: DailyLogCarrier.fromCarrier(this.carrier),
      driver: DailyLogDriver.fromUser(this.driver),
    })
    this.add(new InitLog({ date, payload }))
  }

  editHeader(values: Readonly<Record<string, string>>) {
    const fields = Object.entries(values).map(
      ([field, value]) => new HeaderFieldEdit({ field, value }),
    )
    const payload = new EditHeaderFields.Payload({ fields })
    this.add(new EditHeaderFields({ date: this.date, payload }))
  }

  startEngine(place: Place) {
    this.tripHours = 0
    this.tripMiles = 0
    // The vehicle is recorded with its readings at the start of the trip, before any distance is
    // added.
    const vehicle = this.vehicle.clone({
      vehicleMiles: this.totalMiles,
      engineHours: this.totalHours,
      tripVehicleMiles: 0,
      tripEngineHours: 0,
    })
    const { instanceId } = this
    const payload = new AddVehicle.Payload({ instanceId, ...describeVehicle(vehicle, this.device) })
    this.add(new AddVehicle({ date: this.date, payload }))
    const eventCode = EventCode.EngineStartStop.PowerUp
    this.addEldEvent(new ELDEvents.EngineStartStop({ ...this.describe(place), eventCode }))
  }

  stopEngine(place: Place) {
    const eventCode = EventCode.EngineStartStop.PowerDown
    this.addEldEvent(new ELDEvents.EngineStartStop({ ...this.describe(place), eventCode }))
  }

  setDutyStatus(eventCode: number, place: Place, annotation: string | null = null) {
    // The driver enters every status except driving, which the device records. This origin has to
    // come after the spread, as `describe` sets the automatic one.
    const isByDriver = eventCode !== Driving
    const { DriverEdit, Automatic } = EventRecordOrigin
    const eventRecordOrigin = isByDriver ? DriverEdit : Automatic
    const values = { ...this.describe(place), eventCode, annotation, eventRecordOrigin }
    this.addEldEvent(new ELDEvents.DutyStatusChange(values))
  }

  recordPosition(place: Place) {
    const eventCode = EventCode.IntermediateLog.Normal
    this.addEldEvent(new ELDEvents.IntermediateLog({ ...this.describe(place), eventCode }))
  }

  /**
   * Moves the odometer and the clock together, so a position recorded afterwards shows the end of
   * the leg.
   */
  drive() {
    this.tripMiles += MILES_PER_HOUR
    this.totalMiles += MILES_PER_HOUR
    this.advanceTime(60)
  }

  /**
   * Engine hours grow with the clock, during lunch and unloading too, as the engine runs until
   * `stopEngine`. `begin` and `sign` set the time directly and leave the hours alone.
   */
  advanceTime(minutes: number) {
    this.time = this.time.add({ minutes })
    this.tripHours += minutes / 60
    this.totalHours += minutes / 60
  }

  /**
   * Needs an open log, from which it takes the vehicle. A signature has no place or readings, so
   * `describe` isn't used.
   */
  sign(time: Temporal.Instant) {
    this.time = time
    this.addEldEvent(
      new ELDEvents.DriverCertification({
        eventDateTime: time,
        eventCode: 1,
        eventRecordOrigin: EventRecordOrigin.DriverEdit,
        vehicleInstanceId: this.logs.at(-1)!.currentVehicleInstanceId,
        signatureData: signature,
      }),
    )
  }

  toBackend() {
    return {
      logs: this.logs.map(log => toJson<UploadedLog>(log.toBackend())),
      events: this.events.map(event => toJson<UploadedLogEvent>(event.toBackend())),
    }
  }

  /**
   * Allows for one vehicle per day. A second engine start on the same date would reuse the ID.
   */
  private get instanceId() {
    return `${this.date}:1`
  }

  private describe([locationDescription, latitude, longitude]: Place) {
    // Only the reported value is rounded. The sums keep their fractions, so errors don't build up:
    // 545 minutes are reported as 9.08 hours.
    const hundredth = (hours: number) => Math.round(hours * 100) / 100
    return {
      eventDateTime: this.time,
      eventRecordOrigin: EventRecordOrigin.Automatic,
      vehicleInstanceId: this.instanceId,
      malfunctionIndicatorStatus: false,
      diagnosticIndicatorStatus: false,
      tripVehicleMiles: this.tripMiles,
      tripEngineHours: hundredth(this.tripHours),
      totalVehicleMiles: this.totalMiles,
      totalEngineHours: hundredth(this.totalHours),
      dxSinceLastFix: 0,
      latitude,
      longitude,
      locationDescription,
    }
  }

  private addEldEvent(event: ELDEvents.ELDEvent) {
    this.eldSequenceNo += 1
    const payload = event.clone({ sequenceNo: this.eldSequenceNo })
    this.add(new AddEldEvent({ date: this.date, payload }))
  }

  /**
   * All events pass through here. The reducer and the list get the same numbered event, which
   * keeps the logs in step with the events. Numbers start at 1 and have no gaps.
   */
  private add(event: DailyLogEvent) {
    const numbered = event.clone({ sequenceNo: this.events.length + 1, createdAt: this.time })
    this.logs = dailyLogReducer(this.logs, numbered)
    this.events.push(numbered)
  }
}

/**
 * The round trip leaves plain data, as if it had been sent: instants become strings and undefined
 * fields disappear. The type is only asserted, not checked.
 */
const toJson = <T>(value: object): T => JSON.parse(JSON.stringify(value))
