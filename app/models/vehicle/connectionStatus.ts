import type { Device, Vehicle } from 'app/models/ModelRegistry'

/** The phone's connection to ELD modules. */
interface DeviceLink {
  connectedTo: Device | null
  connectingTo: Device | null
  /** The module is still transferring its stored records. */
  isSyncing: boolean
}

const motionStatuses = {
  Unknown: 'unknown',
  EngineOff: 'engineOff',
  InMotion: 'inMotion',
  Stationary: 'stationary',
  Connecting: 'connecting',
  Syncing: 'syncing',
} as const

export type VehicleMotionStatus = (typeof motionStatuses)[keyof typeof motionStatuses]

/** What the truck is doing, according to its ELD module. */
export const VehicleMotionStatus = {
  ...motionStatuses,

  _fromState(vehicle: Vehicle | null, device: DeviceLink): VehicleMotionStatus {
    if (!device.connectedTo) return VehicleMotionStatus.Unknown
    if (device.isSyncing) return VehicleMotionStatus.Syncing
    if (device.connectingTo) return VehicleMotionStatus.Connecting
    const { isInMotion = null, isEngineRunning = null } = vehicle ?? {}
    if (isInMotion === null || isEngineRunning === null) return VehicleMotionStatus.Unknown
    if (isInMotion) return VehicleMotionStatus.InMotion
    return isEngineRunning ? VehicleMotionStatus.Stationary : VehicleMotionStatus.EngineOff
  },

  _toString(status: string, connectedDevice?: Device | null) {
    if (status === VehicleMotionStatus.Syncing) return describeSync(connectedDevice)
    return motionTexts[status] ?? 'UNKNOWN'
  },
}

const motionTexts: Record<string, string> = {
  engineOff: 'ENGINE OFF',
  inMotion: 'IN MOTION',
  stationary: 'STATIONARY',
  connecting: 'CONNECTING',
}

const deviceStatuses = {
  /** The driver needs no module. Screens set this, because `_fromState` can't know it. */
  Unconfigured: 'unconfigured',
  Online: 'online',
  Offline: 'offline',
  Connecting: 'connecting',
  Syncing: 'syncing',
  /** Online, and new firmware is available. */
  UpdatePending: 'updatePending',
} as const

export type DeviceStatus = (typeof deviceStatuses)[keyof typeof deviceStatuses]

/** The status of the connection to the ELD module. */
export const DeviceStatus = {
  ...deviceStatuses,

  _fromState({ connectedTo, connectingTo, isSyncing }: DeviceLink): DeviceStatus {
    if (!connectedTo) return connectingTo ? DeviceStatus.Connecting : DeviceStatus.Offline
    if (isSyncing) return DeviceStatus.Syncing
    return connectedTo.deviceInfo?.fwInfo?.length ? DeviceStatus.UpdatePending : DeviceStatus.Online
  },

  _toString: (status: string, connectedDevice?: Device | null) =>
    describeLink(status, connectedDevice) ?? 'NOT SET UP',

  /** Returns the text for the screen on which the driver connects a module. */
  _toConnectELDString: (status: string, connectedDevice?: Device | null) =>
    describeLink(status, connectedDevice) ?? 'NO DEVICE',
}

const linkTexts: Record<string, string> = {
  online: 'ONLINE',
  offline: 'OFFLINE',
  connecting: 'CONNECTING',
  updatePending: 'ONLINE',
}

const describeLink = (status: string, connectedDevice?: Device | null) =>
  status === DeviceStatus.Syncing ? describeSync(connectedDevice) : linkTexts[status]

function describeSync(connectedDevice?: Device | null) {
  const { progress = null, total } = connectedDevice?.syncProgress ?? {}
  return progress === null ? 'SYNCING' : `SYNC ${progress} of ${total}`
}
