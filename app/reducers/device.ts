/*
 * Turns device actions into the next state of scanning, connecting, record transfer, automatic
 * connection and firmware upgrades. A connection runs from BEGIN_CONNECT, which empties
 * `connectedTo`, through END_CONNECT, which sets it on success, to DISCONNECT, which notes an
 * unintended loss in `lostDevice`. That note decides what the next BEGIN_CONNECT does with the
 * clock: for the lost module only `isKnown`, `isUnset` and `doubts` start over, while another
 * module gets what `forNextModule` returns. Streamed records, backend pings and recalled lags then
 * feed the same `moduleClock`. `autoConnect` is derived, so handlers that change its inputs go
 * through `withAutoConnect`.
 */
import { SET_LAST_BACKEND_PING } from 'app/actions/app/types'
import {
  ADD_AUTOCONNECT_DEVICE,
  BEGIN_CONNECT,
  BEGIN_ENUMERATION,
  BEGIN_FIRMWARE_UPGRADE,
  BEGIN_SYNC,
  DEV_FOUND,
  DISCONNECT,
  END_CONNECT,
  END_ENUMERATION,
  FIRMWARE_UPGRADE_PROGRESS,
  MODULE_CLOCK_WRONG,
  NEW_STREAMED_RECORD,
  POSTPONE_SYNC,
  RECALL_LOG_LAG,
  REMOVE_AUTOCONNECT_DEVICE,
  SAVE_RECORD,
  SET_AUTOCONNECT_DEVICES,
  SET_AUTOCONNECT_FLAG,
  SET_BLE_DEVICE_SCAN_ERR,
  SET_BLE_STATE,
  SET_ELDSIM_HOST,
  SET_IS_STREAMING,
  SET_RESOLVED_DEVICE,
  STOP_TAKING_RECORDS,
  SYNC_COMPLETE,
  UPDATE_CONNECTED_DEVICE,
  UPDATE_DEVICE_DATA,
} from 'app/actions/device/types'
import { createReducer, on } from 'app/core/store'
import { followPhone, forNextModule, getLogLag } from 'app/models/log/logClock'
import type { Device, RawData } from 'app/models/ModelRegistry'
import type { SavedDevice } from 'app/models/profile/User'
import {
  followClock,
  isSameLag,
  type ModuleClock,
  unknownClock,
} from 'app/models/vehicle/moduleClock'

export interface DeviceState {
  isScanning: boolean
  /**
   * Stays set after the scan ends, so it only tells the age of a running scan while `isScanning`
   * is true.
   */
  scanStarted: Temporal.Instant | null
  foundDevices: readonly Device[]
  connectingTo: Device | null
  connectedTo: Device | null
  /** The module whose connection was lost, until a module connects again. */
  lostDevice: Device | null
  /**
   * True while the module transfers its stored records, or the phone still records their events.
   */
  isSyncing: boolean
  /**
   * True while the phone collects the module's stored records. Records that arrive later wait for
   * another transfer.
   */
  isTakingRecords: boolean
  /**
   * True if the module has records that came too late, or that can't be used before its clock is
   * known.
   */
  isSyncPostponed: boolean
  isStreaming: boolean
  /** True while `autoConnectDevices` has entries and no flag forbids it. */
  autoConnect: boolean
  /**
   * Adding a device replaces the whole list, so more than one entry can only come from
   * SET_AUTOCONNECT_DEVICES.
   */
  autoConnectDevices: readonly SavedDevice[]
  autoConnectFlags: Readonly<Record<string, true>>
  resolvedDevice: Device | null
  eldSimHost: string
  /** The Bluetooth adapter's state, as the phone names it. */
  bleState: string
  bleDeviceScanError: Error | null
  fwUpgradeInProgress: boolean
  /** From 0 to 1. */
  fwUpgradeProgress: number
  fwUpgradeState: 'success' | 'fail' | null
  fwUpgradeErrorMessage: string | null
  lastSavedRecord: RawData | null
  /**
   * Serves `followClock` as the record before the new one. BEGIN_CONNECT clears it, so the first
   * record of a connection isn't compared with one from the previous connection.
   */
  lastStreamedRecord: RawData | null
  /** What the live records show about the module's clock. This is kept when the connection ends. */
  moduleClock: ModuleClock
}

const initialState: DeviceState = {
  isScanning: false,
  scanStarted: null,
  foundDevices: [],
  connectingTo: null,
  connectedTo: null,
  lostDevice: null,
  isSyncing: false,
  isTakingRecords: false,
  isSyncPostponed: false,
  isStreaming: false,
  autoConnect: false,
  autoConnectDevices: [],
  autoConnectFlags: {},
  resolvedDevice: null,
  eldSimHost: 'localhost',
  bleState: 'Unknown',
  bleDeviceScanError: null,
  fwUpgradeInProgress: false,
  fwUpgradeProgress: 0,
  fwUpgradeState: null,
  fwUpgradeErrorMessage: null,
  lastSavedRecord: null,
  lastStreamedRecord: null,
  moduleClock: unknownClock,
}

