import {
  ActivityType,
  type LocationObject,
  type LocationTaskOptions,
  startLocationUpdatesAsync,
  stopLocationUpdatesAsync,
  type watchPositionAsync,
} from 'expo-location'
import { defineTask } from 'expo-task-manager'

const task = 'watchAlways'

let watch: Parameters<typeof watchPositionAsync> | null = null
let lastChange: Promise<unknown> = Promise.resolve()

// Only such a task hears of positions while the application is in the background.
defineTask<{ locations: LocationObject[] }>(task, async ({ data, error }) => {
  // The phone goes on with it after the application was killed.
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
      change().catch(() => {})
    },
  }
}

/** One at a time: the phone carries out overlapping calls in any order. */
function change() {
  const result = lastChange.then(() => {
    if (!watch) return stopLocationUpdatesAsync(task)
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
