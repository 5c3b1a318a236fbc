import { toError } from 'app/core/errors'
import { MainTask } from 'app/MainTask'
import type { Services } from 'app/types'
import { ActionSheetProvider } from 'app/ui/components/ActionSheet'
import { LaunchScreen } from 'app/ui/components/LaunchScreen'
import { ModalProvider } from 'app/ui/components/Modal'
import { GalleryRoute } from 'app/ui/gallery/GalleryRoute'
import { loadFonts } from 'app/ui/theme/loadFonts'
import { useEffect, useState } from 'react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { Provider } from 'react-redux'
import { AppRootView } from './AppRootView'
import { CrashHandler } from './CrashHandler'
import { StartFailure } from './CrashMessage'
import { Restart } from './Restart'

export const mainTask = new MainTask()

export function Root() {
  const [start] = useState(startApplication)
  const hasFonts = useFonts()
  if ('ended' in start) return <Restart services={start.ended} />
  if (!hasFonts) return <LaunchScreen />
  return (
    <SafeAreaProvider>
      {'failure' in start ? (
        <StartFailure error={start.failure} />
      ) : (
        <Provider store={start.store}>
          <CrashHandler>
            <ModalProvider>
              <ActionSheetProvider>
                <GalleryRoute>
                  <AppRootView />
                </GalleryRoute>
              </ActionSheetProvider>
            </ModalProvider>
          </CrashHandler>
        </Provider>
      )}
    </SafeAreaProvider>
  )
}

/**
 * Starts the app, or returns its running services. The phone can destroy the window while the app
 * keeps running. For example, Android does this when the driver swipes the app away or changes the
 * text size.
 */
function startApplication(): Services | { ended: Services } | { failure: Error } {
  const { services } = mainTask
  if (services) return services.store.getState().app.fatalError ? { ended: services } : services
  try {
    return mainTask.start()
  } catch (error) {
    // Without its build settings, the app has no store that could hold the error.
    console.error(error)
    return { failure: toError(error) }
  }
}

// Fonts stay loaded for the next window, which then needs no launch screen.
let areFontsLoaded = false

function useFonts() {
  const [hasFonts, setHasFonts] = useState(areFontsLoaded)
  useEffect(() => {
    void loadFonts().then(() => {
      areFontsLoaded = true
      setHasFonts(true)
    })
  }, [])
  return hasFonts
}
