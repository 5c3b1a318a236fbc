/*
 * Offers a truck's current readings as Bluetooth characteristics whose bytes are computed at the
 * moment of each read. A layout decides the service ID, which values exist and how each is
 * written. A read takes a fixed answer if there is one, and otherwise reads the truck at the
 * present time and passes the reading to the layout's writer. The driver's ID is the one value
 * that a phone can write; it is kept on the module, so it outlives the connection.
 */
import type { Radio } from './Central'
import { createCharacteristic } from './createCharacteristic'
import type { Reading, Truck } from './Truck'

interface Options {
  layout?: 'A' | 'B'
  serialNumber?: string
}

/** An ELD module XT6300 in a truck. It only reports values on request. */
export class XtModule implements Radio {
  readonly name: string
  readonly serviceIds: readonly string[]
  /** Values that the module reports instead of the truck's. */
  readonly answers = new Map<XtAnswers, Uint8Array>()
  /** The driver's ID, as written by the phone. */
  driverId = new Uint8Array([0, 0, 0, 41, 0, 0, 0, 0])
  private readonly layout: Layout
  /**
   * Set by `connect` and cleared by `close`. A second `connect` replaces it, so `loseLink` tells
   * only the latest phone.
   */
  private lose: (() => void) | null = null
  /**
   * In milliseconds since the epoch. With 0, the module is in reach from the start.
   */
  private awayUntil = 0

  constructor(
    private readonly truck: Truck,
    { layout = 'A', serialNumber = '123456' }: Options = {},
  ) {
    this.name = `XT6300${serialNumber}`
    this.layout = layouts[layout]
    this.serviceIds = [this.layout.serviceId]
  }

  /** Returns the ID of the characteristic for a value. */
  getId(name: XtAnswers | 'driverId') {
    // Only names in the chosen layout work here: layout B has no `rpm`, so asking it for that ID
    // throws.
    return name === 'driverId' ? driverIdId : this.layout.values[name]![0]
  }

  get isInReach() {
    return Date.now() >= this.awayUntil
  }

  /** Makes the module unreachable for a time. */
  loseLink(ms: number) {
    // Set before the phone is told, so a phone that looks for the module at once already finds it
    // out of reach.
    this.awayUntil = Date.now() + ms
    this.lose?.()
  }

  connect(onLost: () => void) {
    this.lose = onLost
    const { serviceId, values } = this.layout
    const characteristics = Object.entries(values).map(([name, [id, write]]) =>
      createCharacteristic(id, {
        // The answers are looked up at each read, so a change also applies to an open connection.
        // Even an empty array counts as an answer, because `??` passes over only null and
        // undefined.
        read: async () =>
          this.answers.get(name as XtAnswers) ??
          Uint8Array.from(write(this.truck.read(Date.now()))),
      }),
    )
    characteristics.push(
      createCharacteristic(driverIdId, {
        isWritableWithResponse: true,
        // Reads skip the first three bytes, so the initial value reads as 41, 0, 0, 0, 0. A write
        // replaces the whole array, so a later read starts at the fourth byte written.
        read: async () => this.driverId.slice(3),
        write: async value => {
          this.driverId = Uint8Array.from(value)
        },
      }),
    )
    return {
      services: [{ id: serviceId, characteristics }],
      close: () => {
        this.lose = null
      },
    }
  }
}

/** Values that phones can request. */
export type XtAnswers =
  | 'time'
  | 'gps'
  | 'speed'
  | 'moving'
  | 'rpm'
  | 'trueOdo'
  | 'derivedOdo'
  | 'ignition'
  | 'protocol'
  | 'vin'
  | 'ecm'
  | 'fuel'
  | 'runTime'
  | 'engineHours'
  | 'engineSeconds'
  | 'tripStart'
  | 'isFull'

interface Layout {
  serviceId: string
  /** The IDs of the characteristics, and a function for each that writes its value. */
  values: Partial<Record<XtAnswers, readonly [string, (reading: Reading) => readonly number[]]>>
}

/** Returns the bytes of a number, lowest byte first. */
const toBytes = (value: number, length: number) =>
  Array.from({ length }, (_, index) => Math.floor(Math.round(value) / 256 ** index) & 255)

const updated = 1
/**
 * The text ends with a zero byte, which makes it 18 bytes long.
 */
const vin = Array.from('1M8GDM9AXKP042788\0', character => character.charCodeAt(0))

/**
 * Rounded down here because `toBytes` rounds to the nearest number: 1999 ms has to give second 1,
 * not 2.
 */
