import {
  ActivityType,
  type LocationObject,
  type LocationTaskOptions,
  startLocationUpdatesAsync,
  stopLocationUpdatesAsync,
  type watchPositionAsync,
} from 'expo-location'
import { defineTask } from 'expo-task-manager'
import { isPausing } from './isPausing'

const task = 'watchAlways'

let watch: Parameters<typeof watchPositionAsync> | null = null
/** When the latest watch ended, in ms since the epoch. */
let endedAt = 0
let lastChange: Promise<unknown> = Promise.resolve()

// Only such a task receives positions while the app is in the background.
defineTask<{ locations: LocationObject[] }>(task, async ({ data, error }) => {
  // The task may still be running after the app was killed, or after guidance ended while another
  // app was in front.
  if (!watch) return change().catch(() => {})
  const [, onPosition, onError] = watch
  if (error) onError?.(error.message)
  else data.locations.forEach(onPosition)
})

export const watchAlways: typeof watchPositionAsync = async (...next) => {
  watch = next
  await change()
  return {
    remove() {
      if (watch !== next) return
      watch = null
      endedAt = Date.now()
      change().catch(() => {})
    },
  }
}

/**
 * Starts or stops locating the phone. Makes one call at a time, because the phone processes
 * overlapping calls in any order.
 */
function change() {
  const result = lastChange.then(() => {
    if (!watch) return isPausing(endedAt) ? undefined : stopLocationUpdatesAsync(task)
    const options: LocationTaskOptions = {
      ...watch[0],
      activityType: ActivityType.AutomotiveNavigation,
      pausesUpdatesAutomatically: false,
    }
    return startLocationUpdatesAsync(task, options)
  })
  lastChange = result.catch(() => {})
  return result
}
