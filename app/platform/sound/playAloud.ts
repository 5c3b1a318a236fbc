import { setAudioModeAsync } from 'expo-audio'

/**
 * Makes the app's sounds and speech audible next to the driver's music, even if the phone is set to
 * silent. On iOS, this also works in the background.
 */
export const playAloud = () =>
  setAudioModeAsync({
    playsInSilentMode: true,
    interruptionMode: 'mixWithOthers',
    allowsRecording: false,
    shouldPlayInBackground: true,
    shouldRouteThroughEarpiece: false,
  })
