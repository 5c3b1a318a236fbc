/*
 * Chooses between the launch screen and the running app by the loading state in the store. Once
 * that state is RUNNING, the toasts wrap the navigator, and the driving questions and the stranded
 * message are drawn after it. The debug overlay depends on its own flag, so it can also open while
 * the app is still loading.
 */
import { clearToastNotification } from 'app/actions/notifications'
import { Config } from 'app/core/Config'
import { LoadingState } from 'app/models/LoadingState'
import { BusyController } from 'app/ui/components/BusyController'
import { LaunchScreen } from 'app/ui/components/LaunchScreen'
import { ScreenContainer } from 'app/ui/components/ScreenContainer'
import { ToastNotifications } from 'app/ui/components/ToastNotifications'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { DebugButton, DebugOverlay } from './DebugTools'
import { DrivingPrompts } from './DrivingPrompts'
import { RootNavigator } from './RootNavigator'
import { StrandedMessage } from './StrandedMessage'

/** Shows the launch screen until the app has started, then its screens. */
export function AppRootView() {
  const isLoading = useAppSelector(state => state.app.loadingState !== LoadingState.RUNNING)
  const showDebugDisplay = useAppSelector(state => state.nav.debug.showDebugDisplay)
  return (
    <ScreenContainer showOverflow={isLoading}>
      <BusyController>
        {isLoading ? <LaunchScreen /> : <Screens />}
        {showDebugDisplay && <DebugOverlay />}
      </BusyController>
      {Config.DEBUG && <DebugButton />}
    </ScreenContainer>
  )
}

/**
 * Created once, so a new toast renders Screens again with the identical element, and React can
 * skip the whole navigator below it.
 */
const navigator = <RootNavigator />

function Screens() {
  const dispatch = useAppDispatch()
  const toasts = useAppSelector(state => state.notifications.toastNotifications)
  return (
    <>
      <ToastNotifications
        notifications={toasts}
        onPress={index => dispatch(clearToastNotification(index))}
      >
        {navigator}
      </ToastNotifications>
      <DrivingPrompts />
      <StrandedMessage />
    </>
  )
}
