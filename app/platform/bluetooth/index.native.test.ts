// @vitest-environment node
// The phones' engine would run this with the file for Node in place of the tested one.
import { DeviceEventEmitter, NativeModules, Platform } from 'react-native'
import { expect, test, vi } from 'vitest'
import { permission } from './permission'
import type { Peripheral } from './types'

// Its main file is there for the phones' bundler alone.
vi.mock('react-native-ble-plx', () => vi.importActual('react-native-ble-plx/lib/module'))

const cancelled = 2
const notConnected = 205

test.each(['android', 'ios'] as const)(
  'on %s a cancel ends a connect that just began',
  async os => {
    Platform.OS = os
    const attempts = standInForPhone()
    const peripheral = await findPeripheral()
    const link = peripheral.connect(true)
    const ending = expect(link).rejects.toMatchObject({ errorCode: cancelled })
    await peripheral.cancelConnection()
    expect(attempts.size).toBe(0)
    await ending
    // There is nothing left to end.
    await peripheral.cancelConnection()
  },
)

test('whoever refuses the permission is not asked again at once', async () => {
  standInForPhone()
  const { bluetooth } = await import('./index.native')
  const tellState = vi.fn()
  bluetooth.listen(tellState)
  const scan = () => bluetooth.scan({ onFound() {}, onError() {} })
  let refuse = () => {}
  const answer = new Promise<boolean>(resolve => {
    refuse = () => resolve(false)
  })
  const ask = vi.spyOn(permission, 'request').mockReturnValue(answer)
  scan()
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce())

  // Whoever is back from the question has the application look anew, and only then comes the answer.
  bluetooth.stopScan()
  scan()
  await new Promise(resolve => setTimeout(resolve, 50))
  refuse()
  await vi.waitFor(() => expect(tellState).toHaveBeenCalledWith('Unauthorized'))
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(ask).toHaveBeenCalledOnce()
})

/** The library's native half, which answers one call after the other. Gives the connects under way. */
function standInForPhone() {
  const attempts = new Map<string, (error: Error) => void>()
  const answer = <T>(value: T) => new Promise<T>(resolve => setImmediate(resolve, value))
  const createError = (errorCode: number) => new Error(JSON.stringify({ errorCode }))
  const phone = {
    StateChangeEvent: 'state',
    ScanEvent: 'scan',
    createClient: () => {},
    state: () => answer('PoweredOn'),
    stopDeviceScan: () => answer(null),
    startDeviceScan: async () => {
      DeviceEventEmitter.emit('scan', [null, { id: 'M', name: 'PT30_1' }])
    },
    isDeviceConnected: () => answer(false),
    connectToDevice: (id: string) => new Promise((_, reject) => attempts.set(id, reject)),
    cancelDeviceConnection: async (id: string) => {
      const end = attempts.get(id)
      attempts.delete(id)
      end?.(createError(cancelled))
      await answer(null)
      // An iPhone says so whether there was a connect or not.
      if (Platform.OS === 'ios') throw createError(cancelled)
      if (!end) throw createError(notConnected)
    },
  }
  NativeModules.BlePlx = Object.assign(NativeModules.BlePlx ?? {}, phone)
  return attempts
}

async function findPeripheral() {
  const { bluetooth } = await import('./index.native')
  bluetooth.listen(() => {})
  return new Promise<Peripheral>((onFound, onError) => bluetooth.scan({ onFound, onError }))
}
