import { sleep } from 'app/core/async/sleep'
import { listen } from 'app/core/Emitter'
import type { RawData } from 'app/models/ModelRegistry'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { createRandom } from 'simulation/testing/random'
import { connectTo } from 'simulation/truck/connectTo'
import { PtModule } from 'simulation/truck/PtModule'
import { Simulator } from 'simulation/truck/Simulator'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { expect, test, vi } from 'vitest'
import { SimChannel } from '../../channels/SimChannel'
import { PtAdaptor } from './PtAdaptor'

/** Creates a module that has stored half an hour of driving, and its channel. */
function open(options: ConstructorParameters<typeof PtModule>[1] = {}) {
  startClock('2024-01-15T14:30:05Z')
  const truck = new Truck([{ minutes: 1, speed: 88 }], Date.parse('2024-01-15T14:00:00Z'))
  const module = new PtModule(truck, options)
  const channel = new SimChannel(connectTo(new Simulator([module])))
  const adaptor = new PtAdaptor({ name: options.model ?? 'PT30', rssi: -60 }, channel, '123456')
  const commands: string[] = []
  const { sendSimCommand } = channel
  vi.spyOn(channel, 'sendSimCommand').mockImplementation(text => {
    commands.push(text)
    sendSimCommand.call(channel, text)
  })
  const live: RawData[] = []
  const stored: RawData[] = []
  listen(channel, 'newStreamedRecord', ({ record }) => live.push(record))
  listen(channel, 'newStoredRecord', ({ record }) => stored.push(record))
  const losses: unknown[] = []
  listen(channel, 'disconnected', lost => losses.push(lost))
  const acknowledge = ({ seqGen, seqNo }: RawData) => channel.ackStoredRecord(seqGen!, seqNo!)
  const connect = async () => {
    await channel.connect(adaptor)
    channel.beginStream()
    adaptor.beginSync()
  }
  return { module, channel, adaptor, commands, live, stored, losses, acknowledge, connect }
}

/**
 * Checks every second, for up to a minute, whether the transfer is still running. Returns how many
 * seconds it took.
 */
async function follow(adaptor: PtAdaptor) {
  let seconds = 0
  while (adaptor.isSyncing && seconds < 60) {
    await advanceTime({ seconds: 1 })
    seconds++
  }
  return seconds
}

test.each([
  ['PT30', '44,1', ['SEV']],
  ['PT30', '45,1', ['RDG', 'SEV']],
  ['PT30', '85,1', ['RDG', 'SEV']],
  ['PT30', '86,1', ['RDG', 'REN', 'RER', 'SES']],
  ['PT40', '10,1', ['RDG', 'REN', 'RER', 'SES']],
] as const)(
  'a %s with firmware %s transfers its stored records',
  async (model, firmware, names) => {
    const { adaptor, channel, commands, stored, acknowledge, connect } = open({ model, firmware })
    listen(channel, 'newStoredRecord', ({ record }) => void acknowledge(record))
    await connect()
    expect(await follow(adaptor)).toBeLessThan(9)
    expect(adaptor.vin).toBe('1M8GDM9AXKP042788')
    expect(stored.map(({ type }) => type)).toEqual([
      'engineon',
      'motionstart',
      ...Array(7).fill('partial'),
      'connect',
    ])
    const sent = new Set(commands.map(command => command.slice(0, 3)))
    expect(['RDG', 'REN', 'RER', 'SES', 'SEV'].filter(name => sent.has(name))).toEqual(names)
  },
)

test('a record that the app could not use yet is delivered again as soon as it is requested', async () => {
  const { adaptor, stored, connect } = open({ firmware: '85,1' })
  await connect()
  await advanceTime({ seconds: 6 })
  adaptor.beginSync()
  expect(stored.map(({ seqNo }) => seqNo)).toEqual([1, 1])
})

test('no stored record is lost with the connection', async () => {
  const { adaptor, module, stored, losses, acknowledge, connect } = open()
  await connect()
  await advanceTime({ seconds: 1 })
  await acknowledge(stored[0])
  await advanceTime({ seconds: 1 })
  expect(stored).toHaveLength(2)

  module.loseLink(10_000)
  await advanceTime({ seconds: 11 })
  expect(losses).toEqual([adaptor])
  await connect()
  await advanceTime({ seconds: 1 })
  expect(stored.map(({ seqNo }) => seqNo)).toEqual([1, 2, 2])
})

