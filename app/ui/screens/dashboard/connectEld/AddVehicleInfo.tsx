/*
 * Collects a VIN and a power unit number in one form that has two modes. In search mode it shows
 * the vehicle chosen in the vehicle search, read-only; in typing mode it shows editable fields.
 * `isSearching` selects the mode, and `confirm` uses it to decide where the submitted values come
 * from. The search itself happens elsewhere: `onVehicle` opens it, and the result comes back as
 * `selectedVehicle`.
 */
import { Field, Form } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import {
  cmvPowerUnitNumber as cmvPowerUnitNumberRules,
  iOSfoldToAscii,
  required,
  vinNumber,
} from 'app/models/forms/validators'
import type { Vehicle } from 'app/models/ModelRegistry'
import { Button } from 'app/ui/components/Button'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { TruckIcon } from 'app/ui/components/Icons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useSubmit } from 'app/ui/forms/useSubmit'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { Text } from 'react-native'

const logger = getLogger('app.ui.screens.dashboard.AddVehicleInfo')

export interface VehicleValues {
  /** If missing, the module's own VIN is used. */
  vinInput?: string | null
  cmvPowerUnitNumber?: string | null
}

interface AddVehicleInfoProps {
  /**
   * Names the form for both `Form` and `useSubmit`. The two have to match for the UPDATE button to
   * submit this form.
   */
  formName?: string
  /** The VIN that the module reports. Empty if it doesn't know the VIN. */
  vin?: string
  /** Chosen in the vehicle search. */
  selectedVehicle: Vehicle | null
  onBack: () => unknown
  onVehicle: () => unknown
  onSubmit: (values: VehicleValues) => unknown
}

/** Asks which truck the module is in. The driver picks it from the fleet or types it in. */
export function AddVehicleInfo({
  formName = 'vehicleInformation',
  vin = '',
  selectedVehicle,
  onBack,
  onVehicle,
  onSubmit,
}: AddVehicleInfoProps) {
  // Starts with the search only if the module reported no VIN. This is just the initial mode, so a
  // later change of `vin` doesn't switch it.
  const [isSearching, setSearching] = useState(vin === '')
  // Kept in state so that the form gets the same object on each render. A `vin` that arrives later
  // doesn't change it.
  const [initialValues] = useState({ vinInput: vin, cmvPowerUnitNumber: '' })
  const submit = useSubmit(formName)
  // A vehicle without a VIN counts as not found, which keeps UPDATE disabled in search mode.
  const found = selectedVehicle?.vin ? selectedVehicle : null

  // Switches the mode first, so that the chosen vehicle is displayed when the driver returns, even
  // after typing had been selected.
  const search = () => {
    setSearching(true)
    return onVehicle()
  }

  // In search mode, the values come from the found vehicle and the form's own values are ignored.
  // In typing mode, `vinInput` is left out if the module reported a VIN. So with a reported VIN
  // and a typed number "12", the result is only `{ cmvPowerUnitNumber: '12' }`, while without one
  // it also holds the typed VIN.
  const confirm = ({ vinInput, cmvPowerUnitNumber }: VehicleValues) => {
    const typed = vin ? { cmvPowerUnitNumber } : { vinInput, cmvPowerUnitNumber }
    const values = isSearching
      ? { vinInput: found?.vin, cmvPowerUnitNumber: found?.cmvPowerUnitNumber }
      : typed
    logger.debug(
      `Submitting vehicle vin ${values.vinInput}, power unit number ${values.cmvPowerUnitNumber}`,
    )
    return onSubmit(values)
  }

  return (
    <FormScreen
      header={{
        left: backButton(onBack),
        title: 'CONFIRM\nVEHICLE INFO',
        right: doneButton('UPDATE', submit, { disabled: isSearching && !found }),
      }}
    >
      <Text style={screenStyles.text}>
        We need to confirm some vehicle information for your trip.
      </Text>
      <Text style={screenStyles.text}>{describeTask(isSearching, found !== null)}</Text>
      {isSearching && (
        <Button
          text="ENTER VEHICLE INFO DIRECTLY"
          width={240 * scaleFactor}
          onPress={() => setSearching(false)}
        />
      )}
      {!isSearching && vin === '' && <Button text="SEARCH FOR VEHICLE" onPress={search} />}
      <Form name={formName} initialValues={initialValues} onSubmit={confirm}>
        {isSearching ? (
          <FoundVehicle vehicle={found} onPress={search} />
        ) : (
          <TypedVehicle hasVin={vin !== ''} onEnd={submit} />
        )}
        <FormErrors />
      </Form>
    </FormScreen>
  )
}

