/*
 * Registers a bundled font with Expo under the given name.
 */
import { loadAsync } from 'expo-font'
import type { Fonts } from './types'

export const fonts = {
  load: (name, file) => loadAsync(name, file),
} satisfies Fonts
