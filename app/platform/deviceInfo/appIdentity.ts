import { keyValue } from 'app/platform/keyValue'
import { expo } from '../../../app.json'

/** Identifies the app on platforms where it isn't an installed package. */
export const appIdentity = {
  appBundleId: expo.android.package,
  appVersion: expo.version,
  appBuildNumber: String(expo.android.versionCode),
  getUniqueId: async () => {
    const known = await keyValue.getItem('deviceId')
    if (known) return known
    const id = crypto.randomUUID()
    await keyValue.setItem('deviceId', id)
    return id
  },
}
