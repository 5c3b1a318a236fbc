// @vitest-environment node
// The phones' engine would use the file for Node instead of the one that is tested here.
import { DeviceEventEmitter, NativeModules, Platform } from 'react-native'
import { expect, test, vi } from 'vitest'
import { permission } from './permission'
import type { Peripheral } from './types'

// The package's main file is only for the phones' bundler.
vi.mock('react-native-ble-plx', () => vi.importActual('react-native-ble-plx/lib/module'))

const cancelled = 2
const notConnected = 205

test.each(['android', 'ios'] as const)(
  'on %s, canceling ends a connection attempt that has just started',
  async os => {
    Platform.OS = os
    const attempts = standInForPhone()
    const peripheral = await findPeripheral()
    const link = peripheral.connect(true)
    const ending = expect(link).rejects.toMatchObject({ errorCode: cancelled })
    await peripheral.cancelConnection()
    expect(attempts.size).toBe(0)
    await ending
    // There is no connection left to cancel.
    await peripheral.cancelConnection()
  },
)

test("a driver who denies the permission isn't asked again right away", async () => {
  standInForPhone()
  const { bluetooth } = await import('./index.native')
  const reportState = vi.fn()
  bluetooth.listen(reportState)
  const scan = () => bluetooth.scan({ onFound() {}, onError() {} })
  let refuse = () => {}
  const answer = new Promise<boolean>(resolve => {
    refuse = () => resolve(false)
  })
  const ask = vi.spyOn(permission, 'request').mockReturnValue(answer)
  scan()
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce())

  // When the driver returns from the question, the app scans again. Only then does the answer
  // arrive.
  bluetooth.stopScan()
  scan()
  await new Promise(resolve => setTimeout(resolve, 50))
  refuse()
  await vi.waitFor(() => expect(reportState).toHaveBeenCalledWith('Unauthorized'))
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(ask).toHaveBeenCalledOnce()
})

/**
 * Replaces the library's native part, which answers one call after another. Returns the connection
 * attempts in progress.
 */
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
      // An iPhone reports this whether there was a connection attempt or not.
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
