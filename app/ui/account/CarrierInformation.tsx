/*
 * Puts the carrier record into one form and hands the edited values to the caller; nothing is
 * saved here. The names in `fields` tie the parts together: they select what is taken from the
 * record, shape `CarrierValues`, and match the `name` of each input. From the form, the values go
 * through `submit` to `onSubmit`. The same markup serves as an editor and as a display: with
 * `editable` false, the address inputs aren't rendered and the other controls are locked. While
 * editing, a chain of refs moves the focus from one text input to the next.
 */
import { Field, Form } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { pick } from 'app/core/pick'
import {
  carrierName,
  dotNumber,
  iOSfoldToAscii,
  phoneNumber,
  required,
  toPhoneDigits,
  zipcode,
} from 'app/models/forms/validators'
import type { Carrier } from 'app/models/ModelRegistry'
import { CarrierStateOptions, TimezoneOptions } from 'app/models/profile/ProfileOptions'
import { SimpleLineIcon, type SimpleLineIconName } from 'app/ui/components/GlyphIcons'
import { ShieldIcon } from 'app/ui/components/Icons'
import { DateTimeInput } from 'app/ui/forms/DateTimeInput'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { MultilineTextInput } from 'app/ui/forms/MultilineTextInput'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useRef } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import { ProfileField, ProfilePicker, ProfileTextField } from './ProfileField'

export interface CarrierInformationProps {
  formName?: string
  /**
   * Starting values come from here, limited to the keys in `fields`.
   */
  carrierInfo: Carrier
  /** True in onboarding, where the placeholders name the fields. */
  initialSetup: boolean
  /** If false, the address is hidden, too. */
  editable?: boolean
  /**
   * Whatever this returns goes back to `Form` unchanged.
   */
  onSubmit: (values: CarrierValues) => unknown
}

/**
 * Follows from `fields`, so a name added there is also accepted here. `Partial` means that a
 * receiver has to allow for missing keys.
 */
export type CarrierValues = Partial<Pick<Carrier, (typeof fields)[number]>>

/**
 * Each entry has to be a key of `Carrier` and needs an input with the same `name` below. Without
 * `as const` the element type would be plain `string`, and the `Pick` in `CarrierValues` wouldn't
 * compile.
 */
const fields = [
  'name',
  'streetAddress',
  'city',
  'state',
  'zipcode',
  'phoneNumber',
  'dotNumber',
  'timezone',
  'startTime',
] as const

const logger = getLogger('app.ui.components.CarrierInformation')

