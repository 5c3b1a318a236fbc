const { copyFileSync, mkdirSync } = require('node:fs')
const { join } = require('node:path')
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins')

const { addMetaDataItemToMainApplication, getMainApplicationOrThrow } = AndroidConfig.Manifest

const icon = 'ic_notification.xml'

const permissions = [
  'android.permission.FOREGROUND_SERVICE',
  'android.permission.FOREGROUND_SERVICE_LOCATION',
  'android.permission.FOREGROUND_SERVICE_CONNECTED_DEVICE',
  // Android stops an app that starts such a service without one of several permissions. With a
  // simulated module, the app has no permission for Bluetooth, so it needs this one.
  'android.permission.CHANGE_NETWORK_STATE',
  'android.permission.WAKE_LOCK',
]

/**
 * Allows one service that lets the app continue recording from a connected module, and another that
 * provides the navigation with positions. Push messages get the same icon as the notices of these
 * services.
 */
module.exports = config =>
  withIcon(withServiceType(AndroidConfig.Permissions.withPermissions(config, permissions)))

const withServiceType = config =>
  withAndroidManifest(config, result => {
    const application = getMainApplicationOrThrow(result.modResults)
    application.service = [
      ...(application.service ?? []),
      {
        $: {
          'android:name': 'com.asterinet.react.bgactions.RNBackgroundActionsTask',
          'android:foregroundServiceType': 'connectedDevice',
        },
      },
    ]
    for (const sender of ['com.google.firebase.messaging', 'expo.modules.notifications']) {
      const name = `${sender}.default_notification_icon`
      addMetaDataItemToMainApplication(application, name, '@drawable/ic_notification', 'resource')
    }
    return result
  })

const withIcon = config =>
  withDangerousMod(config, [
    'android',
    result => {
      const { projectRoot, platformProjectRoot } = result.modRequest
      const folder = join(platformProjectRoot, 'app/src/main/res/drawable')
      mkdirSync(folder, { recursive: true })
      // The service for the navigation looks for the icon under the second name.
      for (const name of [icon, 'notification_icon.xml']) {
        copyFileSync(join(projectRoot, 'assets/android', icon), join(folder, name))
      }
      return result
    },
  ])
