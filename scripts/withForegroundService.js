const { copyFileSync, mkdirSync } = require('node:fs')
const { join } = require('node:path')
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins')

const { addMetaDataItemToMainApplication, getMainApplicationOrThrow } = AndroidConfig.Manifest

const icon = 'ic_notification.xml'

const permissions = [
  'android.permission.FOREGROUND_SERVICE',
  'android.permission.FOREGROUND_SERVICE_LOCATION',
  'android.permission.FOREGROUND_SERVICE_CONNECTED_DEVICE',
  // Android ends an application that starts such a service without one of several permissions. That
  // for Bluetooth is missing where the module is a simulated one.
  'android.permission.CHANGE_NETWORK_STATE',
  'android.permission.WAKE_LOCK',
]

/**
 * Lets one service keep the application recording for a connected module, and another bring the guidance
 * its positions. Push messages have the icon of their notices.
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
      // The guidance's service looks for it under the second name.
      for (const name of [icon, 'notification_icon.xml']) {
        copyFileSync(join(projectRoot, 'assets/android', icon), join(folder, name))
      }
      return result
    },
  ])
