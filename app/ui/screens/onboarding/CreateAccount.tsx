/*
 * Collects an email address and a new password, creates the account and passes control to
 * onSignup. The submit button sits in the header, outside the form, so both are linked by the form
 * name. A switch stating that this is a driver account must be on before either the button or the
 * keyboard can submit.
 */
import { createAccount } from 'app/actions/onboarding'
import { SyncCanceled } from 'app/actions/sync'
import { email, required } from 'app/models/forms/validators'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { TextButton } from 'app/ui/components/TextButton'
import type { FieldHandle } from 'app/ui/forms/fields'
import { Switch } from 'app/ui/forms/Switch'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch } from 'app/ui/hooks/store'
import { AccountScreen } from 'app/ui/screens/shared/AccountScreen'
import { AccountForm, EmailField, NewPasswordFields } from 'app/ui/screens/shared/accountFields'
import { linkButton, screenStyles } from 'app/ui/screens/shared/styles'
import { CommonStyles, scaleFactor } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { Keyboard, StyleSheet, Text, View } from 'react-native'

const FORM = 'createAccount'

interface CreateAccountProps {
  onBack: () => unknown
  onSignup: () => unknown
  onLogin: () => unknown
}

export function CreateAccount({ onBack, onSignup, onLogin }: CreateAccountProps) {
  const dispatch = useAppDispatch()
  // Lets the email field move the focus on to the password when the driver presses the keyboard's
  // submit key.
  const password = useRef<FieldHandle>(null)
  // Owners and managers need another kind of account, and would only find out later.
  const [isDriver, setDriver] = useState(false)

  // Doesn't look at isDriver itself, so each trigger has to. The header button is disabled, and
  // the password field only dismisses the keyboard while the switch is off.
  const submit = useSubmit(FORM)

  // Runs with the form's values. Errors other than SyncCanceled are thrown again, so the form's
  // submission fails with them and onSignup isn't reached.
  const signUp = async (credentials: { email: string; password: string }) => {
    try {
      await dispatch(createAccount(credentials))
    } catch (error) {
      // The account exists by now, and can't be created again.
      if (error instanceof SyncCanceled) return onLogin()
      throw error
    }
    // Stays outside the try block, so that a SyncCanceled thrown while moving on isn't mistaken
    // for one from creating the account.
    await onSignup()
  }

  return (
    <AccountScreen
      header={{
        left: backButton(onBack),
        title: 'SIGN UP',
        right: doneButton('SIGN UP', submit, { disabled: !isDriver }),
      }}
    >
      <Text style={screenStyles.hint}>
        Sign up now for free with an email address your carrier will recognize. You will be ELD
        compliant <Text style={CommonStyles.sansItalic}>in minutes.</Text>
      </Text>
      <AccountForm name={FORM} onSubmit={signUp}>
        <EmailField
          validate={[required('Email is required.'), email()]}
          onSubmitEditing={() => password.current?.focus()}
        />
        <NewPasswordFields
          ref={password}
          onSubmitEditing={isDriver ? submit : () => Keyboard.dismiss()}
        />
      </AccountForm>
      <View style={styles.driver}>
        <Switch value={isDriver} onValueChange={setDriver} aria-label={statement} />
        <Text style={[screenStyles.text, styles.statement]} onPress={() => setDriver(!isDriver)}>
          {statement} Driver accounts cannot be used on the website as an OWNER or SUPPORT user.{' '}
          <Text style={CommonStyles.sansBold}>The FMCSA requires separate accounts.</Text>
        </Text>
      </View>
      <TextButton text="Already have an account?" {...linkButton} onPress={onLogin} />
    </AccountScreen>
  )
}

/**
 * Serves as both the visible text and the switch's accessibility label, so the two can't drift
 * apart. Pressing the text toggles the switch as well.
 */
const statement = "I'm creating a DRIVER account."

const styles = StyleSheet.create({
  driver: { flexDirection: 'row', alignItems: 'center', gap: 12 * scaleFactor },
  statement: { flex: 1 },
})
