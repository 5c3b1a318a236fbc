/*
 * Runs the device reducer through histories of actions and checks the state they lead to: found
 * and connected modules, automatic connections, clocks, scan errors and firmware upgrades. The
 * clock tests rest on two times in each record: `receivedAt` is the phone's and `time` is the
 * module's. Their difference is the lag, and how it changes from one record to the next tells
 * which clock was set.
 */
import { SET_LAST_BACKEND_PING } from 'app/actions/app/types'
import {
  ADD_AUTOCONNECT_DEVICE,
  BEGIN_CONNECT,
  BEGIN_FIRMWARE_UPGRADE,
  DEV_FOUND,
  DISCONNECT,
  END_CONNECT,
  END_ENUMERATION,
  FIRMWARE_UPGRADE_PROGRESS,
  MODULE_CLOCK_WRONG,
  NEW_STREAMED_RECORD,
  RECALL_LOG_LAG,
  REMOVE_AUTOCONNECT_DEVICE,
  SET_AUTOCONNECT_DEVICES,
  SET_AUTOCONNECT_FLAG,
  SET_BLE_DEVICE_SCAN_ERR,
  SET_BLE_STATE,
  UPDATE_DEVICE_DATA,
} from 'app/actions/device/types'
import { getLogLag } from 'app/models/log/logClock'
import { Device, RawData } from 'app/models/ModelRegistry'
import { isDisputed } from 'app/models/vehicle/moduleClock'
import { expect, test } from 'vitest'
import { type DeviceState, deviceReducer } from './device'

/**
 * The inner call passes no state, so every history begins with the reducer's initial one.
 */
const reduce = (...actions: { type: string; [field: string]: unknown }[]) =>
  actions.reduce<DeviceState>(deviceReducer, deviceReducer(undefined, { type: '' }))

const a = new Device({ productName: 'PT30', serialNumber: '1' })
const b = new Device({ productName: 'PT30', serialNumber: '2' })
const entry = { uid: a.uid, displayName: 'A' }
/**
 * With `success` false, this is an attempt that failed.
 */
const connectTo = (dev: Device, success = true) => [
  { type: BEGIN_CONNECT, dev },
  { type: END_CONNECT, dev, success },
]

test('live values are applied to every record of the module, and to nothing else', () => {
  // The same module as `a`, but with a local ID and remembered values that a live report must not
  // erase.
  const stored = a.clone({ id: 5, deviceInfo: { lastVehicleVin: 'X' } })
  // The module `a` is found twice, yet it must be listed once, in its first position.
  const found = [a, b, a.clone({ rssi: -70 })].map(dev => ({ type: DEV_FOUND, dev }))
  // The report also has a VIN. The expected records take over only the signal strength.
  const device = a.clone({ rssi: -40, vin: 'Y' })
  const report = { type: UPDATE_DEVICE_DATA, device, rssi: -40 }
  const state = reduce(...found, ...connectTo(stored), report)
  expect(state.foundDevices).toEqual([a.clone({ rssi: -40 }), b])
  expect(state.connectedTo).toEqual(stored.clone({ rssi: -40 }))
  // Finding a known module without news must return the same state object, not an equal copy.
  expect(deviceReducer(state, found[1])).toBe(state)
  expect(deviceReducer(state, { type: END_ENUMERATION })).toMatchObject({
    foundDevices: [],
    connectedTo: { id: 5 },
  })
})

