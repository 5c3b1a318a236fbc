/*
 * Checks what the app proposes to the driver after a module hands over the records of a morning
 * without a phone. `startPhoneAtNoon` replays the same drive for each test. The tests then let the
 * transfer run, cut it short or interrupt it, and compare the proposals in the store with that
 * morning.
 */
import { AssignLocalEldEvents } from 'app/models/log/ChangeRequests'
import { getRawDataRecordsSinceId } from 'app/services/localStorage/rawData'
import type { State } from 'app/types'
import { copyDataFolder } from 'simulation/testing/application'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { connectModule } from 'simulation/testing/connectModule'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { startPhone, startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test, vi } from 'vitest'

const legs = [
  { minutes: 5 },
  { minutes: 70, speed: 88 },
  { minutes: 3 },
  { minutes: 37, speed: 60 },
  { minutes: 30 },
  { minutes: 1, isEngineRunning: false },
]

/** Starts a phone at noon and connects it to a truck that was driven in the morning. */
async function startPhoneAtNoon(
  options?: ConstructorParameters<typeof PtModule>[1],
  onThanks?: (module: PtModule) => void,
) {
  startClock('2024-01-15T18:00:00Z')
  const module = new PtModule(new Truck(legs, Date.parse('2024-01-15T13:55:00Z')), options)
  const devices = createDevices(module)
  // Bound before the spy takes its place, so that the mock reaches the real method and doesn't
  // call itself.
  const acknowledge = devices.ackStoredRecord.bind(devices)
  vi.spyOn(devices, 'ackStoredRecord').mockImplementation((...record) => {
    onThanks?.(module)
    return acknowledge(...record)
  })
  const phone = await startPhoneWithDriver({ devices })
  await connectModule(phone)
  return { phone, module }
}

/** Returns the events of each proposal to the driver, as time, type and code. */
const getProposals = ({ changeRequests, dailyLogs }: State) =>
  changeRequests.all.flatMap(request => {
    if (!(request instanceof AssignLocalEldEvents)) return []
    const { eldEventSeqNos } = request.payload
    const events = dailyLogs
      .today!.eldEvents.filter(({ sequenceNo }) => eldEventSeqNos.includes(sequenceNo!))
      .map(event => `${event.eventDateTime} ${event.eventType}/${event.eventCode}`)
    // `flatMap` removes one level of nesting, so the extra brackets keep the events of each
    // proposal together. The empty list above drops other kinds of requests.
    return [events]
  })

/**
 * Follows from `legs`, which begin at 13:55. The truck drives from 14:00 to 15:10, stands for 3
 * minutes, drives on until 15:50 and idles until 16:20. The short stop doesn't split the drive,
 * and the event at 15:00 comes after one hour of it.
 */
const morning = [
  '2024-01-15T13:55:00Z 6/1',
  '2024-01-15T14:00:00Z 1/3',
  '2024-01-15T15:00:00Z 2/1',
  '2024-01-15T15:50:00Z 1/4',
  '2024-01-15T16:20:00Z 6/3',
]

test('driving that a module has stored is proposed to the driver', async () => {
  const { phone } = await startPhoneAtNoon()
  await advanceTime({ seconds: 20 })
  expect(getProposals(phone.getState())).toEqual([morning])
  expect(phone.getState().device.isSyncing).toBe(false)
})

test('an app that ends during a record transfer neither loses nor duplicates driving', async () => {
  const { phone, module } = await startPhoneAtNoon()
  const getRecords = () => phone.db.dispatch(getRawDataRecordsSinceId(1, 0, 0))
  // Small steps, to stop while the transfer is still under way.
  while ((await getRecords()).length < 10) await advanceTime({ milliseconds: 5 })
  // Copied before the app ends, so the copy lacks whatever an orderly end still stores, as after a
  // sudden stop.
  const folder = copyDataFolder(phone.folder)
  await phone.end()

  const next = await startPhone(folder, { devices: createDevices(module) })
  await advanceTime({ seconds: 30 })
  expect(getProposals(next.getState())).toEqual([morning])
})

test.each([
  { comes: 'after the first ones are recorded', isFull: false },
  { comes: 'while a full phone waits for room', isFull: true },
])(
  'records that an older module sends after a pause, $comes, are recorded, too',
  async ({ isFull }) => {
    let count = 0
    const { phone } = await startPhoneAtNoon({ firmware: '85,1', streamMs: 10 }, module => {
      // Happens once, at the tenth acknowledgement. The silence of 20 seconds is much longer than
      // the one-second pause after which the app checks whether a transfer is over.
      if (++count === 10) module.fallSilent(20_000)
    })
    if (isFull) await fillDisk(phone.db, 'dailyLogEvent')
    await advanceTime({ minutes: 1 })
    await makeRoom(phone.db)
    await advanceTime({ minutes: 1 })
    // The drive's end is among the later records, so it shows that they were recorded. Flattened,
    // because the events may be spread over several proposals.
    expect(getProposals(phone.getState()).flat()).toContain('2024-01-15T15:50:00Z 1/4')
  },
)
