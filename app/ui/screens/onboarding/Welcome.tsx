/*
 * Combines the introduction pages, the two entry buttons and a notice about an automatic logout.
 * The layout depends on the window's dimensions, while the notice depends on a flag in the store.
 * When that flag is set, the notice first asks for a description of the unsent changes and then
 * opens with both texts.
 */
import { setDriverModalNotificationFlag } from 'app/actions/notifications'
import { describeUnsentChanges } from 'app/actions/profile'
import { ModalTypes } from 'app/models/notifications'
import { AppVersion } from 'app/ui/components/AppVersion'
import { Button } from 'app/ui/components/Button'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { Screen } from 'app/ui/components/Screen'
import { useDimensions } from 'app/ui/hooks/dimensions'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, Scaling, scaleValue } from 'app/ui/theme'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { WelcomePages } from './WelcomePages'

const AUTO_LOGOUT =
  'You have been automatically logged out due to a synchronization issue with the server. You may only be logged into one app at a time.'

interface WelcomeProps {
  onLogin: () => unknown
  onSignup: () => unknown
}

/** Shows the very first screen: what the app is for, and buttons to log in or sign up. */
export function Welcome({ onLogin, onSignup }: WelcomeProps) {
  const { isLandscape, isSmallScreen } = useDimensions()
  // Only a small screen in landscape puts the pages and buttons next to each other. A large screen
  // in landscape keeps them stacked, as does any screen in portrait, and then the buttons get a
  // fixed height.
  const isSideBySide = isLandscape && isSmallScreen
  return (
    <Screen bodyStyle={isSideBySide && styles.sideBySide}>
      <WelcomePages />
      <View style={[styles.buttons, !isSideBySide && styles.bottom]}>
        <View style={styles.centered}>
          <Button text="LOG IN" {...buttonSize} onPress={onLogin} />
          <Button text="SIGN UP" {...buttonSize} onPress={onSignup} />
        </View>
        <AppVersion style={styles.version} />
      </View>
      <AutoLogoutNotice />
    </Screen>
  )
}

/**
 * Stays mounted with the screen and decides by itself when to be visible, so the screen passes it
 * nothing.
 */
function AutoLogoutNotice() {
  const dispatch = useAppDispatch()
  const isDue = useAppSelector(state => state.notifications.autoLogoutFlag)
  // `null` means that no description has arrived yet, which keeps the notice closed. An empty
  // string counts as arrived: the notice then opens with the logout text alone, because the filter
  // below drops empty parts.
  const [unsentChanges, setUnsentChanges] = useState<string | null>(null)
  useEffect(() => {
    if (isDue) dispatch(describeUnsentChanges()).then(setUnsentChanges)
  }, [dispatch, isDue])
  return (
    <ErrorModal
      visible={isDue && unsentChanges !== null}
      errorText={[AUTO_LOGOUT, unsentChanges].filter(Boolean).join('\n\n')}
      buttonText="DISMISS"
      onButtonPress={() => dispatch(setDriverModalNotificationFlag(ModalTypes.AutoLogout, false))}
    />
  )
}

/**
 * Spread into both buttons, so that they stay equal in size.
 */
const buttonSize = {
  width: scaleValue(180),
  height: scaleValue(44),
  fontSize: Scaling.fontSizes.normalText,
}

const styles = StyleSheet.create({
  // Screen readers read the pages first, although they are on the right.
  sideBySide: { flexDirection: 'row-reverse' },
  buttons: {
    alignItems: 'center',
    paddingHorizontal: scaleValue(20),
    backgroundColor: Colors.backgroundColor,
  },
  bottom: { height: scaleValue(180) },
  centered: { flex: 1, justifyContent: 'center', gap: scaleValue(20) },
  version: { paddingBottom: scaleValue(6) },
})
