import { toError } from 'app/core/errors'
import { MainTask } from 'app/MainTask'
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

export const mainTask = new MainTask()

export function Root() {
  const [start] = useState(startApplication)
  const hasFonts = useFonts()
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

/** Without its build settings the application has no store that could hold the failure. */
function startApplication() {
  try {
    return mainTask.start()
  } catch (error) {
    console.error(error)
    return { failure: toError(error) }
  }
}

function useFonts() {
  const [hasFonts, setHasFonts] = useState(false)
  useEffect(() => {
    void loadFonts().then(() => setHasFonts(true))
  }, [])
  return hasFonts
}
