/*
 * Fills a store with random logs for up to eight days. For each day, an updater starts from the
 * current state, `recordDay` and its helpers change the logs through it, and `setLogs` stores them
 * before the next day begins. All choices come from the one `Random` that is passed along, so
 * adding or moving a single draw changes everything after it for the same seed. `forgetValues` is
 * a separate step that makes a finished log incomplete.
 */
import { DailyLogUpdater } from 'app/actions/dailyLog'
import { setLogs } from 'app/actions/dailyLog/storeActions'
import { SET_CARRIER, SET_USER } from 'app/actions/profile/types'
import { pick } from 'app/core/pick'
import { ChangeRequestUserRoles } from 'app/models/log/changeRequestConstants'
import { DailyLogCoDriver } from 'app/models/log/DailyLogParts'
import { EventRecordOrigin } from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { Carrier, type DailyLog, DailyLogEvents, ELDEvents, User } from 'app/models/ModelRegistry'
import { VIN } from 'app/models/vehicle/VIN'
import type { createAppStore } from 'app/store'
import type { Random } from './random'

/**
 * The fields have the names that the payload of `AddVehicle` uses, because `addVehicle` spreads
 * them into it.
 */
interface Truck {
  vehicleVin: string
  vehiclePowerUnitNumber: string
  loggerRemoteId: string
}

/** A day of the week that is being recorded. */
interface Day {
  updater: DailyLogUpdater
  random: Random
  date: string
  trucks: readonly Truck[]
}

const { MANAGER, CO_DRIVER } = ChangeRequestUserRoles
const { Automatic, DriverEdit, NonDriverEdit, AssumedFromUD } = EventRecordOrigin

/**
 * Adds a driver with some days of logs to the store. The logs are complete, as the law requires,
 * but include everything that may happen: other trucks, edits, edits by the staff, odd and long
 * texts, a change to daylight saving time, or a carrier with other log days. Returns the time at
 * which they end.
 */
export function recordWeek(
  { dispatch, getState }: ReturnType<typeof createAppStore>,
  random: Random,
) {
  const trucks = Array.from({ length: random.number(1, 4) }, () => createTruck(random))
  // Daylight saving time starts or ends on the sixth day after the first two dates.
  const firstDate = random.pick(['2024-03-05', '2023-10-31', '2024-01-10'])
  for (let index = 0; index < 8; index++) {
    // The first day needs a driver and a carrier. On about one in ten later days both are
    // replaced, so the time zone and the start of the log day can change within the week.
    if (index === 0 || random.number(1, 10) === 1) {
      dispatch({ type: SET_USER, user: createDriver(random) })
      dispatch({ type: SET_CARRIER, carrier: createCarrier(random) })
    }
    // Leaves out about one day in ten. The first day is always recorded, because the trucks are
    // added on it.
    if (index > 0 && random.number(1, 10) === 1) continue
    // This is never saved, so it needs no transaction. Hundreds of weeks only take a second or two.
    const updater = new DailyLogUpdater(undefined as never, getState())
    // Aiming at the middle of the day leaves room for the hour that a clock change adds or
    // removes. For index 5 after 2024-03-05, 132 hours lead to 13:00 instead of 12:00 on March 10
    // in US/Central if log days start at midnight, which is still the intended day.
    const noon = LogDate.start(firstDate, getState().carrier!).add({ hours: 24 * index + 12 })
    const { date } = updater.getOrCreateDailyLogForTime(noon)
    const day = { updater, random, date, trucks }
    // Make sure that each truck is in the logs at least once.
    if (index === 0) for (const truck of trucks) addVehicle(day, truck)
    recordDay(day)
    dispatch(setLogs(updater.dailyLogs))
  }
  return getState().dailyLogs.today!.endTime
}

/**
 * The id and the email are fixed, so a replaced driver is still the same user with other details.
 */
function createDriver(random: Random) {
  return new User({
    id: 1,
    firstName: write(random),
    lastName: write(random),
    email: 'driver.of-the-week@example.com',
    state: random.pick(['TX', 'ON', 'MX']),
    licenseNumber: random.pick(['X-123 4567', '7', 'a9b8c7d6e5f4g3h2i1j0']),
    dutyCycleType: random.pick(['70/8', '60/7']),
    vehicleType: 'property',
    exemptFromHosRules: random.pick([true, false]),
  })
}

/**
 * Hawaii, Arizona and Samoa have no daylight saving time, unlike the other two zones. Two of the
 * start times make a log day differ from the calendar day.
 */
