/*
 * Collects the details of the phone and the installed package from Expo. Missing values become an
 * empty string, "unknown" or 0, so callers never have to handle null.
 */
import * as Application from 'expo-application'
import * as Device from 'expo-device'
import { PixelRatio, Platform } from 'react-native'
import type { DeviceInfo } from './types'

const isIos = Platform.OS === 'ios'

export const deviceInfo: DeviceInfo = {
  os: isIos ? 'ios' : 'android',
  osVersion: Device.osVersion ?? '',
  appBundleId: Application.applicationId ?? '',
  appVersion: Application.nativeApplicationVersion ?? '',
  appBuildNumber: Application.nativeBuildVersion ?? '',
  brand: Device.brand ?? '',
  model: Device.modelName ?? '',
  hardwareId: (isIos ? Device.modelId : Device.designName) ?? '',
  // A getter, because the display size can change in the phone's settings while the app runs.
  get screenScale() {
    return PixelRatio.get()
  },
  getDeviceName: async () => Device.deviceName ?? 'unknown',
  getApiLevel: async () => Device.platformApiLevel ?? 0,
  getUniqueId: async () =>
    isIos ? ((await Application.getIosIdForVendorAsync()) ?? '') : Application.getAndroidId(),
}
