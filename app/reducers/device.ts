import { createReducer } from 'app/core/store'
import type { Device, RawData } from 'app/models/ModelRegistry'

export interface DeviceState {
  isScanning: boolean
  scanStarted: Temporal.Instant | null
  foundDevices: readonly Device[]
  connectingTo: Device | null
  connectedTo: Device | null
  /** The module is still handing over its stored records. */
  isSyncing: boolean
  isStreaming: boolean
  /** True while `autoConnectDevices` has entries and no flag forbids it. */
  autoConnect: boolean
  autoConnectDevices: readonly { uid: string; displayName: string }[]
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
  lastStreamedRecord: RawData | null
}

export const deviceReducer = createReducer<DeviceState>(
  {},
  {
    isScanning: false,
    scanStarted: null,
    foundDevices: [],
    connectingTo: null,
    connectedTo: null,
    isSyncing: false,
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
  },
)
