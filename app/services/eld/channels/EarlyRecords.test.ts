/*
 * Drives a simulated truck through a fixed trip and checks which records are passed on once
 * forwarding begins. Two tests go through the whole Bluetooth channel on a simulated clock, from
 * finding the module to `beginStream`. The last one calls `EarlyRecords` directly with records it
 * makes up.
 */
import { listen } from 'app/core/Emitter'
import { RawData } from 'app/models/ModelRegistry'
import { findMotion, type Motion } from 'app/models/vehicle/motion'
import { RawDataType } from 'app/models/vehicle/RawData'
import { createBluetoothDevices } from 'simulation/testing/bluetooth'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { findModule } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { PtRadio } from 'simulation/truck/PtRadio'
import { Truck } from 'simulation/truck/Truck'
import { XtModule } from 'simulation/truck/XtModule'
import { expect, test } from 'vitest'
import { EarlyRecords } from './EarlyRecords'

const second = 1 / 60

/** The truck stops for two seconds at one traffic light, and for thirty at another. */
const legs = [
  { minutes: 10, isEngineRunning: false },
  { minutes: 10 },
  { minutes: 10, speed: 50 },
  { minutes: 2 * second },
  { minutes: 10, speed: 50 },
  { minutes: 30 * second },
  { minutes: 10, speed: 50 },
  { minutes: 60 },
]

// The radios are made by functions because this table is evaluated before a test starts its clock,
// and the truck takes `Date.now()` as its start.
test.each([
  ['PT30', () => new PtRadio(new PtModule(new Truck(legs, Date.now())))],
  ['XT6300', () => new XtModule(new Truck(legs, Date.now()))],
])('the stream of a %s starts with what the truck did before', async (_, createRadio) => {
  startClock('2024-01-15T14:00:00Z')
  const radio = createRadio()
  const { channel, devices } = createBluetoothDevices(radio)
  const passedOn: RawData[] = []
  listen(devices, 'newStreamedRecord', record => passedOn.push(record))
  const found = await runTimersUntil(findModule(devices))
  await runTimersUntil(devices.connect(found))
  const streamed: RawData[] = []
  // Listening to the adaptor itself yields every streamed record, including those the channel
  // holds back.
  listen(channel.connectedAdaptor!, 'newStreamedBleRecord', record => streamed.push(record))
  await advanceTime({ minutes: 80 })
  expect(passedOn).toEqual([])

  // Kept records go out only together with the next streamed one, so the clock has to run on a
  // little.
  devices.beginStream(found)
  await advanceTime({ seconds: 5 })
  // Compare changes rather than records, because uneventful records are thinned out on the way.
  expect(findChanges(passedOn)).toEqual(findChanges(streamed))
  expect(findChanges(passedOn).length).toBeGreaterThan(4)
  // At one uneventful record a minute, 80 minutes leave about 80, plus those for changes and the
  // last five seconds.
  expect(passedOn.length).toBeLessThan(130)
})

test('records from an earlier connection are dropped', async () => {
  startClock('2024-01-15T14:00:00Z')
  const { devices } = createBluetoothDevices(new XtModule(new Truck(legs, Date.now())))
  const found = await runTimersUntil(findModule(devices))
  await runTimersUntil(devices.connect(found))
  await advanceTime({ minutes: 30 })
  await runTimersUntil(devices.disconnect(found))
  // Taken before connecting, so that records streamed during the configuration count as new.
  const reconnectedAt = Date.now()
  await runTimersUntil(devices.connect(found))
  const times: number[] = []
  listen(devices, 'newStreamedRecord', ({ time }) => times.push(time!.epochMilliseconds))
  devices.beginStream(found)
  await advanceTime({ seconds: 10 })
  expect(Math.min(...times)).toBeGreaterThanOrEqual(reconnectedAt - 1000)
})

test('a corrupted time in one record does not hold back the records after it', () => {
  const early = new EarlyRecords()
  const start = Temporal.Instant.from('2024-01-15T14:00:00Z')
  for (let minutes = 0; minutes < 60; minutes++) {
    const receivedAt = start.add({ minutes })
    // The record received at 14:10 claims 19:10. Taken at face value, the records from 14:11 on
    // would seem older than it and never reach the interval.
    const time = minutes === 10 ? receivedAt.add({ hours: 5 }) : receivedAt
    early.add(new RawData({ type: RawDataType.Partial, time, receivedAt, speed: 80 }))
  }
  expect(early.take()).toHaveLength(60)
})

/** Returns when the truck started to move or stopped, and when its engine started or stopped. */
function findChanges(records: readonly RawData[]) {
  let motion: Motion = { isMoving: null, stoppedSince: null }
  let last = ''
  return records.flatMap(record => {
    const [isMoving, stoppedSince] = findMotion(record, motion)
    motion = { isMoving, stoppedSince }
    const state = `moves=${isMoving} runs=${record.engineRunning}`
    if (state === last) return []
    last = state
    // The time is part of the text, so the comparison also covers when a change happened.
    return `${record.time} ${state}`
  })
}
