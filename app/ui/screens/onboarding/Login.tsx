/*
 * Logs the driver in and sorts the ways this can fail. A canceled sync ends quietly, a login on
 * another device asks for consent and submits again, and an expired password leads to the screen
 * for setting a new one. What remains is thrown to the form, with a clearer text where one is
 * known. Consent travels in a ref that the next attempt reads and clears.
 */
import { login } from 'app/actions/onboarding'
import { SyncCanceled } from 'app/actions/sync'
import { Config } from 'app/core/Config'
import { changeFieldValue, resetForm } from 'app/core/forms'
import { BackendError } from 'app/models/BackendError'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { TextButton } from 'app/ui/components/TextButton'
import { TextLink } from 'app/ui/components/TextLink'
import { WarningModal } from 'app/ui/components/WarningModal'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useWindowShape } from 'app/ui/hooks/dimensions'
import { useAppDispatch } from 'app/ui/hooks/store'
import { AccountScreen } from 'app/ui/screens/shared/AccountScreen'
import { AccountForm, EmailField, PasswordField } from 'app/ui/screens/shared/accountFields'
import { linkButton, screenStyles } from 'app/ui/screens/shared/styles'
import { useRef, useState } from 'react'
import { Platform, StyleSheet, Text, View } from 'react-native'

const FORM = 'login'

interface LoginProps {
  onBack: () => unknown
  onLogin: () => unknown
  onSignup: () => unknown
  onForgotPassword: () => unknown
  /**
   * Receives the password just typed, which is needed to set a new one without a pin code.
   */
  onForcePasswordChange: (oldPassword: string) => unknown
}

export function Login(props: LoginProps) {
  const { onBack, onLogin, onSignup, onForgotPassword, onForcePasswordChange } = props
  const dispatch = useAppDispatch()
  const { isLandscape, isSmallScreen } = useWindowShape()
  const password = useRef<FieldHandle>(null)
  const [isLoggedInElsewhere, setLoggedInElsewhere] = useState(false)
  // Only applies to one attempt. The driver has to agree each time before the other phone is logged
  // out.
  const force = useRef(false)

  const submit = useSubmit(FORM)

  // Returning early means that the failure has been dealt with elsewhere; throwing makes the
  // form's submission fail.
  const logIn = async (values: { email: string; password?: string }) => {
    // The password field has no validator here, so its value may be missing. The backend then gets
    // an empty password and decides.
    const credentials = { email: values.email, password: values.password ?? '' }
    const isForced = force.current
    // Cleared before the request starts, so an attempt that fails for some other reason can't make
    // the following one forced too.
    force.current = false
    try {
      await dispatch(login({ ...credentials, force: isForced }))
    } catch (error) {
      if (error instanceof SyncCanceled) return
      if (BackendError.matchesCode(error, BackendError.DriverLockError)) {
        // Only opens the warning. The login is repeated from its PROCEED button, with force set.
        setLoggedInElsewhere(true)
        return
      }
      const refusal = getRefusal(error)
      if (refusal === 'InvalidRequest/PasswordChangeRequired') {
        // Uses the local copy of the password, so resetting the form afterwards doesn't affect
        // what the next screen receives. The reset keeps the outdated password from waiting here
        // on return.
        onForcePasswordChange(credentials.password)
        dispatch(resetForm(FORM))
        return
      }
      const explanation = explanations.get(refusal)
      // A refusal without a known text keeps its original error, so the form can still tell what
      // happened.
      throw explanation ? new Error(explanation) : error
    }
    await onLogin()
  }

  const forgetPassword = () => {
    // Otherwise, the old password would still be there when the driver returns with a new one.
    dispatch(changeFieldValue(FORM, 'password', ''))
    return onForgotPassword()
  }

  return (
    <AccountScreen
      header={{
        left: backButton(onBack),
        title: 'LOGIN',
        right: doneButton('LOGIN', submit),
      }}
    >
      <AccountForm name={FORM} onSubmit={logIn}>
        <EmailField autoComplete="username" onSubmitEditing={() => password.current?.focus()} />
        <PasswordField ref={password} onSubmitEditing={submit} />
        <FormErrors />
      </AccountForm>
      <View style={isLandscape && isSmallScreen && styles.sideBySide}>
        <TextButton text="Forgot your password?" {...linkButton} onPress={forgetPassword} />
        <TextButton text="Need a new account?" {...linkButton} onPress={onSignup} />
      </View>
      <Text style={screenStyles.hint}>
        If you can’t remember your email, please visit{' '}
        <TextLink url={Config.CONTACT_URL}>our web site</TextLink> and we can help you find it or if
        you are part of a larger carrier group you can ask your fleet manager to help find your
        email.
      </Text>
      <WarningModal
        visible={isLoggedInElsewhere}
        titleText="You are currently logged in on another device. Do you want to proceed to log in this device? If you do so, you will be automatically logged out of the other device, and data loss may occur."
        continueButtonText="PROCEED"
        onContinue={() => {
          setLoggedInElsewhere(false)
          // Has to be set before submitting, because logIn reads it at its start. A ref takes the
          // value at once, whereas state would only change with the next render.
          force.current = true
          return submit()
        }}
        cancelButtonText="CANCEL"
        onCancel={() => setLoggedInElsewhere(false)}
      />
    </AccountScreen>
  )
}

/**
 * Platforms other than iOS get the Play Store name.
 */
const store = Platform.OS === 'ios' ? 'App Store' : 'Play Store'
/**
 * Keys have the form built by getRefusal. `undefined` is allowed as a key type because that is its
 * result for errors that didn't come from the backend; no entry matches it.
 */
const explanations = new Map<string | undefined, string>([
  [
    'InvalidRequest/IncompatibleVersion',
    `You cannot log in because your application needs to be updated. Please open ${store} and update Korvanta.`,
  ],
  [
    'InvalidUserCredentials/AccountLocked',
    'You cannot log in because your account has been set inactive by your carrier.',
  ],
])

/** Returns the code of a refused login, followed by the backend's more specific reason. */
function getRefusal(error: unknown) {
  if (!(error instanceof BackendError)) return undefined
  // Only the first error counts. Code InvalidRequest with reason IncompatibleVersion gives
  // 'InvalidRequest/IncompatibleVersion'; with no errors listed it gives
  // 'InvalidRequest/undefined', which matches no explanation.
  const [first] = (error.errors ?? []) as readonly { reason?: string }[]
  return `${error.code}/${first?.reason}`
}

const styles = StyleSheet.create({
  sideBySide: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between' },
})