/** The state of nearby ELD modules. It is kept when the driver logs out. */
export const deviceReducer = createReducer<DeviceState>(
  [
    on(SET_BLE_STATE, (state, { bleState }) => {
      // Only the change to 'PoweredOn' clears a scan error. 'Unknown' followed by 'PoweredOn'
      // clears it, but a repeated 'PoweredOn' keeps an error that arose while Bluetooth was on.
      const isSwitchedOn = bleState === 'PoweredOn' && state.bleState !== 'PoweredOn'
      const bleDeviceScanError = isSwitchedOn ? null : state.bleDeviceScanError
      return { ...state, bleState, bleDeviceScanError }
    }),
    on(SET_BLE_DEVICE_SCAN_ERR, (state, { error }) => ({ ...state, bleDeviceScanError: error })),
    on(SET_ELDSIM_HOST, (state, { host }) => ({ ...state, eldSimHost: host })),

    on(BEGIN_ENUMERATION, (state, { startTime }) => ({
      ...state,
      isScanning: true,
      scanStarted: startTime,
    })),
    on(END_ENUMERATION, state => ({ ...state, foundDevices: [], isScanning: false })),
    on(DEV_FOUND, (state, { dev }) => {
      // Modules announce themselves all the time, so don't create a new state each time.
      if (state.foundDevices.includes(dev)) return state
      // A new object with a known `uid` takes the old one's place, so the list doesn't jump;
      // another `uid` goes to the end. With A and B found, a new B gives A, new B.
      const foundDevices = state.foundDevices.some(({ uid }) => uid === dev.uid)
        ? state.foundDevices.map(known => (known.uid === dev.uid ? dev : known))
        : [...state.foundDevices, dev]
      return { ...state, foundDevices }
    }),
    on(SET_RESOLVED_DEVICE, (state, { device }) => ({ ...state, resolvedDevice: device })),

    on(BEGIN_CONNECT, (state, { dev }) => ({
      ...state,
      connectingTo: dev,
      connectedTo: null,
      isSyncPostponed: false,
      lastStreamedRecord: null,
      moduleClock:
        state.lostDevice?.uid === dev.uid
          ? { ...state.moduleClock, isKnown: false, isUnset: false, doubts: 0 }
          : forNextModule(state.moduleClock),
    })),
    on(END_CONNECT, (state, { dev, success }) => ({
      ...state,
      connectingTo: null,
      connectedTo: success ? dev : null,
      lostDevice: success ? null : state.lostDevice,
      isSyncing: success || (state.autoConnect && state.isSyncing),
    })),
    on(DISCONNECT, (state, { dev, intentional }) => {
      // Compare by `uid`, because the device in the action may be another object than the stored
      // one. If A disconnects while B is being connected, B stays in `connectingTo`.
      const unlessGone = (device: Device | null) => (device?.uid === dev.uid ? null : device)
      // Prefer the device in the store, because it also has the time when the connection started.
      const lost = state.connectedTo?.uid === dev.uid ? state.connectedTo : dev
      return {
        ...state,
        lastSavedRecord: null,
        connectingTo: unlessGone(state.connectingTo),
        connectedTo: unlessGone(state.connectedTo),
        lostDevice: intentional ? state.lostDevice : lost,
      }
    }),
    on(BEGIN_SYNC, state => ({
      ...state,
      isSyncing: true,
      isTakingRecords: true,
      isSyncPostponed: false,
    })),
    on(STOP_TAKING_RECORDS, state => ({ ...state, isTakingRecords: false })),
    on(POSTPONE_SYNC, state => ({ ...state, isSyncPostponed: true })),
    on(SYNC_COMPLETE, state => ({ ...state, isSyncing: false })),
    on(SET_IS_STREAMING, (state, { value }) => ({ ...state, isStreaming: value })),

    on(SET_AUTOCONNECT_FLAG, (state, { flag, isSet }) => {
      // Take the flag out first in either case, so clearing it leaves no key behind. A key with
      // the value false would still count in `withAutoConnect`.
      const { [flag]: _, ...others } = state.autoConnectFlags
      return withAutoConnect(state, {
        autoConnectFlags: isSet ? { ...others, [flag]: true } : others,
      })
    }),
    on(ADD_AUTOCONNECT_DEVICE, (state, { dev }) =>
      withAutoConnect(state, { autoConnectDevices: [dev] }),
    ),
    on(REMOVE_AUTOCONNECT_DEVICE, (state, { dev }) => {
      const removed = typeof dev === 'string' ? dev : dev.uid
      // The index is -1 if the device isn't listed. No place equals -1, so the filter then keeps
      // the whole list. If a `uid` is listed twice, only its first entry goes.
      const index = state.autoConnectDevices.findIndex(({ uid }) => uid === removed)
      const autoConnectDevices = state.autoConnectDevices.filter((_, place) => place !== index)
      return withAutoConnect(state, { autoConnectDevices })
    }),
    on(SET_AUTOCONNECT_DEVICES, (state, { devices }) =>
      // This happens at a login or logout. The next driver hasn't lost a module.
      withAutoConnect({ ...state, lostDevice: null }, { autoConnectDevices: [...(devices ?? [])] }),
    ),

    on(UPDATE_DEVICE_DATA, (state, { type, device, ...changes }) => {
      // Only apply the changes, because the records here have more data than the one that reports
      // them.
      const update = (known: Device) => (known.uid === device.uid ? known.clone(changes) : known)
      // The same module can be held in several places as separate objects, so change it in each of
      // them. `connectedTo` and `connectingTo` stay null if they are null.
      return {
        ...state,
        connectedTo: state.connectedTo && update(state.connectedTo),
        connectingTo: state.connectingTo && update(state.connectingTo),
        foundDevices: state.foundDevices.map(update),
      }
    }),
    on(UPDATE_CONNECTED_DEVICE, (state, { device }) => ({ ...state, connectedTo: device })),
    on(SAVE_RECORD, (state, { record, isLive }) =>
      isLive ? { ...state, lastSavedRecord: record } : state,
    ),
    on(NEW_STREAMED_RECORD, (state, { record }) => ({
      ...state,
      lastStreamedRecord: record,
      moduleClock: followClock(state.moduleClock, record, state.lastStreamedRecord),
    })),
    on(SET_LAST_BACKEND_PING, (state, { backendTime, systemTime }) => {
      // Positive if the phone is ahead: a phone at 12:00:05 and a backend at 12:00:00 give 5000.
      const leadMs = systemTime.epochMilliseconds - backendTime.epochMilliseconds
      const moduleClock = followPhone(state.moduleClock, leadMs, state.connectedTo !== null)
      // If `followPhone` returns the same clock object, keep the state object too, so that
      // subscribers see no change.
      return moduleClock === state.moduleClock ? state : { ...state, moduleClock }
    }),
    on(RECALL_LOG_LAG, (state, { lagMs, phoneLeadMs }) => {
      const { phoneLeadMs: leadMs } = state.moduleClock
      // Start from an unknown clock, so nothing that was learned about the present module is mixed
      // with the recalled lag.
      const stored = { ...unknownClock, lagMs, phoneLeadMs }
      // Compare with null, because a lead of 0 is a real measurement. If there is one, the
      // recalled clock is carried on from its own lead to the current one. The false stands where
      // the ping handler passes whether a module is connected.
      const moduleClock = leadMs === null ? stored : followPhone(stored, leadMs, false)
      return isSameLag(getLogLag(moduleClock), getLogLag(state.moduleClock))
        ? state
        : { ...state, moduleClock }
    }),
    on(MODULE_CLOCK_WRONG, state => ({
      ...state,
      moduleClock: {
        ...state.moduleClock,
        wasPhoneSet: false,
        wrongLagMs: state.moduleClock.lagMs,
      },
    })),

    on(BEGIN_FIRMWARE_UPGRADE, state => ({
      ...state,
      fwUpgradeInProgress: true,
      fwUpgradeProgress: 0,
      fwUpgradeState: null,
      fwUpgradeErrorMessage: null,
    })),
    on(FIRMWARE_UPGRADE_PROGRESS, (state, { progress, upgradeState, done, error }) => ({
      ...state,
      fwUpgradeInProgress: done == null ? state.fwUpgradeInProgress : !done,
      fwUpgradeProgress: progress ?? state.fwUpgradeProgress,
      fwUpgradeState: upgradeState ?? state.fwUpgradeState,
      fwUpgradeErrorMessage:
        error ?? (upgradeState === 'success' ? null : state.fwUpgradeErrorMessage),
    })),
  ],
  initialState,
)

/**
 * Sets `autoConnect` together with the fields it depends on, so the three can't disagree. One
 * device and no flags give true; the same device with one flag gives false, and so does an empty
 * list without flags.
 */
function withAutoConnect(
  state: DeviceState,
  changes: Partial<Pick<DeviceState, 'autoConnectDevices' | 'autoConnectFlags'>>,
): DeviceState {
  const next = { ...state, ...changes }
  const isAllowed = Object.keys(next.autoConnectFlags).length === 0
  return { ...next, autoConnect: isAllowed && next.autoConnectDevices.length > 0 }
}
