import { readFileSync, renameSync, writeFileSync } from 'node:fs'

const source = 'node_modules/expo-speech/android/src/main/java/expo/modules/speech/SpeechModule.kt'
const code = readFileSync(source, 'utf8')

// On Android the application records on without a window. The package ends its only voice with the
// window, and never gets another.
const mended = code.replace('OnActivityDestroys {', 'OnDestroy {')
if (!mended.includes('OnDestroy {')) {
  throw new Error('expo-speech has changed: see when its voice ends on Android.')
}
if (mended !== code) {
  // The file may be a link that other copies of the project share.
  writeFileSync(`${source}.new`, mended)
  renameSync(`${source}.new`, source)
}