const writeTime = ({ time }: Reading) => toBytes(Math.floor(time / 1000), 4)
const writeDateTime = ({ time }: Reading) => {
  // The limit of 6 drops the milliseconds. In UTC, `2024-05-06T07:08:09.123Z` gives 2024, 5, 6, 7,
  // 8 and 9; the year becomes the bytes 232 and 7, and the others take one byte each.
  const [year, ...smaller] = new Date(time).toISOString().split(/\D/, 6).map(Number)
  return [...toBytes(year, 2), ...smaller]
}
/**
 * Coordinates are in millionths of a degree and the heading is in tenths, so 270 becomes 2700, or
 * the bytes 140 and 10. Negative coordinates come out in two's complement, because `toBytes`
 * rounds each quotient down: -0.000001 degrees gives four bytes of 255. The speed has one byte,
 * which holds up to 255.
 */
const writeGps = (reading: Reading) => [
  ...writeTime(reading),
  ...toBytes(reading.latitude * 1_000_000, 4),
  ...toBytes(reading.longitude * 1_000_000, 4),
  ...toBytes(reading.speed, 1),
  ...toBytes(reading.heading * 10, 2),
  ...toBytes(9, 2),
  reading.hasFix ? 9 : 0,
  reading.hasFix ? 3 : 1,
]
/**
 * In metres: 201,234.5 km becomes 201,234,500, which fits in four bytes.
 */
const writeOdometer = ({ odometer }: Reading) => toBytes(odometer * 1000, 4)
const writeEngineSeconds = ({ engineHours }: Reading) => toBytes(engineHours * 3600, 4)
/**
 * Wraps a writer so that one more byte follows its value: an rpm of 650 gives 138, 2 and then 1.
 */
const writeUpdated = (write: (reading: Reading) => number[]) => (reading: Reading) => [
  ...write(reading),
  updated,
]

const driverIdId = '66aa658a-0003-4cee-86f0-4c775bbe5a54'
/**
 * Both layouts spread these entries first, so an entry of the same name in a layout would replace
 * the common one.
 */
const common: Layout['values'] = {
  vin: ['a9b9f487-5e60-43d5-a249-4d1d3f317d7e', () => vin],
  ignition: [
    '5eed665c-0390-11e5-8418-1697f925ec7b',
    ({ isEngineRunning }) => [Number(isEngineRunning)],
  ],
  ecm: ['5eed70e6-0390-11e5-8418-1697f925ec7b', ({ isEngineRunning }) => [isEngineRunning ? 3 : 0]],
  moving: ['5eed659a-0390-11e5-8418-1697f925ec7b', ({ speed }) => [Number(speed > 0)]],
}

/**
 * The layouts differ in more than their IDs. `time` is a count of seconds in A and a calendar date
 * in B. `trueOdo` has the same ID in both, but is five bytes long in A and four in B, so its ID
 * alone doesn't tell how to read it.
 */
const layouts: Readonly<Record<'A' | 'B', Layout>> = {
  A: {
    serviceId: 'a59611ba-78b7-4fd2-96fb-9b0f66d2311e',
    values: {
      ...common,
      time: ['48969a7e-39d5-11e8-b467-0ed5f89f718b', writeTime],
      gps: ['e7737830-1018-11e6-a148-3e1d05defe78', writeGps],
      speed: [
        '5eed6ea2-0390-11e5-8418-1697f925ec7b',
        writeUpdated(({ speed }) => toBytes(speed * 10, 2)),
      ],
      trueOdo: ['5eed6d4e-0390-11e5-8418-1697f925ec7b', writeUpdated(writeOdometer)],
      derivedOdo: ['5eed6719-0390-11e5-8418-1697f925ec7b', writeUpdated(writeOdometer)],
      rpm: ['31e6e24b-f2fb-4bb9-a16b-9d17a9c4e4ad', writeUpdated(({ rpm }) => toBytes(rpm, 2))],
      // This means that the module has found the bus of a heavy truck.
      protocol: ['5eed6477-0390-11e5-8418-1697f925ec7b', () => [1]],
      fuel: ['1c3917a6-7d33-4152-9a33-858b6f1fc99b', () => toBytes(625, 2)],
      runTime: ['b71eb3aa-4ed7-4990-ab22-ced09cf58f34', writeEngineSeconds],
      engineSeconds: ['87e22dd2-e27b-4094-968a-03e1537e7eb7', writeEngineSeconds],
      tripStart: ['0f834728-39d5-11e8-b467-0ed5f89f718b', writeTime],
    },
  },
  B: {
    serviceId: '4117a79a-6c31-4ecc-a779-f1c9b177177b',
    values: {
      ...common,
      time: ['00002a08-0000-1000-8000-00805f9b34fb', writeDateTime],
      gps: ['53b13abb-41af-42de-8156-21e7b48143d7', writeGps],
      trueOdo: ['5eed6d4e-0390-11e5-8418-1697f925ec7b', writeOdometer],
      engineHours: [
        '95dbace5-fcee-467f-bbe9-fe42e195bb04',
        ({ engineHours }) => toBytes(engineHours, 4),
      ],
      engineSeconds: ['42d80e22-fc83-11e7-8450-fea9aa178066', writeEngineSeconds],
      isFull: ['7beb654c-98dc-4d8b-8cce-a427c8f3187f', () => [0]],
    },
  },
}
