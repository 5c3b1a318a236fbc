/*
 * Collects a duty status, a vehicle, a location and notes, and records them as the driver's new
 * status. UPDATE submits the form, and after validation the handler checks the vehicle, then the
 * location, and only then records the status and leaves through onUpdate. The chosen status lives
 * in useStatusChoice, outside the form, and an effect copies its use type into the form for the
 * notes validator. A location from the ELD fills and locks the field; without one, the driver
 * types it or the phone finds it.
 */
import { findVehicle } from 'app/actions/dailyLog'
import { recordStatus, waitForLocation } from 'app/actions/eld'
import { mayUseLocation } from 'app/actions/permissions'
import { changeFieldValue, Field, Form, type Validator } from 'app/core/forms'
import { geoLocation, iOSfoldToAscii, notes, optionalNotes } from 'app/models/forms/validators'
import { SelectedVehicleTypes } from 'app/models/log/dailyLogConstants'
import { EventCode } from 'app/models/log/eldEventCodes'
import type { State } from 'app/types'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { MultilineTextInput } from 'app/ui/forms/MultilineTextInput'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { VehicleField } from 'app/ui/screens/shared/VehicleField'
import { scaleFactor } from 'app/ui/theme'
import { useEffect, useRef, useState } from 'react'
import type { ScrollView } from 'react-native'
import { useStore } from 'react-redux'
import { DutyStatusChoice } from './DutyStatusChoice'
import { useStatusChoice } from './useStatusChoice'

/**
 * Shared by the form, its submit hook and the effects that write into its fields. A different name
 * in one of them would cut it off from the others.
 */
const FORM = 'changeDutyStatusForm'

const VEHICLE_MISSING =
  'A vehicle is required to change the duty status. Click the VEHICLE field to select an existing vehicle. If there is no existing vehicle yet, go back to the dashboard screen and connect a vehicle to the app via the ELD device to add one.'

interface Values {
  location: string
  notes: string
}

interface ChangeStatusProps {
  onBack: () => unknown
  onUpdate: () => unknown
  onVehicle: () => unknown
}

/** Lets the driver change the duty status, and start or end personal conveyance and yard moves. */
export function ChangeStatus({ onBack, onUpdate, onVehicle }: ChangeStatusProps) {
  // Lets record read the state at the moment of submitting, while the selectors below give the
  // values of the last render.
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const eldLocation = useAppSelector(state => state.eld.locationDescription)
  const mayLocate = useAppSelector(mayUseLocation)
  const powerUnitNumber = useAppSelector(state => findVehicle(state).powerUnitNumber)
  const vehicleType = useAppSelector(state => findVehicle(state).vehicleType)
  // Fixed at the first render. Later ELD locations arrive through the effect below, so the initial
  // values don't change under notes that the driver is typing.
  const [initialValues] = useState({ location: eldLocation ?? '', notes: '' })
  const [isVehicleMissing, setVehicleMissing] = useState(false)
  const scroll = useRef<ScrollView>(null)
  const notesField = useRef<FieldHandle>(null)

  const { status, recorded, isRefused, choose, refuse } = useStatusChoice()

  // A location that arrives while the screen is open replaces what the driver typed. If it goes
  // back to null, the last text stays in the field, which becomes editable again.
  useEffect(() => {
    if (eldLocation !== null) dispatch(changeFieldValue(FORM, 'location', eldLocation))
  }, [dispatch, eldLocation])
  // There is no input for useType, but validateNotes needs it among the form's values. Without
  // this copy it couldn't tell a yard move from a normal status.
  useEffect(() => {
    dispatch(changeFieldValue(FORM, 'useType', status.useType))
  }, [dispatch, status.useType])

  const submit = useSubmit(FORM)

  // A falsy result means that the submit didn't succeed, for example because required notes are
  // missing. The status choice is then told about the refusal.
  const update = async () => {
    if (!(await submit())) refuse()
  }

  const record = async ({ location, notes }: Values) => {
    // Checked before the location, so the driver doesn't wait for a position that couldn't be used
    // without a vehicle.
    if (findVehicle(store.getState()).powerUnitNumber === null) {
      refuse()
      return setVehicleMissing(true)
    }
    // Null means that the ELD supplies the location, and an empty string means that the driver
    // left the field blank. The next line waits for the phone's location only in the second case.
    const typedLocation = eldLocation === null ? location : null
    if (typedLocation === '' && !(await dispatch(waitForLocation()))) return refuse()
    // A blank field is passed as null, just like an ELD location, so recordStatus gets a text only
    // if the driver typed one. If recording rejects, onUpdate isn't reached and the screen stays
    // open.
    await dispatch(recordStatus(status, notes, typedLocation || null))
    onUpdate()
  }

  return (
    <FormScreen
      header={{
        left: backButton(onBack),
        title: 'CHANGE DUTY\nSTATUS',
        right: doneButton('UPDATE', update),
      }}
      bodyRef={scroll}
    >
      <TitledBlock title="SELECT DUTY STATUS" titleMarginBottom={6 * scaleFactor}>
        <DutyStatusChoice
          status={status}
          recorded={recorded}
          isRefused={isRefused}
          onChoose={choose}
        />
      </TitledBlock>
      <TitledBlock title="VEHICLE">
        <VehicleField
          powerUnitNumber={powerUnitNumber}
          isConnected={vehicleType === SelectedVehicleTypes.Connected}
          onPress={onVehicle}
        />
      </TitledBlock>
      <Form name={FORM} initialValues={initialValues} onSubmit={record}>
        <TitledBlock title="CURRENT LOCATION">
          <Field
            name="location"
            component={TextInputWithIcon}
            validate={
              eldLocation !== null ? none : mayLocate ? validateOptionalLocation : validateLocation
            }
            normalize={iOSfoldToAscii}
            placeholder="Enter Your Location"
            autoCapitalize="words"
            returnKeyType="next"
            editable={eldLocation === null}
            onSubmitEditing={() => {
              // The keyboard's next key goes on to the notes, and the scroll brings that lower
              // field into view.
              notesField.current?.focus()
              scroll.current?.scrollToEnd()
            }}
          />
        </TitledBlock>
        <TitledBlock title="NOTES">
          <Field
            name="notes"
            component={MultilineTextInput}
            ref={notesField}
            validate={validateNotes}
            normalize={iOSfoldToAscii}
            placeholder="Type something here..."
          />
        </TitledBlock>
        <FormErrors />
      </Form>
      <ErrorModal
        visible={isVehicleMissing}
        errorText={VEHICLE_MISSING}
        onButtonPress={() => setVehicleMissing(false)}
      />
    </FormScreen>
  )
}

/**
 * For a location from the ELD, which the driver can't edit and so couldn't correct. The stricter
 * validateLocation applies when the phone may not use its location, because a blank field would
 * then have no other source.
 */
const none: readonly Validator[] = []
const validateLocation = [geoLocation()]
/** Allows an empty field, because the phone may still find its location. */
const validateOptionalLocation: readonly Validator[] = [
  (value, values) => (value ? validateLocation[0](value, values) : undefined),
]
/**
 * Both validators are built once, and validateNotes picks one at each call. Any use type other
 * than Normal, even one not set yet, gets the validator that requires notes.
 */
const [validateNormal, validateSpecial] = [optionalNotes(), notes()]

/** Requires notes for personal conveyance and yard moves. */
const validateNotes: readonly Validator[] = [
  (value, values) =>
    (values.useType === EventCode.UseTypeChange.Normal ? validateNormal : validateSpecial)(
      value,
      values,
    ),
]