test('automatic connections need a saved module and no flag', () => {
  const add = { type: ADD_AUTOCONNECT_DEVICE, dev: entry }
  const flag = (isSet: boolean) => ({ type: SET_AUTOCONNECT_FLAG, flag: 'management', isSet })
  expect(reduce(add).autoConnect).toBe(true)
  expect(reduce(add, flag(true)).autoConnect).toBe(false)
  expect(reduce(flag(true), add, flag(false)).autoConnect).toBe(true)
  // Clearing a flag must not switch automatic connections on while no module is saved. This action
  // has no list, which counts as an empty one.
  expect(reduce({ type: SET_AUTOCONNECT_DEVICES }, flag(false)).autoConnect).toBe(false)
  // A module can be removed by its device, its saved entry or its bare ID.
  for (const dev of [a, entry, a.uid]) {
    const state = reduce(add, { type: REMOVE_AUTOCONNECT_DEVICE, dev })
    expect(state).toMatchObject({ autoConnect: false, autoConnectDevices: [] })
  }
})

test('a lost connection keeps its record transfer open if the phone can reconnect', () => {
  const add = { type: ADD_AUTOCONNECT_DEVICE, dev: entry }
  // The connection is lost, and then one attempt to restore it fails.
  const lose = [...connectTo(a), { type: DISCONNECT, dev: a }, ...connectTo(a, false)]
  expect(reduce(add, ...lose)).toMatchObject({ connectedTo: null, isSyncing: true, lostDevice: a })
  expect(reduce(...lose)).toMatchObject({ connectedTo: null, isSyncing: false })
  // A disconnection of another module leaves the current connection alone.
  expect(reduce(...connectTo(a), { type: DISCONNECT, dev: b }).connectedTo).toBe(a)
})

test('a phone clock that was set is doubted until the backend confirms it, and not again', () => {
  // Repeats one record three times, with the module's clock `hoursLate` behind the phone's.
  const tell = (time: string, hoursLate: number) => {
    const receivedAt = Temporal.Instant.from(`2024-01-15T${time}Z`)
    const record = new RawData({ receivedAt, time: receivedAt.subtract({ hours: hoursLate }) })
    return Array(3).fill({ type: NEW_STREAMED_RECORD, record })
  }
  const reported = [...connectTo(a), ...tell('15:00', 0)]
  // The phone went from 15:00 to 16:00 while the module still says 15:00, so the phone's clock is
  // the one that jumped.
  expect(isDisputed(reduce(...reported, ...tell('16:00', 1)).moduleClock)).toBe(true)
  // In the first case, the module's clock was set. In the second, an hour passed without a record.
  expect(isDisputed(reduce(...reported, ...tell('15:01', 1)).moduleClock)).toBe(false)
  const late = [...connectTo(a), ...tell('15:00', 1), ...tell('16:00', 1)]
  expect(isDisputed(reduce(...late).moduleClock)).toBe(false)
  // The phone went back by one hour, from 15:00 to 14:00, and the module by three, to 12:00.
  const doubted = reduce(...reported, ...tell('14:00', 2))
  expect(isDisputed(doubted.moduleClock)).toBe(true)
  // After the module's clock was declared wrong, even a module time of 09:01 against the phone's
  // 14:01 raises no new doubt.
  const later = [{ type: MODULE_CLOCK_WRONG }, ...tell('14:01', 5)]
  expect(isDisputed(later.reduce(deviceReducer, doubted).moduleClock)).toBe(false)
})

/**
 * A negative number puts the module ahead: -20 gives a module time of 15:20 at 15:00 on the phone.
 */
const tell = (minutesLate: number) => {
  const receivedAt = Temporal.Instant.from('2024-01-15T15:00Z')
  const record = new RawData({ receivedAt, time: receivedAt.subtract({ minutes: minutesLate }) })
  return { type: NEW_STREAMED_RECORD, record }
}
const leave = { type: DISCONNECT, dev: a, intentional: true }
/**
 * The lag is in milliseconds. A positive one means that the log is behind the phone's clock.
 */
const getLogMinutes = (...actions: Parameters<typeof reduce>) =>
  getLogLag(reduce(...actions).moduleClock) / 60_000

