import { listen } from 'app/core/Emitter'
import { Device } from 'app/models/ModelRegistry'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { createDevices, findModule } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'

test('only modules in use are remembered after a scan, and a new scan keeps their adaptors', async () => {
  startClock('2024-01-15T14:30:05Z')
  const truck = new Truck([{ minutes: 1 }], Date.now())
  const modules = ['1', '2'].map(serialNumber => new PtModule(truck, { serialNumber }))
  const devices = createDevices(...modules)
  const [first, second] = ['1', '2'].map(
    serialNumber => new Device({ productName: 'PT30', serialNumber }),
  )
  await findModule(devices)
  await advanceTime({ seconds: 2 })
  const adaptor = devices.getAdaptor(first)
  const connecting = devices.connect(first)
  devices.endEnumeration()
  expect(devices.getAdaptor(second)).toBeNull()
  expect(await devices.connect(second)).toBeNull()

  devices.beginStream((await connecting)!)
  const heard = { records: 0, losses: 0 }
  listen(devices, 'newStreamedRecord', () => heard.records++)
  listen(devices, 'disconnected', () => heard.losses++)
  // The connected module advertises itself like all others.
  const found: string[] = []
  listen(devices, 'foundDevice', ({ uid }) => found.push(uid))
  devices.beginEnumeration()
  await advanceTime({ seconds: 10 })
  expect(new Set(found)).toEqual(new Set(['PT30 1', 'PT30 2']))
  expect(devices.getAdaptor(first)).toBe(adaptor)
  expect(heard.records).toBeGreaterThan(8)
  modules[0].loseLink(5000)
  await advanceTime({ seconds: 3 })
  expect(heard.losses).toBe(1)
})
