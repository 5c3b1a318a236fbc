const { copyFileSync, mkdirSync } = require('node:fs')
const { join } = require('node:path')
const { AndroidConfig, withAndroidManifest, withDangerousMod } = require('expo/config-plugins')

const icon = 'ic_notification.xml'

const permissions = [
  'android.permission.FOREGROUND_SERVICE',
  'android.permission.FOREGROUND_SERVICE_CONNECTED_DEVICE',
  // Android ends an application that starts such a service without one of several permissions. That
  // for Bluetooth is missing where the module is a simulated one.
  'android.permission.CHANGE_NETWORK_STATE',
  'android.permission.WAKE_LOCK',
]

/** Lets the service that keeps the application recording run for a connected module, with its icon. */
module.exports = config =>
  withIcon(withServiceType(AndroidConfig.Permissions.withPermissions(config, permissions)))

const withServiceType = config =>
  withAndroidManifest(config, result => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(result.modResults)
    application.service = [
      ...(application.service ?? []),
      {
        $: {
          'android:name': 'com.asterinet.react.bgactions.RNBackgroundActionsTask',
          'android:foregroundServiceType': 'connectedDevice',
        },
      },
    ]
    return result
  })

const withIcon = config =>
  withDangerousMod(config, [
    'android',
    result => {
      const { projectRoot, platformProjectRoot } = result.modRequest
      const folder = join(platformProjectRoot, 'app/src/main/res/drawable')
      mkdirSync(folder, { recursive: true })
      copyFileSync(join(projectRoot, 'assets/android', icon), join(folder, icon))
      return result
    },
  ])
