import type { Device, Vehicle } from 'app/models/ModelRegistry'

/** What the phone knows of the ELD modules around. */
interface DeviceLink {
  connectedTo: Device | null
  connectingTo: Device | null
  /** The module is still handing over its stored records. */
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

/** What the truck does, as its ELD module reports it. */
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
  /** Only a screen can tell that the driver needs no module. */
  Unconfigured: 'unconfigured',
  Online: 'online',
  Offline: 'offline',
  Connecting: 'connecting',
  Syncing: 'syncing',
  /** Online, with new firmware waiting. */
  UpdatePending: 'updatePending',
} as const

export type DeviceStatus = (typeof deviceStatuses)[keyof typeof deviceStatuses]

/** The link to the ELD module. */
export const DeviceStatus = {
  ...deviceStatuses,

  _fromState({ connectedTo, connectingTo, isSyncing }: DeviceLink): DeviceStatus {
    if (!connectedTo) return connectingTo ? DeviceStatus.Connecting : DeviceStatus.Offline
    if (isSyncing) return DeviceStatus.Syncing
    return connectedTo.deviceInfo?.fwInfo?.length ? DeviceStatus.UpdatePending : DeviceStatus.Online
  },

  _toString: (status: string, connectedDevice?: Device | null) =>
    describeLink(status, connectedDevice) ?? 'NOT SET UP',

  /** For the screen that connects a module. */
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
