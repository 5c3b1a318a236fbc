/*
 * Keeps texts by key in Expo's SQLite storage, so they outlast a restart.
 */
import { AsyncStorage } from 'expo-sqlite/kv-store'
import type { KeyValue } from './types'

export const keyValue = {
  getItem: key => AsyncStorage.getItem(key),
  setItem: (key, text) => AsyncStorage.setItem(key, text),
  removeItem: async key => {
    await AsyncStorage.removeItem(key)
  },
} satisfies KeyValue
