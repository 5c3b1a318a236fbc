/*
 * Builds one block for each permission that matters on the current platform, from constant
 * descriptions at the end of the module. The store's permission states are used here only to
 * choose the rows when the list is mounted. After that each block follows its own permission, so a
 * row can change its caption without leaving the list.
 */
import { PermissionStates, Permissions } from 'app/models/profile/PermissionTypes'
import { useAppSelector } from 'app/ui/hooks/store'
import { scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { Platform, View } from 'react-native'
import { PermissionBlock, type PermissionBlockProps } from './PermissionBlock'

interface PermissionsListProps {
  /** True to leave out permissions that are already granted when the list opens. */
  hideGranted?: boolean
}

/** Lists the permissions that the app needs on this phone. */
export function PermissionsList({ hideGranted = false }: PermissionsListProps) {
  // Only the initializer below uses these states, and React runs it once per mount. A permission
  // without a state yet isn't equal to `Granted`, so its row is kept.
  const states = useAppSelector(state => state.permissions)
  // A row whose permission is granted now must not vanish under the driver's thumb.
  const [rows] = useState(() =>
    hideGranted
      ? allRows.filter(row => states[row.permissionName] !== PermissionStates.Granted)
      : allRows,
  )
  return (
    <View style={{ alignSelf: 'stretch', gap: 30 * scaleFactor }}>
      {rows.map(row => (
        <PermissionBlock key={row.permissionName} {...row} />
      ))}
    </View>
  )
}

/**
 * `settingsName` is the entry that the driver is told to look for in the settings once the
 * permission has been rejected.
 */
const location: PermissionBlockProps = {
  permissionName: Permissions.Location,
  permissionTitle: 'Location',
  permissionText:
    'We use your location to help us find your position if there are issues with the device or if you are off duty and away from the device.',
  settingsName: 'Location',
}
const storage: PermissionBlockProps = {
  permissionName: Permissions.Storage,
  permissionTitle: 'Storage',
  permissionText:
    'The optional maps & navigation feature needs to store map data on your flash card.',
  settingsName: 'Storage',
}
const pushNotifications: PermissionBlockProps = {
  permissionName: Permissions.PushNotifications,
  permissionTitle: 'Push Notifications',
  permissionText:
    'We use push notifications to help you maintain your hours of service compliance without having to look at the app all the time.',
  settingsName: 'Notifications',
}
/**
 * Has to follow the three descriptions, since it reads them while the module loads. iOS gets
 * Location and Push Notifications, other platforms get Location and Storage.
 */
const allRows = [location, Platform.OS === 'ios' ? pushNotifications : storage]
