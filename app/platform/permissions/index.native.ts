import * as Location from 'expo-location'
import * as Notifications from 'expo-notifications'
import { Linking, Platform } from 'react-native'
import type { Permissions } from './types'

// On Android push messages arrive without a permission, and no system guards our own folders.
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
      // The driver isn't asked for it by itself, but without it Android shows no notice at all.
      if (!guardsPushMessages) await Notifications.requestPermissionsAsync()
    } else if (name === 'pushNotifications') {
      await Notifications.requestPermissionsAsync({
        ios: { allowAlert: true, allowBadge: true, allowSound: true },
      })
    }
  },
  // Whoever changes one is in the system settings, and comes back.
  listen: () => () => {},
  hasSettings: true,
  openSettings: () => Linking.openSettings(),
} satisfies Permissions
