// @vitest-environment happy-dom
import { endEnumeration, setBleState } from 'app/actions/device'
import { pop, push } from 'app/actions/ui/dashboardNavigation'
import { BackendError } from 'app/models/BackendError'
import { act } from 'react'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { drawScreen, press, see, type, waitFor } from 'simulation/testing/screen'
import { createDevices } from 'simulation/testing/truck'
import { PtModule } from 'simulation/truck/PtModule'
import { Truck } from 'simulation/truck/Truck'
import { expect, test, vi } from 'vitest'
import { DashboardNavigator } from '../Navigator'

/**
 * The VIN that the first module reports unless a test passes another one. Tests also compare the
 * stored or displayed vehicle with it.
 */
const VIN = '1M8GDM9AXKP042788'

/**
 * Puts a module into the truck, starts a phone that can find it and opens the screen through the
 * navigator, as the app does. An empty vin makes a module that can't tell the VIN, and the others
 * are found next to the first one.
 */
async function open(truck: Truck, vin = VIN, ...others: PtModule[]) {
  const module = new PtModule(truck, { vin })
  const phone = await startPhoneWithDriver({ devices: createDevices(module, ...others) })
  await drawScreen(phone, <DashboardNavigator />)
  // Both changes are in one act, so React has applied them before the test's first press. Without
  // PoweredOn, a Bluetooth error could cover the list.
  await act(async () => {
    phone.dispatch(setBleState('PoweredOn'))
    phone.dispatch(push('ConnectELD'))
  })
  return phone
}

test('a driver registers a new module, and says which truck it is in', async () => {
  const { getState } = await open(new Truck([{ minutes: 60 }], Date.now()))
  await press('PT30 123456')
  await see('You are about to connect to a new ELD device')
  await press('CONNECT')
  // The first press submits the form without a number. It has to stay open with a message, so that
  // the second press can complete it.
  await press('UPDATE')
  await see('CMV power unit number is required.')
  await type('CMV POWER UNIT NUMBER', 'T-1')
  await press('UPDATE')
  await see('ONLINE')
  await press('BACK')
  // Checked after BACK, so this covers that automatic connecting is on once the driver has left
  // the screen.
  await waitFor(() => getState().device.autoConnect)
  expect(getState().vehicle).toMatchObject({ vin: VIN, cmvPowerUnitNumber: 'T-1' })
  expect(getState().user?.savedDevices).toMatchObject([{ uid: 'PT30 123456' }])
})

test('a driver can disconnect a module for good, even if it no longer advertises', async () => {
  const { dispatch, getState } = await open(new Truck([{ minutes: 60 }], Date.now()))
  await press('PT30 123456')
  await press('CONNECT')
  await type('CMV POWER UNIT NUMBER', 'T-1')
  await press('UPDATE')
  await waitFor(() => getState().user?.savedDevices?.length)
  // This empties the list, as if the module had stopped advertising.
  await act(async () => dispatch(endEnumeration()))
  // The scan's list is empty now, so this row exists only because the screen adds the connected
  // module itself. Pressing it disconnects instead of picking.
  await press('PT30 123456, connected')
  // Disconnecting for good also removes the module from the driver's saved ones. Comparing with 0
  // means that a missing list wouldn't pass.
  await waitFor(() => getState().user?.savedDevices?.length === 0)
  expect(getState().device.connectedTo).toBeNull()
})

test('a module without engine data can be used anyway, or disconnected', async () => {
  // The truck has no trip data and the module no VIN, so two dialogs follow each other: first the
  // engine error, then, after continuing, the vehicle form with its own message about the VIN.
  const { dispatch, getState } = await open(new Truck([], Date.now(), { odometer: 0 }), '')
  await press('PT30 123456')
  await press('CONNECT')
  await see("The ELD is not receiving data from the vehicle's engine.")
  await press('Continue anyway')
  await see('The ELD Device failed to retrieve the VIN from the vehicle.')
  await press('BACK')
  await waitFor(() => getState().device.connectedTo === null)

  // The second part covers Bluetooth being off. CANCEL leaves the screen there, so only the route
  // below it remains.
  await act(async () => dispatch(setBleState('PoweredOff')))
  await see("Your bluetooth isn't enabled")
  await press('CANCEL')
  await waitFor(() => getState().nav.dashboard.routes.length === 1)
})

