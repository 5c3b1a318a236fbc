/*
 * Describes the two layouts of the module's Bluetooth service as tables that the adaptor works
 * from. A characteristic's ID leads to the name of its value, the decoder for its bytes and how
 * often it is polled. Both layouts fill the same set of names, so the code behind them needs few
 * distinctions. To read another value, add its type to the names and an entry to the layout that
 * has it.
 */
import {
  booldec,
  type Decoder,
  enumdec,
  type GpsFix,
  gatttimedec,
  gpsdec,
  intdec,
  stringdec,
  timedec,
} from './decoders'

/** The module's values, by the names that the adaptor uses. */
export interface XirgoValues {
  /**
   * Whole seconds in layout A, and Bluetooth's standard date and time in layout B. Both are read
   * as UTC.
   */
  time: Temporal.Instant
  gps: GpsFix
  /** In km/h. */
  speed: number
  /**
   * Only layout B has it, and it has no speed.
   */
  moving: boolean
  /** In km. */
  trueOdo: number
  /**
   * In km. Stands in for the true odometer if that is 0 or missing.
   */
  derivedOdo: number
  engIgn: boolean
  rpm: number
  /** The engine bus that the module reads. */
  protocol: 'NONE' | 'JBUS' | 'OBDII' | null
  /**
   * Holds the module's raw text for a moment, until the adaptor puts the checked VIN in its place.
   */
  vin: string
  ecm: 'INACTIVE' | 'PENDING' | 'CONNECTED' | 'ACTIVE' | null
  /** In percent. */
  fuel: number
  /**
   * In seconds. A record has it in hours, so 9000 becomes 2.5.
   */
  engHoursSec: number
  driverId: number
  // The app only logs the values below.
  engHours: number
  engRunTime: number
  stTime: Temporal.Instant
  bufferFull: boolean
}

export type ValueName = keyof XirgoValues
/**
 * Each class belongs to a repeater of the adaptor, which pauses for 500 ms, 1.5 seconds or 10
 * seconds between its runs.
 */
export type PollClass = 'fastest' | 'fast' | 'slow'

interface Entry<N extends ValueName> {
  name: N
  decode: Decoder<XirgoValues[N]>
  /** If missing, the value is only read when it is needed. */
  poll?: PollClass
}

/**
 * A union with one member per name, so the compiler rejects an entry whose decoder gives the wrong
 * type, such as a number for the VIN.
 */
export type CharacteristicEntry = { [N in ValueName]: Entry<N> }[ValueName]

/** A layout of the module's service, with its characteristics by their IDs. */
export interface XirgoService {
  SERVICE_UUID: string
  /**
   * IDs are looked up exactly as the Bluetooth platform gives them, so upper and lower case
   * matter.
   */
  CHARMAP: Readonly<Record<string, CharacteristicEntry>>
  /** The IDs of known characteristics that the app doesn't need. */
  unread: readonly string[]
}

/**
 * The speed and both odometers end with a flag byte here, which is not part of the number. The
 * speed comes in tenths of km/h and the distances in metres, so 880 becomes 88 km/h and 812,500
 * becomes 812.5 km. The protocol, the VIN and the driver ID have no poll class, because the
 * adaptor asks for them itself.
 */
