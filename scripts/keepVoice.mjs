import { readFileSync, renameSync, writeFileSync } from 'node:fs'

const source = 'node_modules/expo-speech/android/src/main/java/expo/modules/speech/SpeechModule.kt'
const code = readFileSync(source, 'utf8')

// On Android, the app continues recording without a window. The package shuts down its only voice
// when the window closes, and never creates another one.
const mended = code.replace('OnActivityDestroys {', 'OnDestroy {')
if (!mended.includes('OnDestroy {')) {
  throw new Error('expo-speech has changed: see when its voice ends on Android.')
}
if (mended !== code) {
  // Replace the file instead of changing it, because other copies of the project may link to it.
  writeFileSync(`${source}.new`, mended)
  renameSync(`${source}.new`, source)
}
