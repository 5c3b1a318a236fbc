/*
 * Passes the browser's positions on. `maximumAge` already keeps the browser from answering with a
 * remembered position that is too old, so the first one needs no check here.
 */
import { maxAgeMs, type Positioning } from './types'

export const positioning = {
  watch({ onPosition, onError, isExact = false }) {
    const id = navigator.geolocation.watchPosition(
      ({ coords, timestamp }) =>
        onPosition({ latitude: coords.latitude, longitude: coords.longitude, time: timestamp }),
      ({ message }) => onError(new Error(message)),
      { enableHighAccuracy: isExact, maximumAge: maxAgeMs },
    )
    return () => navigator.geolocation.clearWatch(id)
  },
} satisfies Positioning
