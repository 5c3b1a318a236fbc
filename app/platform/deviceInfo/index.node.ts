/*
 * Describes the computer in a phone's terms, with its system type as the model and its processor
 * architecture as the hardware.
 */
import { arch, hostname, release, type } from 'node:os'
import { appIdentity } from './appIdentity'
import type { DeviceInfo } from './types'

export const deviceInfo: DeviceInfo = {
  ...appIdentity,
  os: 'node',
  osVersion: release(),
  brand: 'Node.js',
  model: type(),
  hardwareId: arch(),
  screenScale: 1,
  getDeviceName: async () => hostname(),
  getApiLevel: async () => 0,
}
