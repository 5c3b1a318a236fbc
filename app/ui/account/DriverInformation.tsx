/*
 * Edits the driver's record along two paths that meet in `submit`. Text and picker values live in
 * the form, while the picture's path is local state from `useAvatarPath` and goes to `onSubmit` as
 * a second argument. The country exists only in the form: `readValues` derives it from the license
 * state, it controls the state picker, and `submit` drops it again. Starting values and validators
 * are both made from the current record, so a value that came from the record is also one that the
 * validators accept.
 */
import type { UserValues } from 'app/actions/profile'
import { changeFieldValue, Form, useFormValue } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import {
  any,
  equals,
  firstName,
  iOSfoldToAscii,
  lastName,
  licenseNumber,
  optional,
  phoneNumber,
  required,
  toPhoneDigits,
} from 'app/models/forms/validators'
import type { User } from 'app/models/ModelRegistry'
import {
  CDLStateOptions,
  CountryOptions,
  createStatePicker,
} from 'app/models/profile/ProfileOptions'
import { SimpleLineIcon, type SimpleLineIconName } from 'app/ui/components/GlyphIcons'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { useAppDispatch } from 'app/ui/hooks/store'
import { scaleFactor } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { Keyboard } from 'react-native'
import { DriverPicture } from './DriverPicture'
import { ProfilePicker, ProfileTextField } from './ProfileField'

export interface DriverInformationProps {
  /**
   * Also the key with which `useFormValue` and `changeFieldValue` reach this form, so all three
   * have to get the same name.
   */
  formName?: string
  /** True in onboarding, where the placeholders name the fields. */
  initialSetup: boolean
  driverInfo: User
  /**
   * `avatarPath` is passed with every submit, changed or not. Null means that the driver has no
   * picture or removed it.
   */
  onSubmit: (values: UserValues, avatarPath: string | null) => unknown
}

/**
 * Taken from `readValues`, so a field added there becomes part of the form and of what `submit`
 * receives.
 */
type Values = ReturnType<typeof readValues>

const logger = getLogger('app.ui.components.DriverInformation')

