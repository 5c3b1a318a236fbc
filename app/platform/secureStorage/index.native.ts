import * as SecureStore from 'expo-secure-store'
import type { SecureStorage } from './types'

// The app also starts in the background while the phone is still locked.
const options = { keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY }

export const secureStorage = {
  getItem: key => SecureStore.getItemAsync(key, options),
  setItem: (key, text) => SecureStore.setItemAsync(key, text, options),
  removeItem: key => SecureStore.deleteItemAsync(key, options),
} satisfies SecureStorage
