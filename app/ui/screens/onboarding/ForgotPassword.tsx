/*
 * Asks for an email address and either requests a pin code for it or, for a driver who already has
 * one, moves directly to entering it. Both paths submit the same form, and needsPincode tells its
 * handler which one applies. Failed requests are explained in a notice, and the driver stays here.
 */
import { requestResetPassword } from 'app/actions/onboarding'
import { BackendError } from 'app/models/BackendError'
import { required } from 'app/models/forms/validators'
import { describeFailure } from 'app/ui/components/describeFailure'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { TextButton } from 'app/ui/components/TextButton'
import { useNotice } from 'app/ui/components/useNotice'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch } from 'app/ui/hooks/store'
import { AccountScreen } from 'app/ui/screens/shared/AccountScreen'
import { AccountForm, EmailField } from 'app/ui/screens/shared/accountFields'
import { linkButton } from 'app/ui/screens/shared/styles'
import { scaleValue } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

const FORM = 'forgotPassword'

interface ForgotPasswordProps {
  onBack: () => unknown
  onSubmit: () => unknown
  /**
   * Called in place of requesting a pin code, when the driver already has one.
   */
  onPincode: () => unknown
  onRememberPassword: () => unknown
}

/** Sends the driver a pin code, which is needed to set a new password. */
export function ForgotPassword(props: ForgotPasswordProps) {
  const { onBack, onSubmit, onPincode, onRememberPassword } = props
  const dispatch = useAppDispatch()
  // True requests a new pin code on submission; false skips the backend call. Submitting from the
  // header sets it to true, and the pincode link sets it to false.
  const [needsPincode, setNeedsPincode] = useState(true)
  const { prompt, showNotice } = useNotice()

  const submit = useSubmit(FORM)

  // Handles its own failures instead of throwing, so to the form a refused request looks like a
  // finished submission. The notice is then the only explanation the driver gets.
  const requestPincode = async (values: { email: string }) => {
    if (!needsPincode) return onPincode()
    try {
      await dispatch(requestResetPassword(values))
    } catch (error) {
      // InvalidRequest is taken to mean a mistyped address and gets its own text. Other errors,
      // such as a lost connection, go through describeFailure.
      const isRefused = BackendError.matchesCode(error, BackendError.InvalidRequest)
      showNotice({ text: isRefused ? invalidAddress : describeFailure(error) })
      return
    }
    // Reached only after the request succeeded. Being outside the try block, a failure while
    // navigating isn't reported as a problem with the address.
    return onSubmit()
  }

  return (
    <AccountScreen
      header={{
        left: backButton(onBack),
        title: 'FORGOT\nPASSWORD',
        right: doneButton('SUBMIT', () => {
          setNeedsPincode(true)
          return submit()
        }),
      }}
    >
      <AccountForm name={FORM} onSubmit={requestPincode}>
        <EmailField
          returnKeyType="done"
          validate={[required('Email is required.')]}
          onSubmitEditing={submit}
        />
        <FormErrors />
      </AccountForm>
      <View style={styles.links}>
        <TextButton text="Remember your password?" {...linkButton} onPress={onRememberPassword} />
        <TextButton
          text="Already have a pincode?"
          {...linkButton}
          onPress={() => {
            setNeedsPincode(false)
            return submit()
          }}
        />
      </View>
      {prompt}
    </AccountScreen>
  )
}

const invalidAddress =
  'Invalid email address. Please double check to make sure that it was typed correctly.'

const styles = StyleSheet.create({ links: { marginTop: scaleValue(40), gap: scaleValue(16) } })