/**
 * The VIN field is read-only and serves as a button that opens the search. Its label reads "none"
 * until a vehicle is found, since the placeholder isn't part of the label.
 */
function FoundVehicle({ vehicle, onPress }: { vehicle: Vehicle | null; onPress: PressAction }) {
  return (
    <>
      <TitledBlock title="CMV VIN">
        <TouchableOpacity aria-label={`CMV VIN: ${vehicle?.vin ?? 'none'}`} onPress={onPress}>
          <TextInputWithIcon
            {...readOnly}
            placeholder="Click to search for vehicle"
            value={vehicle?.vin ?? ''}
          />
        </TouchableOpacity>
      </TitledBlock>
      <TitledBlock title="CMV POWER UNIT NUMBER">
        <TextInputWithIcon {...readOnly} placeholder="" value={vehicle?.cmvPowerUnitNumber ?? ''} />
      </TitledBlock>
    </>
  )
}

/** Lets the driver type in the truck. A VIN that the module has reported can't be changed. */
function TypedVehicle({ hasVin, onEnd }: { hasVin: boolean; onEnd: () => unknown }) {
  // Lets the keyboard's "next" key move from the VIN to the number, where "done" submits the form
  // through `onEnd`.
  const numberField = useRef<FieldHandle>(null)
  return (
    <>
      <TitledBlock title="CMV VIN">
        <Field
          name="vinInput"
          component={TextInputWithIcon}
          validate={validateVin}
          normalize={toUpperCase}
          icon={truckIcon}
          placeholder="Enter VIN here"
          autoCapitalize="characters"
          autoCorrect={false}
          editable={!hasVin}
          returnKeyType="next"
          onSubmitEditing={() => numberField.current?.focus()}
        />
      </TitledBlock>
      <TitledBlock title="CMV POWER UNIT NUMBER">
        <Field
          ref={numberField}
          name="cmvPowerUnitNumber"
          component={TextInputWithIcon}
          validate={validateNumber}
          normalize={iOSfoldToAscii}
          icon={truckIcon}
          placeholder="Enter power unit number here"
          returnKeyType="done"
          onSubmitEditing={onEnd}
        />
      </TitledBlock>
    </>
  )
}

/**
 * `hasFound` only matters in search mode. The text about the failed VIN retrieval fits there
 * because that mode starts when the module reported none.
 */
function describeTask(isSearching: boolean, hasFound: boolean) {
  if (!isSearching) return 'Please enter your vehicle information below.'
  return hasFound
    ? 'Please verify the vehicle information below from your search. Click the "CMV VIN" field to search again.'
    : 'The ELD Device failed to retrieve the VIN from the vehicle. Please click the "CMV VIN" field below to search for a vehicle from your fleet.'
}

/**
 * The rules are created once, outside the component, so the fields get the same arrays on each
 * render.
 */
const validateVin = [required('CMV VIN is required.'), vinNumber()]
// Modules report the VIN in capitals, and it has to match the one that the driver typed in.
const toUpperCase = (vin: unknown) => String(vin).toUpperCase()
const validateNumber = [required('CMV power unit number is required.'), cmvPowerUnitNumberRules()]

const truckIcon = <TruckIcon />
/**
 * Shared by both fields of `FoundVehicle`. They aren't connected to the form, so their values come
 * straight from the vehicle.
 */
const readOnly = { icon: truckIcon, editable: false, changeStyleIfDisabled: false } as const
