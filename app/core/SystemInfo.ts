/*
 * Collects what the app tells others about itself and the phone, up to the user agent. Most
 * getters read `deviceInfo` directly, but the device name, API level and unique ID are only
 * available asynchronously. `initialize` has to load these once before their getters are used, or
 * those throw.
 */
import { deviceInfo } from 'app/platform/deviceInfo'

let remembered: { deviceName: string; apiLevel: number; uniqueId: string } | undefined

/** Describes the app and the phone. */
export const SystemInfo = {
  initialize: async () => {
    const deviceName = await deviceInfo.getDeviceName()
    // The values are assigned together after the last one has arrived. If a call fails, the
    // previous ones remain, or none at all.
    remembered = {
      deviceName: deviceName === 'unknown' ? deviceInfo.model : deviceName,
      apiLevel: await deviceInfo.getApiLevel(),
      uniqueId: await deviceInfo.getUniqueId(),
    }
  },

  get appBundleId() {
    return deviceInfo.appBundleId
  },
  get appVersion() {
    return deviceInfo.appVersion
  },
  get appBuildNumber() {
    return deviceInfo.appBuildNumber
  },
  get model() {
    return isIos() ? deviceInfo.model : `${deviceInfo.brand} ${deviceInfo.model}`
  },
  get deviceName() {
    return getLoadedInfo().deviceName
  },
  get hardwareId() {
    return deviceInfo.hardwareId
  },
  get uniqueId() {
    return getLoadedInfo().uniqueId
  },
  get screenScale() {
    return deviceInfo.screenScale.toFixed(2)
  },
  get osName() {
    return isIos() ? 'iOS' : 'Android'
  },
  get osVersion() {
    return deviceInfo.osVersion
  },
  get osId() {
    const system = `${SystemInfo.osName} ${deviceInfo.osVersion}`
    // Only Android needs the loaded API level, so on iOS this also works before `initialize`, and
    // so does the user agent.
    return isIos() ? system : `${system}/${getLoadedInfo().apiLevel}`
  },
  get userAgent() {
    const { appBuildNumber, model, osId, screenScale } = SystemInfo
    return `Korvanta/${appBuildNumber} (${model}; ${osId}; Scale/${screenScale})`
  },
}

const isIos = () => deviceInfo.os === 'ios'

function getLoadedInfo() {
  if (!remembered) throw new Error('call SystemInfo.initialize() first')
  return remembered
}