/** Shows the driver's name, license, phone number and picture. */
export function DriverInformation({
  formName = 'driverInformation',
  initialSetup,
  driverInfo,
  onSubmit,
}: DriverInformationProps) {
  const dispatch = useAppDispatch()
  const [avatarPath, setAvatarPath] = useAvatarPath(driverInfo)
  const initialValues = readValues(driverInfo)
  const validators = createValidators(driverInfo)
  // Until the form holds a country, the one derived from the record is used, so the state picker
  // has the right country from the first render.
  const country = useFormValue<string>(formName, 'country') ?? initialValues.country
  // Only these two inputs directly follow another text input. After the last name comes a picker,
  // so the return key closes the keyboard there.
  const lastNameInput = useRef<FieldHandle>(null)
  const phoneNumberInput = useRef<FieldHandle>(null)

  // A state belongs to one country, so it is emptied when the country changes, and the driver has
  // to choose again. `country` is still the value from before the change here: picking 'US' while
  // it is 'US' keeps the state.
  const changeCountry = (newCountry: string) => {
    if (newCountry !== country) dispatch(changeFieldValue(formName, 'state', ''))
  }

  // Takes out the two values that the driver doesn't edit as part of the record: `country` follows
  // from the state, and `email` is only displayed. All others are passed on.
  const submit = ({ country, email, ...values }: Values) => {
    logger.trace(`CDL state: ${values.state}`)
    // The `!` relies on the `required` validator to have stopped a missing number. Letters are
    // stored in upper case, so 'ab123' is submitted as 'AB123'. Inside this function, the name
    // hides the imported validator `licenseNumber`.
    const licenseNumber = values.licenseNumber!.toUpperCase()
    return onSubmit({ ...values, licenseNumber }, avatarPath)
  }

  const getPlaceholder = (inProfile: string, inSetup: string) =>
    initialSetup ? inSetup : inProfile
  const showTitle = !initialSetup
  return (
    <Form<Values>
      name={formName}
      initialValues={initialValues}
      enableReinitialize
      keepDirtyOnReinitialize
      onSubmit={submit}
    >
      <ProfileTextField
        title="FIRST NAME"
        showTitle={showTitle}
        name="firstName"
        validate={validators.firstName}
        normalize={iOSfoldToAscii}
        placeholder={getPlaceholder('Type your first name here', 'First Name')}
        icon={icon('user')}
        autoCapitalize="words"
        returnKeyType="next"
        onSubmitEditing={() => lastNameInput.current?.focus()}
      />
      <ProfileTextField
        title="LAST NAME"
        showTitle={showTitle}
        name="lastName"
        ref={lastNameInput}
        validate={validators.lastName}
        normalize={iOSfoldToAscii}
        placeholder={getPlaceholder('Type your last name here', 'Last Name')}
        icon={icon('user')}
        autoCapitalize="words"
        returnKeyType="next"
        onSubmitEditing={Keyboard.dismiss}
      />
      <ProfilePicker
        title="COUNTRY"
        showTitle={showTitle}
        name="country"
        validate={validators.country}
        itemValues={CountryOptions}
        icon={icon('map')}
        onValueChange={changeCountry}
      />
      <ProfilePicker
        title="CDL STATE/PROVINCE"
        showTitle={showTitle}
        name="state"
        validate={validators.state}
        itemValues={createStatePicker(CDLStateOptions[0].label, country)}
        icon={icon('map')}
      />
      <ProfileTextField
        title="DRIVER LICENSE NUMBER"
        showTitle={showTitle}
        name="licenseNumber"
        validate={validators.licenseNumber}
        normalize={iOSfoldToAscii}
        placeholder={getPlaceholder('Type your license number here', 'License Number')}
        icon={icon('wallet')}
        autoCorrect={false}
        returnKeyType="next"
        onSubmitEditing={() => phoneNumberInput.current?.focus()}
      />
      <ProfileTextField
        title="DRIVER PHONE NUMBER"
        showTitle={showTitle}
        name="phoneNumber"
        ref={phoneNumberInput}
        validate={validators.phoneNumber}
        normalize={toPhoneDigits}
        placeholder={getPlaceholder('Type your phone number here', 'Driver Phone Number')}
        icon={icon('phone')}
        keyboardType="phone-pad"
        returnKeyType={initialSetup ? 'done' : 'next'}
        onSubmitEditing={Keyboard.dismiss}
      />
      {!initialSetup && !driverInfo.isELogging && (
        <ProfileTextField
          title="DRIVER LOGIN/EMAIL"
          showTitle
          name="email"
          placeholder=""
          icon={icon('envelope')}
          editable={false}
        />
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

/** Returns the picture that the driver chose, until the saved record gets another one. */
function useAvatarPath({ avatarPath: saved }: User) {
  // Each choice is kept together with the saved path that it was made against. With 'a.jpg' saved
  // and 'b.jpg' chosen, the result is 'b.jpg'. Once the record itself says 'b.jpg' or anything
  // else new, the pair no longer matches and the saved path counts again. Removing the picture is
  // a choice as well: null stays null and doesn't fall back to the saved path.
  const [choice, setChoice] = useState({ saved, chosen: saved })
  // Compared while rendering, not in an effect, so no render shows a choice that has expired.
  const current = choice.saved === saved ? choice : { saved, chosen: saved }
  // `as const` makes this a pair; otherwise both elements would have the union of the two types.
  return [current.chosen, (chosen: string | null) => setChoice({ saved, chosen })] as const
}

/**
 * Runs on each render, so the form's starting values follow the record when it changes.
 */
function readValues(driver: User) {
  const { firstName, lastName, state, licenseNumber, phoneNumber, email } = driver
  // The record has no country of its own here, so it is looked up by the license state. A missing
  // or unknown state gives 'US'.
  const country = CDLStateOptions.find(({ value }) => value === state)?.country ?? 'US'
  return { firstName, lastName, country, state, licenseNumber, phoneNumber, email }
}

const icon = (name: SimpleLineIconName) => <SimpleLineIcon name={name} size={14 * scaleFactor} />

/** Values that the driver hasn't changed are always valid, because the office may allow more. */
const createValidators = (driver: User) => ({
  firstName: [required('First name is required.'), any([firstName(), equals(driver.firstName)])],
  lastName: [required('Last name is required.'), any([lastName(), equals(driver.lastName)])],
  country: [required('Must select a country.')],
  state: [required('Must select a CDL state.')],
  licenseNumber: [
    required('License number is required.'),
    any([licenseNumber(), equals(driver.licenseNumber)]),
  ],
  phoneNumber: [optional(any([phoneNumber(), equals(driver.phoneNumber)]))],
})
