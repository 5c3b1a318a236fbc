import { keyValue } from 'app/platform/keyValue'
import { expo } from '../../../app.json'

/** Who the application is where no installed package tells. */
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
