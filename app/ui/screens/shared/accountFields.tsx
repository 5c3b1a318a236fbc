/*
 * Supplies a form wrapper and the email and password inputs that go inside it. Typing in the email
 * field dispatches the trimmed text to the onboarding state, and the form reads its initial email
 * back from there, so a form shown later starts with the same address. Passwords have no such path
 * to the store. The pair of new password inputs is built from the single password input and passes
 * focus from the first to the second.
 */
import { setCurrentEmail } from 'app/actions/onboarding'
import { Field, Form, type FormProps, type FormValues } from 'app/core/forms'
import { matchField, password as passwordRules, required } from 'app/models/forms/validators'
import { SimpleLineIcon } from 'app/ui/components/GlyphIcons'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { TextInputWithIcon, type TextInputWithIconProps } from 'app/ui/forms/TextInputWithIcon'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Scaling, scaleFactor } from 'app/ui/theme'
import { type Ref, useRef } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { screenStyles } from './styles'

const { normalText } = Scaling.fontSizes

/**
 * Spaces at the ends of a password are part of it, so the form must not trim these fields. A
 * password field with another name has to be added here.
 */
const passwordFields = ['oldPassword', 'password', 'confirmPassword']

type AccountFormProps = Pick<FormProps<FormValues>, 'name' | 'onSubmit' | 'children'>

/** Shows a form that starts with the email address last typed on any of the account screens. */
export function AccountForm({ children, ...props }: AccountFormProps) {
  // Each change in EmailField comes back through this selector and gives the form new initial
  // values while the driver is still typing, which is why the form is told to keep dirty fields
  // when it reinitializes.
  const email = useAppSelector(state => state.wizard.onboarding?.currentEmail ?? '')
  return (
    <Form
      {...props}
      initialValues={{ email }}
      enableReinitialize
      keepDirtyOnReinitialize
      skipTrim={passwordFields}
    >
      {/* This role shows browsers which address belongs to a password. */}
      <View role="form" style={styles.fields}>
        {children}
      </View>
    </Form>
  )
}

/**
 * Field itself provides `field` to the input, so callers can't pass it.
 */
type FieldProps = Omit<TextInputWithIconProps, 'field'> & {
  ref?: Ref<FieldHandle>
  validate?: Parameters<typeof Field>[0]['validate']
}

/**
 * The caller's props are spread last and replace defaults of the same name. A caller that passes
 * its own onChangeText therefore stops the address from being stored.
 */
export function EmailField(props: FieldProps) {
  const dispatch = useAppDispatch()
  return (
    <Field
      name="email"
      component={TextInputWithIcon}
      placeholder="Email"
      keyboardType="email-address"
      autoComplete="email"
      autoCorrect={false}
      spellCheck={false}
      selectTextOnFocus
      returnKeyType="next"
      icon={<SimpleLineIcon name="envelope" size={normalText} />}
      // Keyboard suggestions end with a space.
      onChangeText={text => dispatch(setCurrentEmail(text.trim()))}
      {...props}
    />
  )
}

/**
 * The default name is the one that matchField looks up in NewPasswordFields, so the two have to
 * stay the same.
 */
export function PasswordField({ name = 'password', ...props }: FieldProps & { name?: string }) {
  return (
    <Field
      name={name}
      component={TextInputWithIcon}
      placeholder="Password"
      secureTextEntry
      autoCorrect={false}
      spellCheck={false}
      autoComplete="current-password"
      icon={<SimpleLineIcon name="lock" size={normalText} />}
      {...props}
    />
  )
}

interface NewPasswordFieldsProps {
  /**
   * Goes to the first of the two inputs.
   */
  ref?: Ref<FieldHandle>
  /** What the password is called on screen. */
  label?: string
  /**
   * Runs when the confirmation is submitted from the keyboard. Submitting the first input only
   * moves the focus.
   */
  onSubmitEditing: () => unknown
}

/** Asks for a new password twice, and shows its rules and the errors of the whole form. */
export function NewPasswordFields({
  ref,
  label = 'Password',
  onSubmitEditing,
}: NewPasswordFieldsProps) {
  const confirmation = useRef<FieldHandle>(null)
  return (
    <>
      <PasswordField
        ref={ref}
        placeholder={label}
        autoComplete="new-password"
        returnKeyType="next"
        validate={[required(`${label} is required.`), passwordRules()]}
        onSubmitEditing={() => confirmation.current?.focus()}
      />
      <PasswordField
        ref={confirmation}
        name="confirmPassword"
        placeholder={`Confirm ${label}`}
        autoComplete="new-password"
        validate={[
          required('Must confirm password.'),
          matchField('password', 'Passwords must match.'),
        ]}
        onSubmitEditing={onSubmitEditing}
      />
      <Text style={screenStyles.hint}>
        8 character minimum. At least one number and special character (for example, $%^&).
      </Text>
      <FormErrors />
    </>
  )
}

const styles = StyleSheet.create({ fields: { gap: 12 * scaleFactor } })
