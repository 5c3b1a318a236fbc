/*
 * Lets the driver edit the personal part of a user record in a form. The record is turned into
 * initial values, the fields change them under the form's name, and submitting passes the cleaned
 * values to the caller. The picture isn't a form field: its path is kept in local state and joins
 * the values only on submit. The country serves to narrow the list of states and is not submitted.
 */
import type { UserValues } from 'app/actions/profile'
import { changeFieldValue, Field, Form, useFormValue } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import type { User } from 'app/models/ModelRegistry'
import { CDLStateOptions, CountryOptions, createStatePicker } from 'app/models/ProfileOptions'
import {
  firstName,
  iOSfoldToAscii,
  lastName,
  licenseNumber,
  optional,
  phoneNumber,
  required,
} from 'app/models/validators'
import { useAppDispatch } from 'app/ui/hooks/store'
import { scaleFactor } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { Keyboard } from 'react-native'
import { DriverPicture } from './DriverPicture'
import { FormErrors } from './FormErrors'
import type { FieldHandle } from './fields'
import { SimpleLineIcon, type SimpleLineIconName } from './GlyphIcons'
import { PickerWithIcon } from './PickerWithIcon'
import { ProfileField } from './ProfileField'
import { TextInputWithIcon } from './TextInputWithIcon'

export interface DriverInformationProps {
  formName?: string
  /** In onboarding, where the placeholders name the fields. */
  initialSetup: boolean
  driverInfo: User
  onSubmit: (values: UserValues, avatarPath: string | null) => unknown
}

/**
 * Derived from the function that builds the initial values, so a field added there is also known
 * to the form and the submit handler.
 */
type Values = ReturnType<typeof readValues>

const logger = getLogger('app.ui.components.DriverInformation')

