import { loadAsync } from 'expo-font'
import { fontFiles } from './fontFiles'
import { type FontName, fontFamily } from './fonts'

/** Loads every face the application draws with; the first screen waits for it. */
export function loadFonts() {
  return loadAsync(
    Object.fromEntries(
      Object.entries(fontFiles).map(([name, file]) => [fontFamily(name as FontName), file]),
    ),
  )
}
