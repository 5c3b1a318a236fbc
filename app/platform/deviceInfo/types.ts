export interface DeviceInfo {
  readonly os: 'ios' | 'android' | 'web' | 'node'
  readonly osVersion: string
  readonly appBundleId: string
  readonly appVersion: string
  readonly appBuildNumber: string
  readonly brand: string
  readonly model: string
  readonly hardwareId: string
  /** Screen pixels per pixel of the layout. */
  readonly screenScale: number
  /** The name that the owner has given the device, or "unknown". */
  getDeviceName(): Promise<string>
  /** 0 if the system has no API level. */
  getApiLevel(): Promise<number>
  /** Stays the same when the app restarts. */
  getUniqueId(): Promise<string>
}