test('the log keeps its time until another module has reported its own', () => {
  const left = [...connectTo(a), tell(12), leave]
  expect(getLogMinutes(...left)).toBe(12)
  // Connecting to another module isn't enough to change the lag. Its first record is.
  expect(getLogMinutes(...left, ...connectTo(b))).toBe(12)
  expect(getLogMinutes(...left, ...connectTo(b), tell(-20))).toBe(-20)
  // The log uses the phone's clock if the module's is this far off.
  expect(getLogMinutes(...left, ...connectTo(b), tell(90), tell(90), tell(90))).toBe(0)
})

test('the log keeps its time when the phone clock is corrected', () => {
  /** Reports by how many minutes the phone's clock is ahead of the backend's. */
  const compare = (minutes: number) => {
    const backendTime = Temporal.Instant.from('2024-01-15T15:00Z')
    return { type: SET_LAST_BACKEND_PING, backendTime, systemTime: backendTime.add({ minutes }) }
  }
  // Restores a lag together with the phone's lead over the backend that belongs to it, so that a
  // later correction of the phone can be taken out of the lag.
  const recall = (minutes: number, phoneMinutes: number) => ({
    type: RECALL_LOG_LAG,
    lagMs: 60_000 * minutes,
    phoneLeadMs: 60_000 * phoneMinutes,
  })
  // The phone is 12 minutes ahead and the module 12 behind it, so the module agrees with the
  // backend. Once the phone is corrected, the lag must be 12 - 12 = 0.
  const ahead = [compare(12), ...connectTo(a), tell(12)]
  expect(getLogMinutes(...ahead, leave, compare(0))).toBe(0)
  // Here the module has already reported the lag of 0 before the ping shows the correction.
  // Subtracting the 12 minutes again would give -12.
  expect(getLogMinutes(...ahead, tell(0), leave, compare(0))).toBe(0)
  expect(getLogMinutes(...ahead, compare(0), tell(0), leave, compare(0))).toBe(0)
  expect(getLogMinutes(compare(0), recall(12, 12))).toBe(0)
  // The module's clock is late, and the phone's is right.
  expect(getLogMinutes(compare(0), ...connectTo(a), tell(12), leave, compare(0))).toBe(12)
  // The phone had no lead when this lag was held, so there is nothing to subtract.
  expect(getLogMinutes(compare(0), recall(12, 0), compare(0))).toBe(12)
})

test('a scan error stays until Bluetooth is switched on', () => {
  const setState = (bleState: string) => ({ type: SET_BLE_STATE, bleState })
  const fail = { type: SET_BLE_DEVICE_SCAN_ERR, error: new Error('no scan') }
  // The second `PoweredOn` repeats the current state, so it must not clear the error. Only a
  // change from off to on does.
  const state = reduce(setState('PoweredOn'), fail, setState('PoweredOn'), setState('PoweredOff'))
  expect(state.bleDeviceScanError).toBe(fail.error)
  expect(deviceReducer(state, setState('PoweredOn')).bleDeviceScanError).toBeNull()
})

test('a firmware upgrade ends with its result', () => {
  const progress = (values: object) => ({ type: FIRMWARE_UPGRADE_PROGRESS, ...values })
  const begun = [{ type: BEGIN_FIRMWARE_UPGRADE }, progress({ progress: 0.25 })]
  expect(reduce(...begun)).toMatchObject({ fwUpgradeInProgress: true, fwUpgradeProgress: 0.25 })
  // The final report has no `progress`, so the last value, 0.25, has to stay.
  const end = { done: true, upgradeState: 'fail', error: 'No ELD device connected.' }
  const failed = reduce(...begun, progress(end))
  const outcome = { fwUpgradeState: 'fail', fwUpgradeErrorMessage: end.error }
  expect(failed).toMatchObject({ fwUpgradeInProgress: false, fwUpgradeProgress: 0.25, ...outcome })
  // A success removes the message of the earlier failure.
  const mended = deviceReducer(failed, progress({ upgradeState: 'success' }))
  expect(mended.fwUpgradeErrorMessage).toBeNull()
})
