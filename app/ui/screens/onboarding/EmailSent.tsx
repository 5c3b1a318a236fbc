/*
 * Sets a new password in one of three situations, which getMode derives from the route params. The
 * mode decides the title, the hint and which fields are rendered, while a single save function
 * handles all three by combining the form's values with the stored email address and the old
 * password. After a successful reset, onSubmit takes the driver onward.
 */
import { resetPassword } from 'app/actions/onboarding'
import type { OnboardingRoutes } from 'app/actions/ui/routes'
import { Field } from 'app/core/forms'
import { required } from 'app/models/forms/validators'
import { SimpleLineIcon } from 'app/ui/components/GlyphIcons'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import type { FieldHandle } from 'app/ui/forms/fields'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { AccountScreen } from 'app/ui/screens/shared/AccountScreen'
import { AccountForm, EmailField, NewPasswordFields } from 'app/ui/screens/shared/accountFields'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, Scaling } from 'app/ui/theme'
import { useRef } from 'react'
import { StyleSheet, Text } from 'react-native'

const FORM = 'resetPassword'

type Params = RouteParams<OnboardingRoutes, 'EmailSent'>

interface EmailSentProps extends Params {
  onCancel: () => unknown
  onSubmit: () => unknown
}

/** Lets a driver who isn't logged in set a new password. */
export function EmailSent({ previousPincode, oldPassword, onCancel, onSubmit }: EmailSentProps) {
  const dispatch = useAppDispatch()
  // The address shown in the hint, and the one used for the reset when the form has no email
  // field.
  const currentEmail = useAppSelector(state => state.wizard.onboarding?.currentEmail ?? '')
  // The refs chain the keyboard's submit key from email to pin to password. A field that the mode
  // leaves out has no handle, hence the optional calls.
  const pincode = useRef<FieldHandle>(null)
  const password = useRef<FieldHandle>(null)

  const mode = getMode({ previousPincode, oldPassword })

  const submit = useSubmit(FORM)

  // The values depend on the mode: EXPIRED yields only a password, PINCODE_SENT adds the pin, and
  // PINCODE_KNOWN adds the email too.
  const save = async (values: { email?: string; pincode?: string; password: string }) => {
    // The order matters. A typed email replaces currentEmail: with A in the store and B in the
    // form, B is sent. oldPassword comes last, so no form value can override it; it is undefined
    // unless the route supplied it.
    await dispatch(resetPassword({ email: currentEmail, ...values, oldPassword }))
    await onSubmit()
  }

  return (
    <AccountScreen
      header={{
        left: cancelButton(onCancel),
        title: titles[mode],
        right: doneButton('SUBMIT', submit),
      }}
    >
      <Text style={screenStyles.hint}>
        {mode === 'EXPIRED' && 'Please enter a new password below.'}
        {mode === 'PINCODE_KNOWN' &&
          'Please verify your email and then enter the pin code and new password below.'}
        {mode === 'PINCODE_SENT' && (
          <>
            We just sent an email to <Text style={styles.email}>{currentEmail}</Text> with
            instructions to reset your password. Please enter the pin code and new password below.
          </>
        )}
      </Text>
      <AccountForm name={FORM} onSubmit={save}>
        {mode === 'PINCODE_KNOWN' && (
          <EmailField
            validate={[required('Email is required.')]}
            onSubmitEditing={() => pincode.current?.focus()}
          />
        )}
        {mode !== 'EXPIRED' && (
          <Field
            name="pincode"
            component={TextInputWithIcon}
            ref={pincode}
            validate={[required('Pin is required.')]}
            placeholder="Pin"
            keyboardType="number-pad"
            autoComplete="one-time-code"
            selectTextOnFocus
            returnKeyType="next"
            icon={<SimpleLineIcon name="envelope" size={normalText} />}
            onSubmitEditing={() => password.current?.focus()}
          />
        )}
        <NewPasswordFields ref={password} onSubmitEditing={submit} />
      </AccountForm>
    </AccountScreen>
  )
}

/**
 * Needs one entry for each result of getMode, since titles are looked up without a fallback.
 */
const titles = {
  PINCODE_SENT: 'EMAIL SENT',
  PINCODE_KNOWN: 'RESET\nPASSWORD',
  EXPIRED: 'SET NEW\nPASSWORD',
}

/**
 * The old password wins over previousPincode, because a driver who has it needs no pin. With
 * neither param, a pin code has just been requested: `{ previousPincode: true }` gives
 * PINCODE_KNOWN, and no params give PINCODE_SENT.
 */
function getMode(props: Params) {
  if (props.oldPassword) return 'EXPIRED'
  return props.previousPincode ? 'PINCODE_KNOWN' : 'PINCODE_SENT'
}

const { normalText } = Scaling.fontSizes

const styles = StyleSheet.create({
  email: { color: Colors.whiteColor },
})
