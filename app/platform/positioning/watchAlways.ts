import { watchPositionAsync } from 'expo-location'
import { AppState } from 'react-native'

/**
 * Android's watches pause when another application comes to the front. One that is begun after that goes
 * on, under the foreground service.
 */
export const watchAlways: typeof watchPositionAsync = async (...watched) => {
  let watch = watchPositionAsync(...watched)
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
