import { maxAgeMs, type Positioning } from './types'

export const positioning = {
  watch({ onPosition, onError }) {
    const id = navigator.geolocation.watchPosition(
      ({ coords, timestamp }) =>
        onPosition({ latitude: coords.latitude, longitude: coords.longitude, time: timestamp }),
      ({ message }) => onError(new Error(message)),
      { enableHighAccuracy: false, maximumAge: maxAgeMs },
    )
    return () => navigator.geolocation.clearWatch(id)
  },
} satisfies Positioning
