import { setAudioModeAsync } from 'expo-audio'

/** Lets what the application plays and says be heard beside the driver's music, whatever the phone's
 * ring switch says, and on iOS also in the background. */
export const playAloud = () =>
  setAudioModeAsync({
    playsInSilentMode: true,
    interruptionMode: 'mixWithOthers',
    allowsRecording: false,
    shouldPlayInBackground: true,
    shouldRouteThroughEarpiece: false,
  })