const createCarrier = (random: Random) =>
  new Carrier({
    name: write(random),
    dotNumber: random.pick(['1', '1234567', '123456789']),
    timezone: random.pick(['US/Central', 'US/Hawaii', 'US/Arizona', 'US/Samoa', 'Canada/Eastern']),
    startTime: random.pick(['00:00:00', '05:00:00', '23:30:00']),
  })

function createTruck(random: Random): Truck {
  // The letters I, O and Q are left out because a VIN can't contain them.
  const characters = [...'ABCDEFGHJKLMNPRSTUVWXYZ0123456789']
  const text = Array.from({ length: 17 }, () => random.pick(characters)).join('')
  const vin = new VIN(text).fixCheckDigit().toString()
  // One time in three, a dash precedes the VIN, which makes it 18 characters long.
  return {
    vehicleVin: random.pick([vin, vin, `-${vin}`]),
    vehiclePowerUnitNumber: random.pick(['T1', '7', 'Nº 12, rot', 'É—long number']),
    loggerRemoteId: random.pick(['module 1', 'module 2']),
  }
}

/**
 * These cover separators, line breaks, quotes, letters beyond Latin-1, an emoji that takes two
 * UTF-16 units and an accent that is a character of its own.
 */
const oddTexts = [
  'Müller',
  'Łódź',
  'a,b',
  'x\r\ny',
  '“so” — no',
  "O'Neil’s",
  '👍',
  'e\u0301',
  '\t"',
]

/** Returns a text of more than four characters in any script. Some are too long for the file. */
const write = (random: Random) =>
  [
    'Words',
    ...Array.from({ length: random.pick([0, 1, 2, 25]) }, () => random.pick(oddTexts)),
  ].join(' ')

/**
 * Trucks and users come before the events, because `createEvent` refers to those that the log
 * already has. Each loop draws its count once, at the start, and counts down from it.
 */
function recordDay(day: Day) {
  const { updater, random, date, trucks } = day
  for (let count = random.number(0, 3); count > 0; count--) {
    const truck = random.pick(trucks)
    // Two times in three the whole truck is added, otherwise only some of its fields. The same
    // truck may be added repeatedly.
    addVehicle(day, random.pick([truck, truck, pick(truck, random.pick(partsOfTruck))]))
  }
  if (random.number(1, 3) === 1) addUser(day)
  if (random.number(1, 3) === 1) editHeader(day)
  for (let count = random.number(0, 14); count > 0; count--) {
    updater.addEldEvent(date, createEvent(day))
  }
  const { eldEvents } = updater.getDailyLogForDate(date)
  for (const { sequenceNo } of eldEvents) {
    if (random.number(1, 10) === 1) updater.deleteEldEvent(date, sequenceNo!)
  }
}

/** What the log may know about a truck before the driver has identified it. */
const partsOfTruck: (keyof Truck)[][] = [
  ['loggerRemoteId'],
  ['loggerRemoteId', 'vehicleVin'],
  ['loggerRemoteId', 'vehiclePowerUnitNumber'],
]

/**
 * Dividing the engine hours by 7 gives long fractions, such as 10 / 7 = 1.428571…, so that
 * rounding matters.
 */
function addVehicle({ updater, random, date }: Day, truck: Partial<Truck>) {
  const { AddVehicle } = DailyLogEvents
  const payload = new AddVehicle.Payload({
    instanceId: updater.getNextVehicleInstanceId(date),
    ...truck,
    initialTotalVehicleMiles: random.number(0, 10_000_000),
    initialTotalEngineHours: random.number(0, 1_000_000) / 7,
    connectionStartTime: pickTime(updater.getDailyLogForDate(date), random),
  })
  updater.addDailyLogEvent(new AddVehicle({ date, payload }))
}

/**
 * There are only three addresses per role, so one address can turn up again under another name.
 */
function addUser({ updater, random, date }: Day) {
  const { AddUser } = DailyLogEvents
  const role = random.pick([MANAGER, CO_DRIVER])
  const payload = new AddUser.Payload({
    instanceId: updater.getNextUserInstanceId(date),
    role,
    firstName: write(random),
    lastName: write(random),
    email: `${role}${random.number(1, 3)}@example.com`,
  })
  updater.addDailyLogEvent(new AddUser({ date, payload }))
}

/**
 * Both candidates are built before one is picked, so `write` uses up random numbers even if the
 * result is null.
 */
const editHeader = ({ updater, random, date }: Day) =>
  updater.editHeaderFields(date, {
    shippingInfo: random.pick([write(random), null]),
    trailerInfo: random.pick([write(random), null]),
    coDriver: random.pick([
      new DailyLogCoDriver({ firstName: 'Bo', lastName: write(random), email: 'bo@example.com' }),
      null,
    ]),
  })

