/*
 * Renders a form with two required text fields, for a first and a last name. The form holds the
 * values, and the caller's `onSubmit` receives them. What is typed goes through a normalizer and
 * then has to pass the validators of its field.
 */
import { Field, Form, type FormProps } from 'app/core/forms'
import { firstName, iOSfoldToAscii, lastName, required } from 'app/models/forms/validators'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { useRef } from 'react'
import { Keyboard, View } from 'react-native'

export interface Name {
  /**
   * Has to match the `name` of the first `Field` below, since the form files values under that
   * name.
   */
  firstName: string
  lastName: string
}

/** Asks for the name of a signer who isn't the driver. */
export function SignerName(props: Pick<FormProps<Name>, 'name' | 'onSubmit'>) {
  // Lets the keyboard's "next" key in the first field move the focus to the second.
  const lastNameField = useRef<FieldHandle>(null)
  return (
    <Form {...props}>
      <View style={screenStyles.column}>
        <TitledBlock title="FIRST NAME">
          <Field
            name="firstName"
            component={TextInputWithIcon}
            validate={validateFirstName}
            normalize={iOSfoldToAscii}
            placeholder="Type your first name here"
            autoCapitalize="words"
            returnKeyType="next"
            onSubmitEditing={() => lastNameField.current?.focus()}
          />
        </TitledBlock>
        <TitledBlock title="LAST NAME">
          <Field
            name="lastName"
            component={TextInputWithIcon}
            ref={lastNameField}
            validate={validateLastName}
            normalize={iOSfoldToAscii}
            placeholder="Type your last name here"
            autoCapitalize="words"
            onSubmitEditing={() => Keyboard.dismiss()}
          />
        </TitledBlock>
        <FormErrors />
      </View>
    </Form>
  )
}

/**
 * `required` handles a missing name and `firstName` a present one. "J", for example, passes the
 * first check and fails the second, which wants 2 to 30 characters.
 */
const validateFirstName = [required('First name is required.'), firstName()]
const validateLastName = [required('Last name is required.'), lastName()]