test('the driver is asked for the truck again if saving it fails', async () => {
  const { backend, getState } = await open(new Truck([{ minutes: 60 }], Date.now()))
  await press('PT30 123456')
  await press('CONNECT')
  // The module has an id once it is stored. Waiting for it keeps registering the module apart from
  // the failure that is set up below.
  await waitFor(() => getState().device.connectedTo?.id)
  await type('CMV POWER UNIT NUMBER', 'T-1')
  // Rejects a single call. The second UPDATE reaches the backend's own createVehicle again, which
  // is how T-2 gets stored.
  vi.spyOn(backend, 'createVehicle').mockRejectedValueOnce(new BackendError('InvalidRequest'))
  await press('UPDATE')
  await press('DISMISS')
  await type('CMV POWER UNIT NUMBER', 'T-2')
  await press('UPDATE')
  await waitFor(() => getState().vehicle?.id && getState().device.isStreaming)
  expect(getState().vehicle).toMatchObject({ vin: VIN, cmvPowerUnitNumber: 'T-2' })
})

test('reopening the screen asks for the truck if it still has no number', async () => {
  const { dispatch, getState } = await open(new Truck([{ minutes: 60 }], Date.now()))
  await press('PT30 123456')
  await press('CONNECT')
  await see('CMV POWER UNIT NUMBER')
  // Closing and opening the screen starts it afresh while the module stays connected. The new
  // screen has to notice by itself that the vehicle lacks a number.
  await act(async () => dispatch(pop()))
  await act(async () => dispatch(push('ConnectELD')))
  await type('CMV POWER UNIT NUMBER', 'T-1')
  await press('UPDATE')
  await waitFor(() => getState().device.isStreaming)
})

test("a driver can find the truck in the fleet if the module doesn't know the VIN", async () => {
  const { getState } = await open(new Truck([{ minutes: 60 }], Date.now()), '')
  await press('PT30 123456')
  await press('CONNECT')
  await press('ENTER VEHICLE INFO DIRECTLY')
  await press('SEARCH FOR VEHICLE')
  await type('SEARCH VEHICLES', 'PL-102')
  await press('Search')
  await press('Power Unit Number: PL-102')
  await press('CONFIRM')
  await press('UPDATE')
  await waitFor(() => getState().device.isStreaming)
  // PL-102 was typed only into the search, so finding it here shows that the chosen search result
  // became the vehicle.
  expect(getState().vehicle?.cmvPowerUnitNumber).toBe('PL-102')
})

test('a driver can switch to another module after typing in the truck of the first one', async () => {
  const truck = new Truck([{ minutes: 60 }], Date.now())
  // The second module needs its own serial number, because the uid and the row's label are made
  // from it: 'PT30 2' next to 'PT30 123456'.
  const { getState } = await open(truck, '', new PtModule(truck, { serialNumber: '2' }))
  await press('PT30 123456')
  await press('CONNECT')
  await press('ENTER VEHICLE INFO DIRECTLY')
  // Typed in lower case but expected in capitals below, so the test covers that conversion too.
  await type('CMV VIN', VIN.toLowerCase())
  await type('CMV POWER UNIT NUMBER', 'T-1')
  await press('UPDATE')
  await see(`VIN #${VIN}`)
  await press('PT30 2')
  await press('CONNECT')
  await waitFor(() => getState().device.connectedTo?.uid === 'PT30 2')
  // Wait until the press is handled, because its button needs the document until then.
  await waitFor(() => !getState().busy.isBusy)
})

test('a driver can pick another module while the phone tries to reconnect a lost one', async () => {
  const truck = new Truck([{ minutes: 60 }], Date.now())
  const lost = new PtModule(truck, { serialNumber: '2' })
  const { getState } = await open(truck, VIN, lost)
  await press('PT30 2')
  await press('CONNECT')
  await type('CMV POWER UNIT NUMBER', 'T-1')
  await press('UPDATE')
  // The link is cut only after the module is listed for automatic connection, so that the phone
  // has something to reconnect to.
  await waitFor(() => getState().device.autoConnectDevices.length > 0)
  lost.loseLink(600_000)
  await waitFor(() => getState().device.autoConnect)
  await press('PT30 123456')
  await press('CONNECT')
  await waitFor(() => getState().user?.savedDevices?.[0]?.uid === 'PT30 123456')
  await waitFor(() => !getState().busy.isBusy)
})
