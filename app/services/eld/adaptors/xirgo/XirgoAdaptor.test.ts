/*
 * Runs the adaptor against a simulated module in a simulated truck, on a clock that the tests
 * move. A test starts the clock, creates the module, connects to it and lets time pass; then it
 * compares the records and events that came out. The truck's drive begins at the current time, so
 * the clock has to be started before the module is created. Raw answers in hex replace what the
 * module would say, which lets a test reach the decoders and the polling with one wrong value at a
 * time.
 */
import { listen } from 'app/core/Emitter'
import { connectOverBluetooth, createBluetoothDevices } from 'simulation/testing/bluetooth'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { findModule } from 'simulation/testing/truck'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { type XtAnswers, XtModule } from 'simulation/truck/XtModule'
import { expect, test, vi } from 'vitest'

const fromHex = (hex: string) => Uint8Array.from(Buffer.from(hex, 'hex'))

/** Creates a module in a truck that starts driving now. */
function createModule(
  layout: 'A' | 'B',
  answers: Partial<Record<XtAnswers, string>> = {},
  legs: Leg[] = [{ minutes: 1, speed: 88 }],
) {
  const module = new XtModule(new Truck(legs, Date.now()), { layout })
  // These bytes replace the module's own answers until a test deletes or clears them.
  for (const [name, hex] of Object.entries(answers))
    module.answers.set(name as XtAnswers, fromHex(hex))
  return module
}

// Layout B has no characteristic for speed, engine speed or fuel, so these stay null and the
// record tells the motion instead.
test.each([
  { layout: 'A', driving: { speed: 88, inMotion: null, rpm: 1354, fuelLevel1: 62.5 } },
  { layout: 'B', driving: { speed: null, inMotion: true, rpm: null, fuelLevel1: null } },
] as const)('a module with layout $layout reports a drive', async ({ layout, driving }) => {
  startClock('2024-01-15T14:00:00Z')
  // With the minute in which the engine is off, the legs last 35 minutes, so 36 minutes go past
  // the end of the drive.
  const legs = [{ minutes: 2 }, { minutes: 30, speed: 88 }, { minutes: 2 }]
  const truckOff = { minutes: 1, isEngineRunning: false }
  const { records, device } = await connectOverBluetooth(
    createModule(layout, {}, [...legs, truckOff]),
  )
  await advanceTime({ minutes: 36 })

  expect(device).toMatchObject({
    uid: 'XT6300 123456',
    vin: '1M8GDM9AXKP042788',
    engineConnected: true,
    firmwareVersion: 'not available',
  })
  // Finds the last record up to a time. Comparing text works because ISO times in UTC sort in the
  // order of time.
  const at = (time: string) => records.findLast(record => `${record.time}` <= time)
  expect(at('2024-01-15T14:20:00Z')).toMatchObject({
    ...driving,
    engineRunning: true,
    gpsSpeed: 88,
  })
  const parked = at('2024-01-15T14:33:50Z')!
  expect(parked).toMatchObject({ engineRunning: true, odometer: 201_278.5, odometerFromMIL: false })
  // The engine has run for about 33.8 minutes by then. Two digits allow a difference of 0.005
  // hours, or 18 seconds, which covers the pause of 10 seconds between the slow polls.
  expect(parked.engineHours).toBeCloseTo(5012.4 + 33.8 / 60, 2)
  expect(at('2024-01-15T14:36:00Z')).toMatchObject({ engineRunning: false })
  // The app gets a record every 4 seconds. With layout B, it also gets one as soon as the truck
  // starts or stops moving, or the engine stops.
  expect(records.length).toBeGreaterThan(520)
  // The numbers have no gaps, because the adaptor counts a record only when it emits it.
  expect(records.map(({ seqNo }) => seqNo)).toEqual(
    records.map((_, index) => records[0].seqNo! + index),
  )
})

// Integers start with their lowest byte, and in layout A the last byte of a speed or an odometer
// is a flag. The speed 700301 is thus 0x0370, or 880 tenths, which makes 88 km/h. The truncated
// values make their decoders throw, so the values stay null as they were when the module was
// opened.
test.each([
  {
    name: 'a position is read, and a speed in tenths of km/h is converted',
    layout: 'A',
    answers: { gps: '6D41A5655E027F0218E0C6FA588C0A09000903', speed: '700301' },
    expected: {
      speed: 88,
      gpsLat: 41.87811,
      gpsLon: -87.6298,
      gpsSpeed: 88,
      gpsHeading: 270,
      gpsDOP: 0.9,
      gpsNumSats: 9,
    },
  },
  {
    name: 'a position without a GPS lock is ignored',
    layout: 'A',
    answers: { gps: '6D41A5655E027F0218E0C6FA588C0A09000901' },
    expected: { gpsLat: null, gpsLon: null, gpsSpeed: null, gpsHeading: null, gpsNumSats: 9 },
  },
  {
    name: 'the odometer falls back to the distance that the module has calculated',
    layout: 'A',
    answers: { trueOdo: '0000000001', derivedOdo: 'D4650C0001' },
    expected: { odometer: 812.5, odometerFromMIL: true },
  },
  {
    name: "the GPS time is used if the module's clock was never set",
    layout: 'A',
    answers: { time: '80562F59', gps: '6D41A5655E027F0218E0C6FA588C0A09000903' },
    expected: { time: Temporal.Instant.from('2024-01-15T14:30:05Z'), isTimedByPhone: false },
  },
  {
    name: 'truncated values count as missing',
    layout: 'B',
    answers: { gps: '6D41A565', time: 'E8070F', trueOdo: '' },
    expected: {
      isTimedByPhone: true,
      gpsLat: null,
      gpsNumSats: null,
      odometer: null,
      inMotion: true,
      engineRunning: true,
    },
  },
] as const)('$name', async ({ layout, answers, expected }) => {
  startClock('2024-01-15T14:30:00Z')
  const { records } = await connectOverBluetooth(createModule(layout, answers))
  await advanceTime({ seconds: 10 })
  // The first record comes 4 seconds after the module is configured. By then the slow and the fast
  // poll have both run, so it already shows the changed answers.
  expect(records[0]).toMatchObject(expected)
})

