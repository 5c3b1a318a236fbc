import {
  Accuracy,
  startLocationUpdatesAsync,
  stopLocationUpdatesAsync,
  watchPositionAsync,
} from 'expo-location'
import { defineTask } from 'expo-task-manager'
import { AppState } from 'react-native'

const service = 'guidance'

const watches = new Set<unknown>()

// The service tells positions, too, but as jobs, which Android may put off: too late for a turn.
defineTask(service, async () => {
  // Android goes on with it after the application was killed.
  if (watches.size === 0) await updateService()
})

/**
 * Android's watches pause when another application comes to the front. One that is begun after that goes
 * on, but needs a service if the driver allows the location only while the application is in use.
 */
export const watchAlways: typeof watchPositionAsync = async (...watched) => {
  let watch = watchPositionAsync(...watched)
  watches.add(watched)
  void updateService()
  const changes = AppState.addEventListener('change', state => {
    if (state === 'active') void updateService()
    if (state !== 'background') return
    watch = watch.then(paused => {
      paused.remove()
      return watchPositionAsync(...watched)
    })
    const [, , onError] = watched
    watch.catch(({ message }) => onError?.(message))
  })
  const remove = () => {
    changes.remove()
    watches.delete(watched)
    void updateService()
    watch.then(
      last => last.remove(),
      () => {},
    )
  }
  try {
    await watch
  } catch (error) {
    remove()
    throw error
  }
  return { remove }
}

async function updateService() {
  try {
    if (watches.size === 0) return await stopLocationUpdatesAsync(service)
    await startLocationUpdatesAsync(service, {
      accuracy: Accuracy.Lowest,
      foregroundService: {
        notificationTitle: 'Navigation',
        notificationBody: 'Korvanta leads you along your way.',
      },
    })
  } catch {
    // It can't start in the background, and follows when the application is in front again.
  }
}
