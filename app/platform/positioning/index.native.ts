/*
 * Reports the phone's positions, using `watchAlways` for exact ones and a plain watch otherwise.
 * Both start asynchronously, so a failed start and an early stop are handled through the promise
 * of the subscription.
 */
import { Accuracy, type LocationObject, watchPositionAsync } from 'expo-location'
import { maxAgeMs, type Positioning } from './types'
import { watchAlways } from './watchAlways'

const options = {
  timeInterval: 1000,
  distanceInterval: 0,
  mayShowUserSettingsDialog: false,
}

export const positioning = {
  watch({ onPosition, onError, isExact = false }) {
    let isFirst = true
    const tell = ({ coords, timestamp }: LocationObject) => {
      // The phone may have remembered the first position from a place that it left long ago.
      const isStale = isFirst && Date.now() - timestamp > maxAgeMs
      // Set even if the position is dropped, so only the first is ever checked: 25 seconds old is
      // too old, 20 is not.
      isFirst = false
      if (!isStale) onPosition({ ...coords, time: timestamp })
    }
    const accuracy = isExact ? Accuracy.High : Accuracy.Low
    const follow = isExact ? watchAlways : watchPositionAsync
    const subscription = follow({ ...options, accuracy }, tell, reason =>
      onError(new Error(reason)),
    )
    subscription.catch(onError)
    return () => {
      // A watch that is stopped while still starting is removed once it has started.
      subscription.then(
        watch => watch.remove(),
        () => {},
      )
    }
  },
} satisfies Positioning