test('a module clock that has stopped produces only one record', async () => {
  startClock('2024-01-15T14:30:00Z')
  const module = createModule('A')
  const { records } = await connectOverBluetooth(module)
  // The clock stops only after the connect, so from here on the module repeats the same time with
  // each read.
  module.answers.set('time', fromHex('6D41A565'))
  await advanceTime({ minutes: 1 })
  const [{ seqNo }] = records
  module.answers.delete('time')
  await advanceTime({ seconds: 6 })
  // Records that were dropped for their repeated time haven't used up a sequence number.
  expect(records.map(record => record.seqNo! - seqNo!)).toEqual(records.map((_, index) => index))
  // At one record every 4 seconds, the minute alone would give 15 records if repeated times were
  // let through.
  expect(records.length).toBeLessThan(5)
})

test('an ignition change is reported at once, and the next record follows 4 seconds later', async () => {
  startClock('2024-01-15T14:30:00Z')
  const off = { minutes: 1, isEngineRunning: false }
  const { devices } = await connectOverBluetooth(createModule('B', {}, [off, { minutes: 1 }]))
  const times: number[] = []
  listen(devices, 'newStreamedRecord', ({ engineRunning }) => {
    if (engineRunning) times.push(Date.now())
  })
  await advanceTime({ seconds: 70 })
  // The fastest poll pauses for 500 ms between its runs, so the change is seen within that time
  // and a little more.
  expect(times[0] - Date.parse('2024-01-15T14:31:00Z')).toBeLessThan(600)
  // The early record restarts the record timer. Without that, the second record would come
  // whenever the old timer ran out.
  expect(times[1] - times[0]).toBe(4000)
})

test.each(['says that there is none', 'does not answer'])(
  'the VIN and the engine bus are found later if the module %s at first',
  async how => {
    startClock('2024-01-15T14:30:00Z')
    // A protocol of 0 decodes to NONE, and the VIN becomes an empty text.
    const module = createModule('A', { protocol: '00', vin: '00' })
    const { central, devices } = createBluetoothDevices(module)
    // The read never ends by itself, so the connect goes on only when the adaptor's limit of 5
    // seconds has passed.
    if (how === 'does not answer') central.faults.set(`read ${module.getId('protocol')}`, 'hangs')
    const changes: unknown[] = []
    listen(devices, 'adaptorPropertyChanged', ({ change }) => changes.push(change))
    const device = await runTimersUntil(devices.connect(await runTimersUntil(findModule(devices))))
    expect(device).toMatchObject({ engineConnected: false })

    // Drops the changes reported during the connect, so that only the later discovery is compared.
    changes.length = 0
    module.answers.clear()
    central.faults.clear()
    await advanceTime({ seconds: 20 })
    // The VIN has to come first, so that it is known when the engine bus is reported as connected.
    expect(changes).toEqual([
      { name: 'vin', value: '1M8GDM9AXKP042788' },
      { name: 'engineConnected', value: true },
    ])
  },
)

// IDs below 2 and the highest ID are followed by 2, and others by the next number: 41 gives 42, or
// 2A. The number takes four bytes from byte 3 on, with its lowest byte first.
test.each([
  [0, '0000000200000000'],
  [1, '0000000200000000'],
  [41, '0000002A00000000'],
  [2_147_483_645, '000000FEFFFF7F00'],
  [2_147_483_646, '0000000200000000'],
])('the driver id after %d is written as %s', async (driverId, written) => {
  startClock('2024-01-15T14:30:00Z')
  const module = createModule('A')
  new DataView(module.driverId.buffer).setUint32(3, driverId, true)
  await connectOverBluetooth(module)
  expect(Buffer.from(module.driverId).toString('hex').toUpperCase()).toBe(written)
})

test('the driver id changes every few minutes while the module is connected', async () => {
  startClock('2024-01-15T14:30:00Z')
  const module = createModule('A')
  const { devices, device, records } = await connectOverBluetooth(module)
  await advanceTime({ minutes: 9 })
  // The connect writes one ID. The 540 seconds after it have room for two more intervals of 238.5
  // seconds, so two more IDs follow.
  expect(module.driverId[3]).toBe(44)

  await devices.disconnect(device)
  records.length = 0
  await advanceTime({ minutes: 9 })
  expect(module.driverId[3]).toBe(44)
  expect(records).toEqual([])
  // A repeater that survived the disconnect would show up here as a timer.
  expect(vi.getTimerCount()).toBe(0)

  await runTimersUntil(devices.connect(device))
  devices.beginStream(device)
  await advanceTime({ seconds: 10 })
  // Records are due 4 and 8 seconds after the connect, so 10 seconds give two. A third would mean
  // that an old record timer still runs beside the new one.
  expect(records).toHaveLength(2)
})