/** The driver's name, licence, phone number and picture. */
export function DriverInformation({
  formName = 'driverInformation',
  initialSetup,
  driverInfo,
  onSubmit,
}: DriverInformationProps) {
  const dispatch = useAppDispatch()
  const [avatarPath, setAvatarPath] = useAvatarPath(driverInfo)
  const initialValues = readValues(driverInfo)
  // Falls back to the initial country while the form has no value for it, so the state picker
  // below still gets a country to work with.
  const country = useFormValue<string>(formName, 'country') ?? initialValues.country
  const lastNameInput = useRef<FieldHandle>(null)
  const phoneNumberInput = useRef<FieldHandle>(null)

  // A state belongs to one country, so a real change of country empties it and the driver has to
  // pick again. Choosing the current country once more, such as US while US is selected, keeps the
  // state.
  const changeCountry = (newCountry: string) => {
    if (newCountry !== country) dispatch(changeFieldValue(formName, 'state', ''))
  }

  // Country and email are taken out here: the first only steers the state picker, and the second
  // is shown read-only. The non-null assertion relies on the required rule for the license number;
  // a null value would throw at this point. The number is submitted in upper case whatever the
  // driver typed.
  const submit = ({ country, email, ...values }: Values) => {
    logger.trace(`CDL state: ${values.state}`)
    const licenseNumber = values.licenseNumber!.toUpperCase()
    return onSubmit({ ...values, licenseNumber }, avatarPath)
  }

  const pickText = (inProfile: string, inSetup: string) => (initialSetup ? inSetup : inProfile)
  const showTitle = !initialSetup
  // The keyboard's submit key moves on only where the next field is a text input: from first to
  // last name, and from license to phone number. After the last name comes a picker, so there the
  // keyboard is closed instead. The email row appears only outside onboarding, and only for a
  // driver without isELogging.
  return (
    <Form<Values> name={formName} initialValues={initialValues} onSubmit={submit}>
      <ProfileField title="FIRST NAME" showTitle={showTitle}>
        <Field
          name="firstName"
          component={TextInputWithIcon}
          validate={validators.firstName}
          normalize={iOSfoldToAscii}
          placeholder={pickText('Type your first name here', 'First Name')}
          icon={icon('user')}
          autoCapitalize="words"
          returnKeyType="next"
          onSubmitEditing={() => lastNameInput.current?.focus()}
        />
      </ProfileField>
      <ProfileField title="LAST NAME" showTitle={showTitle}>
        <Field
          name="lastName"
          component={TextInputWithIcon}
          ref={lastNameInput}
          validate={validators.lastName}
          normalize={iOSfoldToAscii}
          placeholder={pickText('Type your last name here', 'Last Name')}
          icon={icon('user')}
          autoCapitalize="words"
          returnKeyType="next"
          onSubmitEditing={Keyboard.dismiss}
        />
      </ProfileField>
      <ProfileField title="COUNTRY" showTitle={showTitle}>
        <Field
          name="country"
          component={PickerWithIcon}
          validate={validators.country}
          itemValues={CountryOptions}
          icon={icon('map')}
          onValueChange={changeCountry}
        />
      </ProfileField>
      <ProfileField title="CDL STATE/PROVINCE" showTitle={showTitle}>
        <Field
          name="state"
          component={PickerWithIcon}
          validate={validators.state}
          itemValues={createStatePicker(CDLStateOptions[0].label, country)}
          icon={icon('map')}
        />
      </ProfileField>
      <ProfileField title="DRIVER LICENSE NUMBER" showTitle={showTitle}>
        <Field
          name="licenseNumber"
          component={TextInputWithIcon}
          validate={validators.licenseNumber}
          normalize={iOSfoldToAscii}
          placeholder={pickText('Type your license number here', 'License Number')}
          icon={icon('wallet')}
          autoCorrect={false}
          returnKeyType="next"
          onSubmitEditing={() => phoneNumberInput.current?.focus()}
        />
      </ProfileField>
      <ProfileField title="DRIVER PHONE NUMBER" showTitle={showTitle}>
        <Field
          name="phoneNumber"
          component={TextInputWithIcon}
          ref={phoneNumberInput}
          validate={validators.phoneNumber}
          placeholder={pickText('Type your phone number here', 'Driver Phone Number')}
          icon={icon('phone')}
          keyboardType="phone-pad"
          returnKeyType={initialSetup ? 'done' : 'next'}
          onSubmitEditing={Keyboard.dismiss}
        />
      </ProfileField>
      {!initialSetup && !driverInfo.isELogging && (
        <ProfileField title="DRIVER LOGIN/EMAIL" showTitle>
          <Field
            name="email"
            component={TextInputWithIcon}
            icon={icon('envelope')}
            editable={false}
          />
        </ProfileField>
      )}
      <FormErrors />
      <DriverPicture
        avatarPath={avatarPath}
        initialSetup={initialSetup}
        onSelectNewProfilePicture={setAvatarPath}
      />
    </Form>
  )
}

/** What the driver chose, until the record names another picture. */
function useAvatarPath({ avatarPath: saved }: User) {
  // Each choice is stored together with the saved path it was made against, which shows later
  // whether it is still current.
  const [choice, setChoice] = useState({ saved, chosen: saved })
  // If the record has 'a' and the driver picks 'b', the state is { saved: 'a', chosen: 'b' } and
  // 'b' is shown. Once the record changes to 'c', the saved paths differ and 'c' is shown in that
  // same render, without an effect to reset the state.
  const current = choice.saved === saved ? choice : { saved, chosen: saved }
  return [current.chosen, (chosen: string | null) => setChoice({ saved, chosen })] as const
}

/**
 * The country is looked up from the state instead of being read from the record. A state that is
 * missing or not in the options gives 'US'.
 */
function readValues(driver: User) {
  const { firstName, lastName, state, licenseNumber, phoneNumber, email } = driver
  const country = CDLStateOptions.find(({ value }) => value === state)?.country ?? 'US'
  return { firstName, lastName, country, state, licenseNumber, phoneNumber, email }
}

const icon = (name: SimpleLineIconName) => <SimpleLineIcon name={name} size={14 * scaleFactor} />

/**
 * Built once, so the fields get the same arrays on each render. Only the phone number has no
 * required rule.
 */
const validators = {
  firstName: [required('First name is required.'), firstName()],
  lastName: [required('Last name is required.'), lastName()],
  country: [required('Must select a country.')],
  state: [required('Must select a CDL state.')],
  licenseNumber: [required('License number is required.'), licenseNumber()],
  phoneNumber: [optional(phoneNumber())],
}