/** Shows the carrier's address and numbers, and when its log days start. */
export function CarrierInformation({
  formName = 'carrierInformation',
  carrierInfo,
  initialSetup,
  editable = false,
  onSubmit,
}: CarrierInformationProps) {
  // Each of these refs belongs to the input that gets the focus when the return key is pressed in
  // the text input before it. The first three inputs exist only while `editable` is true, so their
  // refs can be null, and the handlers use `?.` for that reason.
  const streetAddressInput = useRef<FieldHandle>(null)
  const cityInput = useRef<FieldHandle>(null)
  const zipcodeInput = useRef<FieldHandle>(null)
  const phoneNumberInput = useRef<FieldHandle>(null)
  const dotNumberInput = useRef<FieldHandle>(null)

  // Wraps `onSubmit` to trace the two values that decide when a log day starts. The result is
  // returned, not dropped, so that `Form` gets a promise if the caller returns one.
  const submit = (values: CarrierValues) => {
    logger.trace(`Timezone: ${values.timezone} Start time: ${values.startTime}`)
    return onSubmit(values)
  }

  // Chooses the hint for an empty input. For the carrier name, that is 'Carrier Name' in
  // onboarding, 'Type carrier name here' in the profile, and nothing in a form that can't be
  // edited.
  const getPlaceholder = (inProfile: string, inSetup: string) => {
    // Comes before the onboarding check, so a locked form never asks the driver to type.
    if (!editable) return ''
    return initialSetup ? inSetup : inProfile
  }
  // In onboarding the placeholders replace the titles. The start time is the exception: it shows
  // its title in both cases, because 'Select start time' doesn't say that a 24-hour period is
  // meant.
  const showTitle = !initialSetup
  // The return key goes from name to street, city, zipcode, phone and USDOT number, and then
  // closes the keyboard. It skips the state, which is a picker without a text cursor. A text input
  // added in between needs its own ref, and the input before it has to point there.
  return (
    <Form<CarrierValues>
      name={formName}
      initialValues={pick(carrierInfo, fields)}
      enableReinitialize
      keepDirtyOnReinitialize
      onSubmit={submit}
    >
      <ProfileTextField
        title="CARRIER NAME"
        showTitle={showTitle}
        name="name"
        validate={validators.name}
        normalize={iOSfoldToAscii}
        placeholder={getPlaceholder('Type carrier name here', 'Carrier Name')}
        icon={icon('briefcase')}
        editable={editable}
        autoCapitalize="words"
        returnKeyType="next"
        onSubmitEditing={() => streetAddressInput.current?.focus()}
      />
      {editable && (
        <>
          <ProfileField title="MAIN OFFICE STREET ADDRESS" showTitle={showTitle}>
            <Field
              name="streetAddress"
              component={MultilineTextInput}
              ref={streetAddressInput}
              validate={validators.streetAddress}
              normalize={iOSfoldToAscii}
              placeholder={getPlaceholder('Type street address here', 'Main Office Address')}
              autoCapitalize="words"
              returnKeyType="next"
              onSubmitEditing={() => cityInput.current?.focus()}
            />
          </ProfileField>
          <ProfileTextField
            title="CITY"
            showTitle={showTitle}
            name="city"
            ref={cityInput}
            validate={validators.city}
            normalize={iOSfoldToAscii}
            placeholder={getPlaceholder('Type city here', 'City')}
            icon={icon('location-pin')}
            autoCapitalize="words"
            returnKeyType="next"
            onSubmitEditing={() => zipcodeInput.current?.focus()}
          />
          <View style={styles.row}>
            <View style={styles.state}>
              <ProfilePicker
                title="STATE"
                showTitle={showTitle}
                name="state"
                validate={validators.state}
                itemValues={CarrierStateOptions}
                icon={icon('location-pin')}
              />
            </View>
            <View style={styles.zipcode}>
              <ProfileTextField
                title="ZIPCODE"
                showTitle={showTitle}
                name="zipcode"
                ref={zipcodeInput}
                validate={validators.zipcode}
                placeholder="Zipcode"
                keyboardType="numbers-and-punctuation"
                returnKeyType="next"
                onSubmitEditing={() => phoneNumberInput.current?.focus()}
              />
            </View>
          </View>
        </>
      )}
      <ProfileTextField
        title="PHONE NUMBER"
        showTitle={showTitle}
        name="phoneNumber"
        ref={phoneNumberInput}
        validate={validators.phoneNumber}
        normalize={toPhoneDigits}
        placeholder={getPlaceholder('Type phone number here', 'Carrier Office Phone Number')}
        icon={icon('phone')}
        editable={editable}
        keyboardType="phone-pad"
        returnKeyType="next"
        onSubmitEditing={() => dotNumberInput.current?.focus()}
      />
      <ProfileTextField
        title="USDOT NUMBER"
        showTitle={showTitle}
        name="dotNumber"
        ref={dotNumberInput}
        validate={validators.dotNumber}
        placeholder={getPlaceholder('Type USDOT number here', 'USDOT Number')}
        icon={<ShieldIcon width={16 * scaleFactor} height={16 * scaleFactor} />}
        iconColor={Colors.whiteColor}
        editable={editable}
        keyboardType="numeric"
        returnKeyType="next"
        onSubmitEditing={Keyboard.dismiss}
      />
      <ProfilePicker
        title="TIMEZONE"
        showTitle={showTitle}
        name="timezone"
        validate={validators.timezone}
        itemValues={TimezoneOptions}
        icon={icon('map')}
        enabled={editable}
      />
      <ProfileField title="24-HOUR PERIOD START TIME" showTitle>
        <Field
          name="startTime"
          component={DateTimeInput}
          mode="time"
          placeholder="Select start time"
          iconComponent={<View style={styles.clock}>{icon('clock')}</View>}
          customStyles={{ dateInput: styles.startTime }}
          disabled={!editable}
        />
      </ProfileField>
      <FormErrors />
    </Form>
  )
}

/**
 * Gives the icons of these fields one size and color. It is declared below the component but
 * called only while rendering, when the whole module has been evaluated.
 */
const icon = (name: SimpleLineIconName) => (
  <SimpleLineIcon name={name} size={14 * scaleFactor} color={Colors.offWhiteColor} />
)

/**
 * Built once, so every render passes the same arrays. The phone number has two checks, one for a
 * missing value with its own message and one for the format. Name, zipcode and USDOT number leave
 * it to their single check whether an empty value passes. The start time has no entry here. The
 * address checks are attached only while the address inputs are rendered.
 */
const validators = {
  name: [carrierName()],
  streetAddress: [required('Carrier main office street address is required.')],
  city: [required('Carrier main office city name is required.')],
  state: [required('Must select a state.')],
  zipcode: [zipcode()],
  phoneNumber: [required('Carrier office phone number is required.'), phoneNumber()],
  dotNumber: [dotNumber()],
  timezone: [required('Must select a timezone.')],
}

/**
 * State and zipcode share what the gap leaves over, two parts to one: in a row 310 wide, 300
 * remain after the gap of 10, so the state gets 200 and the zipcode 100.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 },
  state: { flex: 2 },
  zipcode: { flex: 1 },
  clock: { width: 32, alignItems: 'center' },
  startTime: { height: 38 * scaleFactor },
})