test('the transfer ends if the module counts records but sends none', async () => {
  const { adaptor, module, commands, connect } = open()
  const send = vi.spyOn(module as unknown as { sendOldestRecord(): void }, 'sendOldestRecord')
  send.mockImplementation(() => {})
  await connect()
  expect(await follow(adaptor)).toBeGreaterThan(20)
  expect(adaptor.isSyncing).toBe(false)
  expect(commands.filter(command => command === 'RER')).toHaveLength(4)
})

test.each(['85,1', '86,1'])(
  'the transfer ends if a module with firmware %s repeats a record forever',
  async firmware => {
    const { adaptor, channel, module, stored, acknowledge, connect } = open({ firmware })
    vi.spyOn(module as unknown as { forget(): void }, 'forget').mockImplementation(() => {})
    listen(channel, 'newStoredRecord', ({ record }) => void acknowledge(record))
    await connect()
    expect(await follow(adaptor)).toBeLessThan(40)
    expect(new Set(stored.map(({ seqNo }) => seqNo)).size).toBe(1)
  },
)

test('a silent module is disconnected after half a minute', async () => {
  const { adaptor, module, channel, live, losses, connect } = open()
  await connect()
  await advanceTime({ minutes: 5 })
  module.fallSilent(60_000)
  await advanceTime({ seconds: 29 })
  expect(losses).toEqual([])
  await advanceTime({ seconds: 14 })
  expect(losses).toEqual([adaptor])
  expect(channel.connectedAdaptor).toBeNull()

  const count = live.length
  await advanceTime({ minutes: 1 })
  await connect()
  await advanceTime({ minutes: 1 })
  expect(live.length).toBeGreaterThan(count + 55)
})

test('the VIN is read when the engine starts', async () => {
  const truck = { odometer: 0, engineHours: 0 }
  const { adaptor, module, channel, connect } = open({ vin: '0'.repeat(17) })
  module.enter(
    new Truck([{ minutes: 1, isEngineRunning: false }, { minutes: 1 }], Date.now(), truck),
  )
  const changes: unknown[] = []
  listen(channel, 'adaptorPropertyChanged', ({ change }) => changes.push(change))
  await connect()
  await advanceTime({ seconds: 30 })
  expect(adaptor).toMatchObject({ vin: '', engineConnected: false })
  module.vin = '1M8GDM9AXKP042788'
  changes.length = 0
  await advanceTime({ seconds: 40 })
  expect(changes).toEqual([
    { name: 'vin', value: '1M8GDM9AXKP042788' },
    { name: 'engineConnected', value: true },
  ])
})

test.each([1, 2, 3])('every event of a drive arrives exactly once (seed %d)', async seed => {
  const random = createRandom(seed)
  const { adaptor, module, channel, live, stored, acknowledge, connect } = open()
  const legs: Leg[] = Array.from({ length: 60 }, (_, index) => ({
    minutes: random.number(1, 40) / 4,
    speed: index % 2 ? random.number(9, 100) : 0,
    isEngineRunning: index % 2 > 0 || random.number(0, 2) > 0,
  }))
  const truck = new Truck(legs, Date.now())
  module.enter(truck)
  listen(channel, 'newStoredRecord', async ({ record }) => {
    await sleep(random.number(1, 500))
    if (channel.connectedAdaptor) await acknowledge(record)
  })
  // Records that the module streams while the app isn't listening are lost.
  const deafTimes: { from: number; to: number }[] = []
  const reconnect = async () => {
    const from = Date.now()
    await runTimersUntil(connect()).catch(() => {})
    deafTimes.push({ from, to: Date.now() })
  }
  const end = Date.now() + 60_000 * legs.reduce((sum, { minutes }) => sum + minutes, 0)
  while (Date.now() < end) {
    if (module.isInReach && !channel.connectedAdaptor) await reconnect()
    await advanceTime({ seconds: random.number(1, 200) })
    if (random.number(0, 1)) module.loseLink(1000 * random.number(1, 900))
    else module.fallSilent(1000 * random.number(1, 60))
  }
  module.loseLink(5000)
  await advanceTime({ minutes: 1 })
  await reconnect()
  await follow(adaptor)

  // A record arrives again, with the same number, if its acknowledgment got lost.
  const records = new Map([...live, ...stored].map(record => [record.seqNo, record]))
  const heard = [...records.values()].map(({ type, time }) => `${time!.epochMilliseconds} ${type}`)
  const missed = truck.getEvents(truck.startTime - 1, Date.now()).filter(({ kind, time }) => {
    const count = heard.filter(text => text === `${time} ${kind.toLowerCase()}`).length
    return count !== 1 && !deafTimes.some(({ from, to }) => time >= from && time <= to)
  })
  expect(missed).toEqual([])
})
