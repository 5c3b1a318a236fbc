export interface DeviceInfo {
  readonly os: 'ios' | 'android' | 'web' | 'node'
  readonly osVersion: string
  readonly appBundleId: string
  readonly appVersion: string
  readonly appBuildNumber: string
  readonly brand: string
  readonly model: string
  readonly hardwareId: string
  /** Pixels of the screen to one of the layout. */
  readonly screenScale: number
  /** The name its owner gave the device, or "unknown". */
  getDeviceName(): Promise<string>
  /** 0 where the system has none. */
  getApiLevel(): Promise<number>
  /** Stays the same from one start to the next. */
  getUniqueId(): Promise<string>
}
