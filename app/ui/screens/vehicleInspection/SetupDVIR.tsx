/*
 * Collects the time, place, vehicle and odometer reading of an inspection, both for a new report
 * and for one being edited. Initial values are taken from the store once, and the form then holds
 * what the driver types. Meanwhile `useTruck` copies the inspected vehicle to the working report
 * and adjusts the odometer field when the truck changes. On submit, `save` combines the form
 * values with the vehicle and coordinates from the store, updates the working report and moves on.
 * An active trip task can lock fields and changes what cancelling does.
 */
import { cancelActiveTask } from 'app/actions/tripWorkflow'
import {
  refreshActiveDVIRList,
  setUpWorkingDVIR,
  updateWorkingDVIR,
} from 'app/actions/vehicleInspection'
import { describeError } from 'app/core/errors'
import { changeFieldValue, Field, Form, getFormValues } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import {
  geoLocation,
  iOSfoldToAscii,
  nonNegativeNumber,
  required,
} from 'app/models/forms/validators'
import { getLockedFields } from 'app/models/vehicleInspection/lockedFields'
import { readOdometer } from 'app/models/vehicleInspection/odometer'
import type { State } from 'app/types'
import { cancelButton, continueButton } from 'app/ui/components/headerButtons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { controlStyles } from 'app/ui/screens/shared/pagedForm/styles'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { VehicleField } from 'app/ui/screens/shared/VehicleField'
import { useEffect, useRef, useState } from 'react'
import { Keyboard, Text } from 'react-native'
import { useStore } from 'react-redux'
import { InspectionProgress } from './InspectionProgress'
import { InspectionTimeFields } from './InspectionTimeFields'
import { carrierIcon, odometerIcon, placeIcon } from './icons'
import { ShownValue } from './ShownValue'
import {
  getFirstPlace,
  getInitialValues,
  getInspectedVehicle,
  getOdometer,
  getPlace,
  getTimezone,
  getTruckKey,
  type SetupValues,
} from './setupValues'
import { getWorking } from './useWorkingDVIR'

const logger = getLogger('app.ui.screens.vehicleInspection.SetupDVIR')

interface SetupDVIRProps {
  onCancel: () => unknown
  onVehicle: () => unknown
  onContinue: () => unknown
}

/**
 * Asks when, where and on which truck the inspection takes place. A connected truck provides all of
 * that.
 */
