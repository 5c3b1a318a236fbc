// @vitest-environment happy-dom
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { drawScreen, press, see } from 'simulation/testing/screen'
import { createDevices } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { test } from 'vitest'
import { BLETest } from './BLETest'

// Drives the screen through a simulated phone and module, so the real scan and connect actions run
// against the simulated devices.
test('a developer can connect a module by hand', async () => {
  const module = new PtModule(new Truck([{ minutes: 60 }], Date.now()))
  const phone = await startPhoneWithDriver({ devices: createDevices(module) })
  await drawScreen(phone, <BLETest onBack={() => {}} />)
  await press('Scan for devices')
  // This press needs the scan's result. Nothing is connected yet, so it connects the module
  // instead of saving it.
  await press('PT30 123456')
  await see('connectedTo: PT30 123456')
})
