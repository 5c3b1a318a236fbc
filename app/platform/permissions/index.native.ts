import * as Location from 'expo-location'
import * as Notifications from 'expo-notifications'
import { Linking, Platform } from 'react-native'
import type { Permissions } from './types'

// Only iOS requires a permission for push messages. No system requires one for `storage`, because
// the app only uses its own folders.
const guardsPushMessages = Platform.OS === 'ios'

export const permissions = {
  async read(name) {
    if (name === 'location') return (await Location.getForegroundPermissionsAsync()).status
    if (name === 'storage' || !guardsPushMessages) return 'granted'
    return (await Notifications.getPermissionsAsync()).status
  },
  async request(name) {
    if (name === 'location') {
      const { granted } = await Location.requestForegroundPermissionsAsync()
      if (granted) await Location.requestBackgroundPermissionsAsync()
      // The app never asks for this permission alone, but without it, Android shows no
      // notifications at all.
      if (!guardsPushMessages) await Notifications.requestPermissionsAsync()
    } else if (name === 'pushNotifications') {
      await Notifications.requestPermissionsAsync({
        ios: { allowAlert: true, allowBadge: true, allowSound: true },
      })
    }
  },
  // A driver who changes a permission is in the system's settings, so the app isn't visible at that
  // time.
  listen: () => () => {},
  hasSettings: true,
  openSettings: () => Linking.openSettings(),
} satisfies Permissions
