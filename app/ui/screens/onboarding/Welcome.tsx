import { setDriverModalNotificationFlag } from 'app/actions/notifications'
import { ModalTypes } from 'app/models/notifications'
import { AppVersion } from 'app/ui/components/AppVersion'
import { Button } from 'app/ui/components/Button'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { Screen } from 'app/ui/components/Screen'
import { useDimensions } from 'app/ui/hooks/dimensions'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, Scaling, scaleValue } from 'app/ui/theme'
import { StyleSheet, View } from 'react-native'
import { WelcomePages } from './WelcomePages'

interface WelcomeProps {
  onLogin: () => unknown
  onSignup: () => unknown
}

/** The first thing anyone sees: what the application is for, and the two ways in. */
export function Welcome({ onLogin, onSignup }: WelcomeProps) {
  const { isLandscape, isSmallScreen } = useDimensions()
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

function AutoLogoutNotice() {
  const dispatch = useAppDispatch()
  const isShown = useAppSelector(state => state.notifications.autoLogoutFlag)
  return (
    <ErrorModal
      visible={isShown}
      errorText="You have been automatically logged out due to a synchronization issue with the server. You may only be logged into one app at a time."
      buttonText="DISMISS"
      onButtonPress={() => dispatch(setDriverModalNotificationFlag(ModalTypes.AutoLogout, false))}
    />
  )
}

const buttonSize = {
  width: scaleValue(180),
  height: scaleValue(44),
  fontSize: Scaling.fontSizes.normalText,
}

const styles = StyleSheet.create({
  // The pages come first for a screen reader, and stand at the right.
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