export const XirgoServiceA: XirgoService = {
  SERVICE_UUID: 'a59611ba-78b7-4fd2-96fb-9b0f66d2311e',
  CHARMAP: {
    '48969a7e-39d5-11e8-b467-0ed5f89f718b': { name: 'time', decode: timedec, poll: 'fast' },
    'e7737830-1018-11e6-a148-3e1d05defe78': { name: 'gps', decode: gpsdec, poll: 'fast' },
    '5eed6ea2-0390-11e5-8418-1697f925ec7b': {
      name: 'speed',
      decode: intdec({ updateFlag: true, perUnit: 10 }),
      poll: 'fast',
    },
    '5eed6d4e-0390-11e5-8418-1697f925ec7b': {
      name: 'trueOdo',
      decode: intdec({ updateFlag: true, perUnit: 1000 }),
      poll: 'slow',
    },
    '5eed6719-0390-11e5-8418-1697f925ec7b': {
      name: 'derivedOdo',
      decode: intdec({ updateFlag: true, perUnit: 1000 }),
      poll: 'slow',
    },
    '5eed665c-0390-11e5-8418-1697f925ec7b': { name: 'engIgn', decode: booldec, poll: 'fast' },
    '31e6e24b-f2fb-4bb9-a16b-9d17a9c4e4ad': {
      name: 'rpm',
      decode: intdec({ updateFlag: true }),
      poll: 'fast',
    },
    '5eed6477-0390-11e5-8418-1697f925ec7b': {
      name: 'protocol',
      decode: enumdec('NONE', 'JBUS', 'OBDII'),
    },
    'a9b9f487-5e60-43d5-a249-4d1d3f317d7e': { name: 'vin', decode: stringdec },
    '5eed70e6-0390-11e5-8418-1697f925ec7b': {
      name: 'ecm',
      decode: enumdec('INACTIVE', 'PENDING', 'CONNECTED', 'ACTIVE'),
      poll: 'fast',
    },
    '1c3917a6-7d33-4152-9a33-858b6f1fc99b': {
      name: 'fuel',
      decode: intdec({ perUnit: 10 }),
      poll: 'slow',
    },
    'b71eb3aa-4ed7-4990-ab22-ced09cf58f34': { name: 'engRunTime', decode: intdec(), poll: 'slow' },
    '87e22dd2-e27b-4094-968a-03e1537e7eb7': { name: 'engHoursSec', decode: intdec(), poll: 'slow' },
    '0f834728-39d5-11e8-b467-0ed5f89f718b': { name: 'stTime', decode: timedec, poll: 'slow' },
    '66aa658a-0003-4cee-86f0-4c775bbe5a54': { name: 'driverId', decode: intdec({ length: 4 }) },
  },
  unread: [
    '95dbace5-fcee-467f-bbe9-fe42e195bb04',
    '5eed659a-0390-11e5-8418-1697f925ec7b',
    '2ac307de-fc9b-4450-be6b-77b890f213d8',
    '0dd2af9d-7220-474f-8b34-4a94a6a97498',
    '0d407e4c-39c9-11e8-b467-0ed5f89f718b',
    'd7b083dd-bf65-44e5-9fa1-959bddf2af0b',
    'ba4ac777-52ec-4133-9f18-adad8b98f142',
    '40418a44-9b8d-49f8-8ef2-afcea1643786',
    'd4fb1556-39d2-11e8-b467-0ed5f89f718b',
    '5ceb24b2-c273-40b4-b84b-f499e14c3f09',
  ],
}

/**
 * Shares several IDs with layout A, but not always their form or use, so entries can't simply be
 * copied. The true odometer has no flag byte here, and with the setting of layout A its highest
 * byte would be lost. The ID of the motion value is among the unread ones in layout A. There is no
 * protocol either, so the adaptor assumes that the engine bus was found. Ignition and motion are
 * in the fastest class, since a change in them triggers a record.
 */
export const XirgoServiceB: XirgoService = {
  SERVICE_UUID: '4117a79a-6c31-4ecc-a779-f1c9b177177b',
  CHARMAP: {
    '5eed665c-0390-11e5-8418-1697f925ec7b': { name: 'engIgn', decode: booldec, poll: 'fastest' },
    '5eed659a-0390-11e5-8418-1697f925ec7b': { name: 'moving', decode: booldec, poll: 'fastest' },
    '5eed70e6-0390-11e5-8418-1697f925ec7b': {
      name: 'ecm',
      decode: enumdec('INACTIVE', 'PENDING', 'CONNECTED', 'ACTIVE'),
      poll: 'fast',
    },
    '00002a08-0000-1000-8000-00805f9b34fb': { name: 'time', decode: gatttimedec, poll: 'fast' },
    '53b13abb-41af-42de-8156-21e7b48143d7': { name: 'gps', decode: gpsdec, poll: 'fast' },
    '5eed6d4e-0390-11e5-8418-1697f925ec7b': {
      name: 'trueOdo',
      decode: intdec({ perUnit: 1000 }),
      poll: 'slow',
    },
    '95dbace5-fcee-467f-bbe9-fe42e195bb04': { name: 'engHours', decode: intdec(), poll: 'slow' },
    '42d80e22-fc83-11e7-8450-fea9aa178066': { name: 'engHoursSec', decode: intdec(), poll: 'slow' },
    '7beb654c-98dc-4d8b-8cce-a427c8f3187f': { name: 'bufferFull', decode: booldec, poll: 'slow' },
    '66aa658a-0003-4cee-86f0-4c775bbe5a54': { name: 'driverId', decode: intdec({ length: 4 }) },
    'a9b9f487-5e60-43d5-a249-4d1d3f317d7e': { name: 'vin', decode: stringdec },
  },
  unread: [
    '9b342763-249d-46b5-9301-ba4612a5d9f6',
    'f05252bb-9263-4491-9e06-40ab3e37dcf1',
    '2ac307de-fc9b-4450-b36b-77b890f213d8',
  ],
}
