/*
 * Checks the app's device manager and simulator channel against real WebSocket servers on this
 * computer. The first test uses the simulator itself, while those about failures use a bare server
 * that sends prepared answers. In each case a phone made by `openPhone` searches for a module, and
 * its counters show what the manager reported. Servers and searches are ended through
 * `onTestFinished`, also when an expectation fails.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { sleep } from 'app/core/async/sleep'
import { listen as listenTo } from 'app/core/Emitter'
import { SimChannel } from 'app/services/eld/channels/SimChannel'
import { DeviceManager } from 'app/services/eld/DeviceManager'
import { findModule } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type WebSocket, WebSocketServer } from 'ws'
import { listen } from './listen'

function openPhone(port: number) {
  const devices = new DeviceManager()
  const channel = new SimChannel()
  channel.wsHost = `localhost:${port}`
  devices.addChannel('sim', channel)
  onTestFinished(() => devices.endEnumeration())
  const count = { records: 0, losses: 0 }
  listenTo(devices, 'newStreamedRecord', () => count.records++)
  listenTo(devices, 'disconnected', () => count.losses++)
  return { devices, channel, count }
}

test('the app connects to a module over the network, and again after the simulator has restarted', async () => {
  const module = new PtModule(new Truck([{ minutes: 1 }], Date.now()))
  const first = await listen({ modules: [module] })
  const { devices, count } = openPhone(first.port)
  const connect = async () => {
    const device = (await devices.connect(await findModule(devices)))!
    devices.beginStream(device)
    // The counter runs on across connections, so its present value is the mark to pass. Comparing
    // with 0 would let the second connection succeed on the records of the first.
    const { records } = count
    await expect.poll(() => count.records).toBeGreaterThan(records)
    return device
  }
  expect(await connect()).toMatchObject({ uid: 'PT30 123456', vin: '1M8GDM9AXKP042788' })

  await first.close()
  await expect.poll(() => count.losses).toBe(1)
  // The phone keeps the host it was given, so the second server must listen on the port of the
  // first.
  const second = await listen({ modules: [module], port: first.port })
  onTestFinished(() => second.close())
  await devices.disconnect(await connect())
  // A disconnection that was requested isn't reported.
  expect(count.losses).toBe(1)
})

/** Starts a simulator that answers as the test wants. */
async function serve(answer: (socket: WebSocket) => void) {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  // The server stays silent until the phone has sent something, and it answers each message anew.
  server.on('connection', socket => socket.on('message', () => answer(socket)))
  return { server, port: (server.address() as AddressInfo).port }
}

test.each<[string, RegExp, (socket: WebSocket) => void]>([
  ['refuses', /taken/, socket => socket.send('{"error":"taken"}')],
  ['sends invalid data', /unreadable/, socket => socket.send('{"ok":')],
  ['hangs up', /closed/, socket => socket.close()],
])('connecting fails if the simulator %s, and leaves nothing open', async (_, reason, answer) => {
  // Only a socket with the protocol "device" gets the failing answer. Others get a valid
  // announcement, as the phone must find a module before connecting to it can fail.
  const { server, port } = await serve(socket => {
    if (socket.protocol === 'device') answer(socket)
    else socket.send('{"device":"PT30","rssi":-60,"serial":"1"}')
  })
  const { devices, channel, count } = openPhone(port)
  await expect(devices.connect(await findModule(devices))).rejects.toThrow(reason)
  expect(channel.connectedAdaptor).toBeNull()
  // The search has sockets of its own, so it must end before the server can be left without
  // clients.
  devices.endEnumeration()
  await expect.poll(() => server.clients.size).toBe(0)
  expect(count.losses).toBe(0)
})

test("announcements that can't be read are ignored", async () => {
  // The readable announcement comes last: finding "PT30 3" shows that the four before it neither
  // ended the search nor were taken for a module. It has no `rssi`, which the device must show as
  // null.
  const texts = [
    '{',
    'null',
    '7',
    '{"device":"XT1","serial":"2"}',
    '{"device":"PT30","serial":"3"}',
  ]
  const { port } = await serve(socket => {
    for (const text of texts) socket.send(text)
  })
  const { devices } = openPhone(port)
  expect(await findModule(devices)).toMatchObject({ uid: 'PT30 3', rssi: null })
})

test.each(['localhost:1', 'no host at all'])('no module is found at "%s"', async host => {
  const { devices, channel } = openPhone(0)
  channel.wsHost = host
  const found = vi.fn()
  void findModule(devices).then(found)
  // A search without success doesn't settle, so the test can only wait a while and see that
  // nothing came.
  await sleep(100)
  expect(found).not.toHaveBeenCalled()
})
