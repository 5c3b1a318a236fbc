/*
 * Asks for and checks the permissions that a Bluetooth scan needs on Android. Both methods use the
 * same list, chosen once by the system's API level, and succeed only if every permission in it is
 * granted.
 */
import { PermissionsAndroid, Platform } from 'react-native'
import type { permission as Permission } from './permission'

const { BLUETOOTH_SCAN, BLUETOOTH_CONNECT, ACCESS_FINE_LOCATION } = PermissionsAndroid.PERMISSIONS
/**
 * Before Android 12, scanning could reveal the phone's position, so it needs the location
 * permission.
 */
const names =
  Number(Platform.Version) >= 31 ? [BLUETOOTH_SCAN, BLUETOOTH_CONNECT] : [ACCESS_FINE_LOCATION]

export const permission = {
  async request() {
    const results = await PermissionsAndroid.requestMultiple(names)
    return names.every(name => results[name] === 'granted')
  },
  async isGranted() {
    const grants = await Promise.all(names.map(name => PermissionsAndroid.check(name)))
    return !grants.includes(false)
  },
} satisfies typeof Permission
