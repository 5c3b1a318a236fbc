/*
 * Fills the database with a demo carrier, its trucks, drivers, document schemes and chat, and
 * gives the first driver a logging device, a log book and a proposed correction. The order of the
 * steps matters, because later rows refer to earlier ones: trucks and drivers need the carrier's
 * ID, and the log events need the driver, truck and device. The correction comes last, since it
 * points to an event in the newest log.
 */
import { ChangeRequestTypes } from 'app/models/log/changeRequestConstants'
import { EventCode } from 'app/models/log/eldEventCodes'
import { createDriver } from '../accounts'
import { DRAFT } from '../changeRequests'
import type { Database } from '../Database'
import { manager } from '../manager'
import { now } from '../resolvers'
import type { CarrierRow, UploadedLog } from '../tables'
import { mockCarrierList } from './carriers'
import { seedChat } from './chat'
import { documentSchemes } from './documentSchemes'
import { driveWeek } from './week'

/** This driver can log in right away. */
export const demoDriver = { email: 'driver@korvanta.example', password: 'driver-1' }

/**
 * The assertion holds only once seed has run, because before that there is no such driver to find.
 */
export const findDemoDriver = (db: Database) =>
  db.drivers.find(({ email }) => email === demoDriver.email)!

/** Fills an empty backend with demo data. */
export function seed(db: Database) {
  for (const carrier of mockCarrierList()) db.carriers.save(carrier)
  const carrier = db.carriers.save(demoCarrier)
  // All trucks are saved, but only the first is kept, for the week of logs below.
  const [vehicle] = vehicles.map(([vin, power_unit_number]) =>
    db.vehicles.save({
      id: db.createId(),
      version: 1,
      created_at: now(),
      vin: vin!,
      power_unit_number: power_unit_number!,
      has_auto_idle_pd: false,
      quirks: null,
      carrier_id: carrier.id,
    }),
  )
  for (const scheme of documentSchemes) {
    db.documentSchemes.save({
      ...scheme,
      id: db.createId(),
      carrier_id: carrier.id,
      created_at: now(),
      updated_at: now(),
      is_archived: false,
    })
  }
  // All demo drivers share one password and the same licence data. Their order has to stay as it
  // is, because seedChat and the log book below go by position.
  const accounts = drivers.map(([first_name, last_name, email]) => {
    const { password } = demoDriver
    const names = { first_name: first_name!, last_name: last_name! }
    const account = createDriver(db.createId(), email!, password)
    return db.drivers.save({ ...account, ...names, ...licence, carrier_id: carrier.id })
  })
  seedChat(db, accounts)
  const [driver] = accounts
  const logger = db.loggers.save({
    id: db.createId(),
    version: 1,
    created_at: now(),
    product_name: 'PT40',
    serial_number: '40A000117',
    display_name: 'PT40 40A000117',
    carrier_id: carrier.id,
  })

  const { id } = driver!
  const { logs, events } = driveWeek({ driver: driver!, carrier, vehicle: vehicle!, logger })
  // The log book has the driver's own ID. Its sequence_no is the number of events, which the
  // correction below also uses as its source_sequence_no.
  db.logBooks.save({ id, logs, sequence_no: events.length, hos_snapshot: null })
  db.append(`dailyLogEvents-${id}`, events)
  // The request starts as a draft, so the sequence numbers for opening and closing it are still
  // null.
  db.changeRequests.save({
    id: db.createId(),
    driver_id: id,
    created_at: now(),
    status: DRAFT,
    source_sequence_no: events.length,
    opened_sequence_no: null,
    closed_sequence_no: null,
    response_comment: null,
    requested_by_actor: manager,
    lock_instance_id: null,
    ...correctUnloading(logs.at(-1)!),
  })
}

/** Returns a correction: the driver was off duty while others unloaded the truck. */
function correctUnloading({ date, eld_events }: UploadedLog) {
  // The newest log has to contain an event with exactly this annotation. If driveWeek named it
  // differently, reading sequence_no from undefined would make seeding fail.
  const event = eld_events!.find(({ annotation }) => annotation === 'Unloading')!
  return {
    min_date: date,
    type: ChangeRequestTypes.EDIT_ELD_EVENT,
    payload: {
      eld_event: {
        sequence_no: event.sequence_no,
        event_code: EventCode.DutyStatusChange.OffDuty,
      },
    },
    request_comment: 'The dock crew unloaded, so you were off duty.',
  }
}

/**
 * The flags leave out "trip_workflow", so the app offers the map and the chat but no trips.
 */
const demoCarrier: CarrierRow = {
  id: '100',
  version: 1,
  name: 'Prairie Lantern Freight',
  street_address: '1450 Lantern Way',
  city: 'Kansas City',
  state: 'MO',
  zipcode: '64120',
  phone_number: '8165550100',
  dot_number: '90010000',
  timezone: 'US/Central',
  start_time_of_day: '00:00:00',
  feature_flags: ['navigation', 'twilio_driver_support_channel'],
}

/**
 * The first entry uses demoDriver's address, so the driver that findDemoDriver returns is also the
 * one with the logs.
 */
const drivers = [
  ['Dana', 'Whitlock', demoDriver.email],
  ['Marcus', 'Oyelaran', 'codriver@korvanta.example'],
  ['Priya', 'Sandoval', 'priya@korvanta.example'],
]

const licence = {
  state: 'MO',
  license_number: 'W123456789',
  phone_number: '8165550199',
  allow_yard_move: true,
  allow_personal_conveyance: true,
}

/** VINs with valid check digits, and the numbers painted on the trucks. */
const vehicles = [
  ['1FUJGLDRXCSBK0001', 'PL-101'],
  ['1XPBDP9X6FD270002', 'PL-102'],
  ['3AKJHHDR6JSJV0003', 'PL-103'],
]
