// Under the foreground service Android goes on with it in the background.
export { watchPositionAsync as watchAlways } from 'expo-location'
