import { listen } from 'app/core/Emitter'
import { formatInstant } from 'app/core/time/instant'
import type { RawData } from 'app/models/ModelRegistry'
import { pass, startClock } from 'simulation/testing/clock'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices, findModule } from 'simulation/testing/truck'
import { expect, test } from 'vitest'
import { PtModule } from './PtModule'
import { Truck } from './Truck'

const describeRecord = ({ time, type }: RawData) => `${formatInstant(time!).slice(11, 19)} ${type}`

test('a phone in the truck hears of the drive, and of what was before', async () => {
  startClock('2024-01-15T14:12:00Z')
  const legs = [{ minutes: 15 }, { minutes: 10, speed: 88 }, { minutes: 1 }]
  const module = new PtModule(new Truck(legs, Date.parse('2024-01-15T14:02:00Z')))
  const { devices } = await startPhoneWithDriver({ devices: createDevices(module) })
  const device = (await devices.connect(await findModule(devices)))!
  const live: RawData[] = []
  const stored: RawData[] = []
  listen(devices, 'newStreamedRecord', record => live.push(record))
  listen(devices, 'newStoredRecord', record => {
    stored.push(record)
    void devices.ackStoredRecord(device, record.seqGen!, record.seqNo!)
  })
  devices.beginStream(device)
  devices.beginSync(device)
  await pass({ minutes: 20 })

  expect(device).toMatchObject({ vin: '1M8GDM9AXKP042788', firmwareVersion: '86,1,4 / 3,2' })
  expect(stored.map(describeRecord)).toEqual([
    '14:02:00 engineon',
    '14:05:00 partial',
    '14:10:00 partial',
    expect.stringMatching(/^14:12:0. connect$/),
  ])
  expect(live.filter(({ type }) => type !== 'partial').map(describeRecord)).toEqual([
    '14:17:00 motionstart',
    '14:27:00 motionstop',
  ])
  expect(live.length).toBeGreaterThan(20 * 60)
})
