import {
  Accuracy,
  startLocationUpdatesAsync,
  stopLocationUpdatesAsync,
  watchPositionAsync,
} from 'expo-location'
import { defineTask } from 'expo-task-manager'
import { AppState } from 'react-native'
import { isPausing } from './isPausing'

const service = 'guidance'

const watches = new Set<unknown>()
/** When the latest watch ended, in ms since the epoch. */
let endedAt = 0

// The service reports positions, too, but as jobs. Android may delay them until it is too late for
// a turn.
defineTask(service, async () => {
  // The service may still be running after the app was killed, or after guidance ended while
  // another app was in front.
  if (watches.size === 0) await updateService()
})

AppState.addEventListener('change', state => {
  if (state === 'active') void updateService()
})

/**
 * Keeps reporting positions while another app is in front. Android pauses all watches when that app
 * is opened, but a watch that is started afterwards continues. It needs a service if the driver
 * only allows the location while the app is in use.
 */
export const watchAlways: typeof watchPositionAsync = async (...watched) => {
  let watch = watchPositionAsync(...watched)
  watches.add(watched)
  void updateService()
  const changes = AppState.addEventListener('change', state => {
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
    endedAt = Date.now()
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
    if (watches.size === 0) {
      if (!isPausing(endedAt)) await stopLocationUpdatesAsync(service)
      return
    }
    await startLocationUpdatesAsync(service, {
      accuracy: Accuracy.Lowest,
      foregroundService: {
        notificationTitle: 'Navigation',
        notificationBody: 'Korvanta is guiding you to your destination.',
      },
    })
  } catch {
    // The service can't start in the background. It starts when the app is next opened.
  }
}
