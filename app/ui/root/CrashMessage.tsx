/*
 * Draws the full-screen messages for errors that the app can't recover from. CrashMessage picks a
 * pair of texts by the error's code and leaves room for children, such as a report button, while
 * StartFailure prints the error's own message. Both share one frame with an icon and the alert
 * role. Nothing here reads the store, so StartFailure also works where no store exists.
 */
import { Config } from 'app/core/Config'
import { ApplicationError } from 'app/models/ApplicationError'
import { IonIcon } from 'app/ui/components/GlyphIcons'
import { ScreenContainer } from 'app/ui/components/ScreenContainer'
import { TextLink } from 'app/ui/components/TextLink'
import { Colors, CommonStyles } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'

/** Tells the driver what to do after an error that stopped the app. */
export function CrashMessage({ error, children }: { error: Error; children?: ReactNode }) {
  // Both pairs hold the reason first and the advice second. An error without the clock mismatch
  // code gets the general pair, so there is always a text to show.
  const [reason, advice] = ApplicationError.matchesCode(error, ApplicationError.ClockMismatchError)
    ? clockMismatch
    : unexpectedError
  return (
    <FailureScreen>
      <View style={styles.message}>
        <Text style={styles.text}>{reason}</Text>
        <Text style={styles.text}>
          {advice} If the problem persists after restarting, please{' '}
          <TextLink url={Config.CONTACT_URL}>contact us</TextLink>.
        </Text>
      </View>
      {children}
    </FailureScreen>
  )
}

/**
 * Shows why the app can't start. A setting is missing in the build, so there is no log and no
 * report.
 */
export const StartFailure = ({ error }: { error: Error }) => (
  <FailureScreen>
    <View style={styles.message}>
      <Text style={styles.text}>The application cannot start: {error.message}.</Text>
    </View>
  </FailureScreen>
)

const FailureScreen = ({ children }: { children: ReactNode }) => (
  <ScreenContainer>
    <View style={styles.screen} role="alert">
      <IonIcon name="md-bug" size={48} color={Colors.goldColor} />
      {children}
    </View>
  </ScreenContainer>
)

/**
 * The second text is followed on the same line by the sentence about contacting us, so it has to
 * end as a full sentence.
 */
const unexpectedError = [
  'An unexpected error has occurred. You will need to restart the app.',
  'An error report has been created and our team has been notified.',
]
const clockMismatch = [
  'The date & time of your mobile device is significantly different from the date & time from GPS. Please double-check your mobile device\'s time in the Settings app. For best results, turn on "Automatic Date & Time" in Settings.',
  'The app cannot continue due to this problem. You will need to restart the app after fixing the time.',
]

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', paddingTop: 40, gap: 30 },
  message: { gap: 8, paddingHorizontal: 14 },
  text: { ...CommonStyles.mainText, ...CommonStyles.openSansFont, color: Colors.whiteColor },
})