const dutyStatus = { Kind: ELDEvents.DutyStatusChange, codes: [1, 2, 3, 4] }
/**
 * Duty status changes are listed three times to make them more frequent: 3 of 7 picks without a
 * truck, 3 of 9 with one.
 */
const eventKinds = [
  dutyStatus,
  dutyStatus,
  dutyStatus,
  { Kind: ELDEvents.UseTypeChange, codes: [0, 1, 2] },
  { Kind: ELDEvents.DriverCertification, codes: [1, 2, 9] },
  { Kind: ELDEvents.DriverLoginLogout, codes: [1, 2] },
  { Kind: ELDEvents.Malfunction, codes: [1, 2, 3, 4] },
]
/** These events need a truck. */
const truckEventKinds = [
  { Kind: ELDEvents.IntermediateLog, codes: [1] },
  { Kind: ELDEvents.EngineStartStop, codes: [1, 3] },
]

function createEvent({ updater, random, date }: Day) {
  const log = updater.getDailyLogForDate(date)
  // Null is among the choices, so with two vehicles in the log about one event in three has none.
  const vehicle = log.vehicles.length > 0 ? random.pick([null, ...log.vehicles]) : null
  const kinds = vehicle ? [...eventKinds, ...truckEventKinds] : eventKinds
  const { Kind, codes } = random.pick<(typeof kinds)[number]>(kinds)
  const eventCode = random.pick(codes)
  const isChange = Kind === ELDEvents.DutyStatusChange || Kind === ELDEvents.UseTypeChange
  const isRecord = isChange || Kind === ELDEvents.IntermediateLog
  // Only changes can come from another user, and their origin is then `NonDriverEdit`.
  const user = isChange && log.users.length > 0 ? random.pick([null, ...log.users]) : null
  // Each kind gets the same set of values. Codes 1 and 2 come with a letter as the malfunction
  // code, higher ones with a digit. Latitude and longitude are picked as a pair, so a number never
  // meets a letter. Without a vehicle, the spread adds no miles or hours.
  const values = {
    eventCode,
    eventDateTime: pickTime(log, random),
    eventRecordStatus: isChange ? random.pick([1, 1, 1, 3, 4]) : 1,
    eventRecordOrigin: user ? NonDriverEdit : random.pick([Automatic, DriverEdit, AssumedFromUD]),
    originUserInstanceId: user?.instanceId,
    vehicleInstanceId: vehicle?.instanceId,
    isUnidentified: isRecord && random.number(1, 8) === 1,
    malfunctionDiagnosticCode: random.pick([...(eventCode < 3 ? 'PETLRSO' : '123456')]),
    annotation: isChange ? random.pick([null, write(random)]) : null,
    dxSinceLastFix: random.pick([null, 0, 4.6, 20]),
    ...random.pick([
      { latitude: random.number(-9000, 9000) / 100, longitude: random.number(-17900, 17900) / 100 },
      { latitude: 'M', longitude: 'M', locationDescription: write(random) },
      { latitude: 'X', longitude: 'X' },
      { latitude: 'E', longitude: 'E' },
    ]),
    ...(vehicle && {
      tripVehicleMiles: random.number(0, 11_000),
      tripEngineHours: random.number(0, 800) / 7,
      totalVehicleMiles: random.number(0, 11_000_000),
      totalEngineHours: random.number(0, 800_000) / 7,
    }),
  }
  return new Kind(values)
}

/**
 * Both limits of `number` are inclusive, so 1 is subtracted to stay before the end. A day of 24
 * hours has 86,400 seconds, which allows offsets from 0 to 86,399.
 */
const pickTime = ({ startTime, endTime }: DailyLog, random: Random) =>
  startTime.add({ seconds: random.number(0, startTime.until(endTime).total('seconds') - 1) })

/** Removes some values that every log should have. */
export function forgetValues(log: DailyLog, random: Random) {
  // Each name has a chance of one in four to be set to null. The others are absent from the
  // result, so `clone` keeps their values. The draw is repeated for each event.
  const forget = (...names: string[]) =>
    Object.fromEntries(names.filter(() => random.number(1, 4) === 1).map(name => [name, null]))
  const { driver, carrier } = log
  return log.clone({
    driver: driver.clone(
      forget('firstName', 'lastName', 'email', 'state', 'licenseNumber', 'dutyCycleType'),
    ),
    carrier: carrier.clone(forget('name', 'dotNumber')),
    eldEvents: log.eldEvents.map(event =>
      event.clone(
        forget(
          'latitude',
          'longitude',
          'tripVehicleMiles',
          'tripEngineHours',
          'totalVehicleMiles',
          'totalEngineHours',
          'eventRecordOrigin',
          'malfunctionDiagnosticCode',
        ),
      ),
    ),
  })
}
