/*
 * Exercises the simulated module at three levels: through the app's own phone, through the
 * simulator's JSON messages, and through a direct link that takes commands and file packets. The
 * clock is set before the module is created, because the truck's drive and the times in the
 * records depend on it.
 */
import { listen } from 'app/core/Emitter'
import { formatInstant } from 'app/core/time/instant'
import type { RawData } from 'app/models/ModelRegistry'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { createDevices, findModule } from 'simulation/testing/truck'
import { expect, test } from 'vitest'
import { PtModule } from './PtModule'
import { Simulator } from './Simulator'
import { Truck } from './Truck'

const describeRecord = ({ time, type }: RawData) => `${formatInstant(time!).slice(11, 19)} ${type}`

test('a phone in the truck gets records of the drive, including those from before it connected', async () => {
  startClock('2024-01-15T14:12:00Z')
  // The truck starts at 14:02, so it idles until 14:17 and drives until 14:27. The phone connects
  // after about 10 minutes of idling.
  const legs = [{ minutes: 15 }, { minutes: 10, speed: 88 }, { minutes: 1 }]
  const module = new PtModule(new Truck(legs, Date.parse('2024-01-15T14:02:00Z')))
  const { devices } = await startPhoneWithDriver({ devices: createDevices(module) })
  const device = (await devices.connect(await findModule(devices)))!
  const live: RawData[] = []
  const stored: RawData[] = []
  listen(devices, 'newStreamedRecord', record => live.push(record))
  // The module sends the next stored record only after the previous one is acknowledged. Without
  // this, only the first would arrive.
  listen(devices, 'newStoredRecord', record => {
    stored.push(record)
    void devices.ackStoredRecord(device, record.seqGen!, record.seqNo!)
  })
  devices.beginStream(device)
  devices.beginSync(device)
  await advanceTime({ minutes: 20 })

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
  // One record per second makes 1200 in 20 minutes, and the two motion events come on top.
  expect(live.length).toBeGreaterThan(20 * 60)
})

test("the module answers a phone's commands", () => {
  startClock('2024-01-15T14:30:05Z')
  // The engine was running before the first leg, which turns it off. That gives an engine event at
  // the very start.
  const legs = [{ minutes: 1, isEngineRunning: false, heading: 0 }]
  const module = new PtModule(new Truck(legs, Date.now(), { isEngineRunning: true }))
  const said: string[] = []
  const phone = new Simulator([module]).accept('device', {
    send: text => said.push(text),
    close() {},
  })
  const ask = (message: object) => {
    phone.onMessage(JSON.stringify(message))
    // Emptying the list leaves each call with only its own answers.
    return said.splice(0).map(text => JSON.parse(text))
  }
  expect(ask({ connect: '123456' })).toEqual([{ ok: true }])
  expect(ask({ ping: true })).toEqual([])
  // Connecting stores this event as number 1 and the connection itself as number 2, hence `h=2`
  // below.
  const event = 'D=20240115&T=143005&N=1&E=EN0&G=1,9,41.88,-87.63,0,0,0.9,0&V=0&R=0'
  // The order of the rows matters: `RER` starts the transfer, so acknowledging record 1 brings
  // record 2, and acknowledging that leaves nothing to send.
  for (const [command, ...answers] of [
    ['RIF', 'SIF&S=0&M=86,1,4&B=3,2&L=123456&P=4030-sim&v=*1M8GDM9AXKP042788'],
    ['RSV&X=PE&Y=5', 'SSV&S=0'],
    ['RSS&n=0&s=96,0,30,0,65276,255,2,0,8', 'SSS&S=0&n=0'],
    ['RDG', 'SDG&S=0&e=0,0,4,0'],
    [
      'RGD',
      'SGD&D=20240115&T=143005&N=0&E=PER&G=1,9,41.88,-87.63,0,0,0.9,0&V=0&R=0&O=201234.5&H=5012.4&S=0',
    ],
    ['REN', 'SEN&S=0&h=2'],
    ['RER', 'SER&S=0', `RES&${event}&O=201234.5&H=5012.4`],
    ['SES&S=0&N=1&D=20240115', expect.stringMatching(/^RES&.*&N=2&E=BL1&/)],
    ['SES&S=0&N=2&D=20240115'],
    ['REN', 'SEN&S=0&h=0'],
  ])
    expect(ask({ data: command })).toEqual(answers.map(data => ({ data })))
})

test('a firmware file arrives in packets', () => {
  startClock('2024-01-15T14:30:05Z')
  const module = new PtModule(new Truck([], Date.now()))
  const said: string[] = []
  const link = module.connect({ receive: text => said.push(text), lose() {} })
  const file = Uint8Array.from({ length: 39 }, (_, index) => index)
  // The low five bits of the first byte are the data length, the next two the packet's number
  // modulo 4, and the top bit marks the last packet. So 0xc1 is the last packet, number 2, with 1
  // byte; the zeros after it are ignored.
  const packets = [
    [0x13, ...file.slice(0, 19)],
    [0x33, ...file.slice(19, 38)],
    [0xc1, 38, ...Array(18).fill(0)],
  ]
  const send = (order: number[]) => {
    // Each request starts an empty file, so a failed transfer doesn't affect the next one.
    link.send('RFS&C=R&Z=39&I=2')
    for (const index of order) link.sendFileData(Uint8Array.from(packets[index]))
    return said.splice(0)
  }
  // Packet 2 arrives where 1 is due, which gives status 7.
  expect(send([0, 2])).toEqual(['SFS&S=0', 'RFE&I=2&u=7'])
  expect(send([0, 1, 2])).toEqual(['SFS&S=0', 'RFE&I=2&u=0'])
  expect(module.firmwareFile?.bytes).toEqual(file)
  expect(module.firmware).toBe('87,1,4')
})
