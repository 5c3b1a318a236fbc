/*
 * Describes the browser as if it were a device, based on its user agent.
 */
import { appIdentity } from './appIdentity'
import type { DeviceInfo } from './types'

/**
 * "Firefox/128" gives Firefox and 128. Safari has its version after "Version/", hence the renaming
 * below.
 */
const [, browser = 'Unknown', version = '0'] =
  navigator.userAgent.match(/(Firefox|Chrome|Version)\/(\d+)/) ?? []

export const deviceInfo: DeviceInfo = {
  ...appIdentity,
  os: 'web',
  osVersion: version,
  brand: browser === 'Version' ? 'Safari' : browser,
  model: 'browser',
  hardwareId: navigator.platform,
  get screenScale() {
    return devicePixelRatio
  },
  getDeviceName: async () => 'unknown',
  getApiLevel: async () => 0,
}
