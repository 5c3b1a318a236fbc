import { actionType } from 'app/core/store'
import type { LogLag } from 'app/models/log/logClock'
import type { Device, RawData } from 'app/models/ModelRegistry'
import type { SavedDevice } from 'app/models/profile/User'

/** The module as it was found, and the values that changed. */
type LiveData = { device: Device } & Partial<
  Pick<Device, 'rssi' | 'vin' | 'engineConnected' | 'firmwareVersion' | 'syncProgress'>
>

export interface UpgradeContext {
  busyToken: number
}

export interface UpgradeProgress {
  /** From 0 to 1. */
  progress?: number | null
  upgradeState?: 'success' | 'fail' | null
  done?: boolean | null
  error?: string | null
  context?: UpgradeContext
}

export const SET_BLE_STATE = actionType<{ bleState: string }>('device/SET_BLE_STATE')
export const BEGIN_ENUMERATION = actionType<{ startTime: Temporal.Instant }>(
  'device/BEGIN_ENUMERATION',
)
export const END_ENUMERATION = actionType('device/END_ENUMERATION')
export const DEV_FOUND = actionType<{ dev: Device }>('device/DEV_FOUND')
export const BEGIN_CONNECT = actionType<{ dev: Device }>('device/BEGIN_CONNECT')
export const END_CONNECT = actionType<{ dev: Device; success: boolean }>('device/END_CONNECT')
/** `intentional` is true if the app has requested it. */
export const DISCONNECT = actionType<{ dev: Device; intentional: boolean }>('device/DISCONNECT')
export const BEGIN_SYNC = actionType('device/BEGIN_SYNC')
/**
 * Records that the module transfers from now on stay on the module, while the earlier ones are
 * recorded.
 */
export const STOP_TAKING_RECORDS = actionType('device/STOP_TAKING_RECORDS')
/** The module keeps its records until the phone asks for them again. */
export const POSTPONE_SYNC = actionType('device/POSTPONE_SYNC')
/** All records that the module has transferred are recorded. */
export const SYNC_COMPLETE = actionType('device/SYNC_COMPLETE')
export const SET_AUTOCONNECT_FLAG = actionType<{ flag: string; isSet: boolean }>(
  'device/SET_AUTOCONNECT_FLAG',
)
export const ADD_AUTOCONNECT_DEVICE = actionType<{ dev: SavedDevice }>(
  'device/ADD_AUTOCONNECT_DEVICE',
)
export const REMOVE_AUTOCONNECT_DEVICE = actionType<{ dev: Device | SavedDevice | string }>(
  'device/REMOVE_AUTOCONNECT_DEVICE',
)
export const SET_AUTOCONNECT_DEVICES = actionType<{ devices?: readonly SavedDevice[] | null }>(
  'device/SET_AUTOCONNECT_DEVICES',
)
export const SET_ELDSIM_HOST = actionType<{ host: string }>('device/SET_ELDSIM_HOST')
export const SET_IS_STREAMING = actionType<{ value: boolean }>('device/SET_IS_STREAMING')
export const SET_RESOLVED_DEVICE = actionType<{ device: Device | null }>(
  'device/SET_RESOLVED_DEVICE',
)
export const UPDATE_DEVICE_DATA = actionType<LiveData>('device/UPDATE_DEVICE_DATA')
export const NEW_STREAMED_RECORD = actionType<{ record: RawData }>('device/NEW_STREAMED_RECORD')
export const NEW_STORED_RECORD = actionType<{ record: RawData }>('device/NEW_STORED_RECORD')
/**
 * The clocks of module and phone are far apart, and the backend has confirmed the phone's clock.
 */
export const MODULE_CLOCK_WRONG = actionType('device/MODULE_CLOCK_WRONG')
/** How far the driver's log was behind the phone's clock when this phone last had the log. */
export const RECALL_LOG_LAG = actionType<LogLag>('device/RECALL_LOG_LAG')
/** Requests that a record is stored, which `saveRecords` does. */
export const SAVE_RECORD = actionType<{ record: RawData; isLive: boolean }>('device/SAVE_RECORD')
export const UPDATE_CONNECTED_DEVICE = actionType<{ device: Device }>(
  'device/UPDATE_CONNECTED_DEVICE',
)
export const BEGIN_FIRMWARE_UPGRADE = actionType<{ context: UpgradeContext }>(
  'device/BEGIN_FIRMWARE_UPGRADE',
)
export const FIRMWARE_UPGRADE_PROGRESS = actionType<UpgradeProgress>(
  'device/FIRMWARE_UPGRADE_PROGRESS',
)
export const FORCE_FIRMWARE_CHECK = actionType('device/FORCE_FIRMWARE_CHECK')
export const SET_BLE_DEVICE_SCAN_ERR = actionType<{ error: Error | null }>(
  'device/SET_BLE_DEVICE_SCAN_ERR',
)