export function SetupDVIR({ onCancel, onVehicle, onContinue }: SetupDVIRProps) {
  // Handlers read this store when they run, whereas the selectors below give the values of the
  // latest render.
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  // Remember this, because the driver may edit other reports before returning here.
  const [isNew] = useState(() => store.getState().wizard.vehicleInspection?.workingDVIRIsNew)
  // Form values are looked up by this name, so a new report and an edited one don't share their
  // input.
  const form = isNew ? 'newDVIRInfo' : 'editDVIRInfo'
  // Evaluated on the first render only. The locks below depend on what was filled in at the start,
  // so later store changes must not alter these values.
  const [initialValues] = useState(() => getInitialValues(store.getState()))
  // Kept for `save`, which needs the coordinates that belong to the initial location text even if
  // the current place has changed since.
  const [firstPlace] = useState(() => getFirstPlace(store.getState()))
  const powerUnitNumber = useAppSelector(
    state => getInspectedVehicle(state)?.cmvPowerUnitNumber ?? null,
  )
  // Separate from the number above, because a vehicle without a power unit number still counts as
  // chosen. The continue button is disabled until there is a vehicle.
  const hasVehicle = useAppSelector(state => Boolean(getInspectedVehicle(state)))
  const truck = useAppSelector(getTruckKey)
  const [firstTruck] = useState(truck)
  // The carrier of the working report wins over the current one.
  const carrierName = useAppSelector(state => (getWorking(state).carrier ?? state.carrier)?.name)
  const timezone = useAppSelector(getTimezone)
  const eldLocation = useAppSelector(state => state.eld.locationDescription)
  const task = useAppSelector(state => state.tripWorkflow.activeForm?.dvir)
  const locked = getLockedFields(task)
  // A locked field that started out empty stays editable. Otherwise the driver could never satisfy
  // the required validator and would be stuck here.
  const isPlaceLocked = locked.has('location') && Boolean(initialValues.locationDescription)
  // The trip only locks the odometer reading of the first truck.
  const isOdometerLocked =
    locked.has('odometer') && Boolean(initialValues.vehicleOdometer) && truck === firstTruck
  // Lets the "next" key of the location field move the focus to the odometer field.
  const odometer = useRef<FieldHandle>(null)
  const submit = useSubmit(form)
  useTruck(form)

  // Coordinates are stored only if the submitted text exactly equals the description of a known
  // place. If the driver changes "Dallas, TX" to "Dallas, TX yard" and neither place has that
  // text, latitude and longitude become null, so that they don't contradict the text.
  const save = ({ time, locationDescription, vehicleOdometer }: SetupValues) => {
    logger.debug(
      `inspected at ${time}, location="${locationDescription}", cmv=${powerUnitNumber}, odometer=${vehicleOdometer}`,
    )
    const state = store.getState()
    // The initial place comes first, so its coordinates win if both places have the same
    // description.
    const places = [firstPlace, getPlace(state)]
    const place = places.find(place => place.locationDescription === locationDescription)
    // The time is cut to whole seconds. 10:15:42.900 becomes 10:15:42, whereas rounding to the
    // nearest second would give 10:15:43, which is later than the time entered.
    dispatch(
      setUpWorkingDVIR({
        vehicle: getInspectedVehicle(state),
        inspectedAt: time.round({ smallestUnit: 'second', roundingMode: 'floor' }),
        latitude: place?.latitude ?? null,
        longitude: place?.longitude ?? null,
        locationDescription,
        vehicleOdometer: readOdometer(vehicleOdometer),
      }),
    )
    onContinue()
  }

  // A new report that belongs to a trip task cancels that task, and the screen stays open if this
  // rejects. A new report without a task refreshes the active list, and a failure there is only
  // logged. An edited report needs neither and leaves at once.
  const cancel = async () => {
    if (isNew && task) await dispatch(cancelActiveTask())
    else if (isNew) {
      await dispatch(refreshActiveDVIRList(store.getState().vehicle)).catch(error =>
        logger.warn(`refresh failed with error=${describeError(error)}`),
      )
    }
    return onCancel()
  }

  return (
    <FormScreen
      header={{
        left: cancelButton(cancel),
        title: isNew ? 'SET UP\nDVIR' : 'EDIT DVIR',
        right: continueButton(submit, { disabled: !hasVehicle }),
      }}
    >
      <InspectionProgress step={1} />
      <Text style={screenStyles.text}>
        We have already added some of the information you need for your DVIR, please double check
        these inputs because they will show up on your official report.
      </Text>
      <ShownValue title="CARRIER" value={carrierName} icon={carrierIcon} />
      <TitledBlock title="VEHICLE">
        <VehicleField
          powerUnitNumber={powerUnitNumber}
          isConnected={false}
          disabled={!isNew || (locked.has('vehicle') && Boolean(firstTruck))}
          viewStyle={controlStyles.control}
          onPress={onVehicle}
        />
      </TitledBlock>
      <Form name={form} initialValues={initialValues} onSubmit={save}>
        <InspectionTimeFields timezone={timezone} disabled={locked.has('time')} />
        <TitledBlock title="LOCATION">
          <Field
            name="locationDescription"
            component={TextInputWithIcon}
            validate={validateLocation}
            normalize={iOSfoldToAscii}
            placeholder="Type location of inspection here"
            autoCapitalize="words"
            returnKeyType="next"
            editable={!isPlaceLocked}
            icon={placeIcon}
            iconLabel="Use the current location"
            onIconPress={
              eldLocation && !isPlaceLocked
                ? () => dispatch(changeFieldValue(form, 'locationDescription', eldLocation))
                : undefined
            }
            viewStyle={controlStyles.control}
            onSubmitEditing={() => odometer.current?.focus()}
          />
        </TitledBlock>
        <TitledBlock title="ODOMETER">
          <Field
            name="vehicleOdometer"
            component={TextInputWithIcon}
            ref={odometer}
            validate={validateOdometer}
            placeholder="Type odometer value here"
            keyboardType="numeric"
            editable={!isOdometerLocked}
            icon={odometerIcon}
            viewStyle={controlStyles.control}
            onSubmitEditing={Keyboard.dismiss}
          />
        </TitledBlock>
        <FormErrors />
      </Form>
    </FormScreen>
  )
}

/**
 * Keeps the inspected truck, even if it disconnects. If the driver picks another truck, its own
 * odometer reading replaces the previous one.
 */
function useTruck(form: string) {
  // The effect reads the store directly, so it needs to run again only when the truck or the form
  // changes and not on every update of the state.
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const truck = useAppSelector(getTruckKey)
  // Starts with the truck of the first render. The first run of the effect therefore updates the
  // working report but leaves the initial odometer value alone.
  const last = useRef(truck)
  useEffect(() => {
    // The truck's module disconnects when the driver turns off the engine to walk around the truck.
    dispatch(updateWorkingDVIR({ vehicle: getInspectedVehicle(store.getState()) }))
    // Without a change of truck, the reading that the driver may have typed must stay.
    if (truck === last.current) return
    const { vehicleOdometer } = getFormValues<SetupValues>(store.getState(), form)
    // Going from one truck to another replaces the reading, since the old one belongs to the
    // previous truck. If there was no truck before, a reading of 120500 that the driver has typed
    // is kept, and only an empty field gets filled.
    if (last.current || !vehicleOdometer) {
      dispatch(changeFieldValue(form, 'vehicleOdometer', getOdometer(store.getState())))
    }
    // Set even if the typed reading was kept, so that the next change of truck does replace it.
    last.current = truck
  }, [dispatch, form, store, truck])
}

/**
 * Created once outside of the component, so the fields get the same validators on every render.
 */
const validateLocation = [required('Location is required.'), geoLocation()]
const validateOdometer = [
  required('Odometer value is required.'),
  nonNegativeNumber('Odometer value must be a non-negative number.'),
]
