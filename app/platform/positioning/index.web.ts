import { maxAgeMs, type Positioning } from './types'

export const positioning = {
  watch({ onPosition, onError }) {
    const id = navigator.geolocation.watchPosition(
      ({ coords }) => onPosition(coords),
      ({ message }) => onError(new Error(message)),
      { enableHighAccuracy: false, maximumAge: maxAgeMs },
    )
    return () => navigator.geolocation.clearWatch(id)
  },
} satisfies Positioning
