import {
  disconnectIfConnected,
  finishManagementMode,
  startManagementMode,
} from 'app/actions/device'
import { markUserAsLoggedOut } from 'app/actions/profile'
import { createBluetoothDevices } from 'simulation/testing/bluetooth'
import { advanceTime, runTimersUntil, startClock } from 'simulation/testing/clock'
import { connectFound, connectModule } from 'simulation/testing/connectModule'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { startNear } from 'simulation/testing/startInTruck'
import { PtModule } from 'simulation/truck/PtModule'
import { PtRadio } from 'simulation/truck/PtRadio'
import { Truck } from 'simulation/truck/Truck'
import { expect, test } from 'vitest'

test.each([
  { minutes: 3, gap: [] },
  // After more than four minutes, the connection counts as ended, and so does the driving.
  { minutes: 10, gap: ['08:09 on duty', '08:10 driving'] },
])(
  'a module that was lost for $minutes minutes reconnects even if scans find nothing',
  async row => {
    const legs = [{ minutes: 5 }, { minutes: 25, speed: 50 }, { minutes: 20 }]
    const module = new PtModule(new Truck(legs, Date.parse('2024-01-15T08:00-06:00')))
    const { central, devices } = createBluetoothDevices(new PtRadio(module))
    const { getEvents, getState, advanceTimeTo } = await startNear('08:00', () => devices)
    await advanceTimeTo('08:10')
    central.faults.set('scan', 'hangs')
    module.loseLink(row.minutes * 60_000)
    await advanceTimeTo('08:10:30')
    expect(getState().device).toMatchObject({ connectedTo: null, connectingTo: null })
    await advanceTimeTo('08:37')
    expect(getEvents()).toEqual(['08:00 engine on', '08:05 driving', ...row.gap, '08:30 on duty'])
  },
)

type Phone = Awaited<ReturnType<typeof startWithModule>>

test.each<[string, (phone: Phone) => unknown, 'PT30_1'?]>([
  ['the driver opens the app', ({ central }) => central.faults.clear(), 'PT30_1'],
  ['Bluetooth is off for a while', switchOffAndOn, 'PT30_1'],
  ['the driver has looked at the connect screen', visitScreen, 'PT30_1'],
  ['the connect screen is open', ({ dispatch }) => dispatch(startManagementMode())],
  ['the connect screen opens while the module reconnects', openScreenOnceLinked],
  ['the driver logs out', ({ dispatch }) => runTimersUntil(dispatch(markUserAsLoggedOut()))],
  ['the app ends', ({ end }) => runTimersUntil(end())],
  ['the module is in another truck', ({ module }) => (module.vin = '1HGCM82633A004352')],
])('a lost module reconnects only if the driver still wants it: %s', async (_, act, expected) => {
  const phone = await startWithModule()
  const { central, module } = phone
  module.loseLink(60_000)
  await advanceTime({ seconds: 10 })
  expect(central.awaited).toEqual(['PT30_1'])
  await act(phone)
  await advanceTime({ minutes: 2 })
  expect(central.connected).toEqual(expected ? [expected] : [])
  expect(central.awaited).toEqual([])
  expect(central.refusals).toBe(0)
})

test('a phone does not return to a lost module after the driver has connected another one', async () => {
  const phone = await startWithModule()
  const { central, dispatch, getState, module } = phone
  module.loseLink(60_000)
  await advanceTime({ seconds: 10 })
  central.faults.clear()
  dispatch(startManagementMode())
  await advanceTime({ seconds: 10 })
  const found = getState().device.foundDevices.find(({ serialNumber }) => serialNumber === '2')
  await connectFound(phone, found!, 'T-2')
  await advanceTime({ minutes: 2 })
  expect([central.connected, central.awaited]).toEqual([['PT30_2'], []])
})

test('a module that the driver has disconnected is free for others', async () => {
  const { central, dispatch } = await startWithModule()
  await runTimersUntil(dispatch(disconnectIfConnected()))
  await advanceTime({ minutes: 1 })
  expect([central.connected, central.awaited]).toEqual([[], []])
})

/**
 * Starts a phone that is connected to a module and can't find anything in scans from then on.
 * Another module is nearby.
 */
async function startWithModule() {
  startClock('2024-01-15T14:00:00Z')
  const truck = new Truck([{ minutes: 60 }], Date.now())
  const [module, other] = ['1', '2'].map(serialNumber => new PtModule(truck, { serialNumber }))
  other.loseLink(5000)
  const { central, devices } = createBluetoothDevices(new PtRadio(module), new PtRadio(other))
  const phone = await startPhoneWithDriver({ devices })
  await connectModule(phone)
  await advanceTime({ seconds: 10 })
  central.faults.set('scan', 'hangs')
  return { ...phone, central, module }
}

async function switchOffAndOn({ central }: Phone) {
  central.setState('PoweredOff')
  await advanceTime({ seconds: 10 })
  expect(central.awaited).toEqual([])
  central.setState('PoweredOn')
}

async function visitScreen({ central, dispatch }: Phone) {
  dispatch(startManagementMode())
  await advanceTime({ seconds: 1 })
  expect(central.awaited).toEqual([])
  await runTimersUntil(dispatch(finishManagementMode()))
}

/** Opens the connect screen as soon as the module reconnects, before any data is sent. */
function openScreenOnceLinked({ dispatch, module }: Phone) {
  module.addListener('connection', isConnected => {
    if (isConnected) queueMicrotask(() => dispatch(startManagementMode()))
  })
}
