/*
 * Gets the network state from Expo, once or at each change, and counts an unknown state as online.
 */
import { addNetworkStateListener, getNetworkStateAsync } from 'expo-network'
import type { Connectivity } from './types'

export const connectivity = {
  isOnline: async () => (await getNetworkStateAsync()).isConnected ?? true,
  listen(onChange) {
    const subscription = addNetworkStateListener(state => onChange(state.isConnected ?? true))
    return () => subscription.remove()
  },
} satisfies Connectivity
