/*
 * Shows the header of a log as a form and records it on submitting. Shipping information, trailers
 * and the sleeper berth setting are form values, whereas the co-driver is kept in the wizard's
 * state and joins them only in `save`. From there, the berth setting goes to the profile and the
 * rest to the log. `onConfirm` follows only if no locked field stood in the way.
 */
import { saveTripHeader } from 'app/actions/dailyLog'
import { updateProfile } from 'app/actions/profile'
import { Field, Form, type FormValues, type Validator } from 'app/core/forms'
import {
  ascii,
  iOSfoldToAscii,
  optional,
  required,
  shippingDocNumber,
} from 'app/models/forms/validators'
import { describeLock } from 'app/models/log/describeLock'
import { splitTrailers } from 'app/models/log/tripHeader'
import type { DailyLog } from 'app/models/ModelRegistry'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useState } from 'react'
import { CoDriverField } from './CoDriverField'
import { ReadOnlyField } from './ReadOnlyField'
import { SectionTitle } from './SectionTitle'
import { SwitchRow } from './SwitchRow'
import { getTrailerValues, readTrailers, TrailerFields } from './TrailerFields'

/**
 * Connects the form with `useSubmit`. `TripHeaderScreen` uses the same name for its CONFIRM
 * button, which lies outside the form.
 */
export const TRIP_FORM = 'tripInformation'

export interface TripInformationProps {
  log: DailyLog
  editable?: boolean
  /** True to ask whether the driver splits the sleeper berth period, which is a profile setting. */
  asksForSplitBerth?: boolean
  onAddCoDriver: () => unknown
  /** Called after everything has been recorded. */
  onConfirm: () => unknown
}

/**
 * The trailer numbers have no keys here, since their names depend on how many there are.
 * `FormValues` covers them.
 */
interface Values extends FormValues {
  shippingInfo: string
  /**
   * Missing if the form doesn't ask for it.
   */
  splitBerthEnabled?: boolean
}

/** Lets the driver fill in the header of a log, and records what was changed. */
export function TripInformation({
  log,
  editable = true,
  asksForSplitBerth = false,
  onAddCoDriver,
  onConfirm,
}: TripInformationProps) {
  const dispatch = useAppDispatch()
  const coDriver = useAppSelector(state => state.wizard.coDriverInformation?.coDriver ?? null)
  // Drivers without a backend account have no office that requires a document number.
  const isELogging = useAppSelector(state => state.user?.isELogging ?? false)
  const { prompt, showNotice } = useNotice()
  // A log without a driver counts as false, so that `save` compares two booleans.
  const splitsBerth = Boolean(log.driver?.splitBerthEnabled)
  // Taken once, when the form opens. Later changes to the log don't produce new initial values
  // while the driver is filling in the form.
  const [initialValues] = useState(() => ({
    shippingInfo: log.shippingInfo,
    splitBerthEnabled: splitsBerth,
    ...getTrailerValues(splitTrailers(log.trailerInfo)),
  }))
  const submit = useSubmit(TRIP_FORM)

  // An absent berth setting falls back to the current one, so it counts as unchanged. The
  // remaining `values` are where `readTrailers` looks for the trailer numbers.
  const save = async ({ shippingInfo, splitBerthEnabled = splitsBerth, ...values }: Values) => {
    // The profile is updated only if the answer differs. This is awaited first, so if it throws,
    // neither the header is saved nor `onConfirm` called.
    if (splitBerthEnabled !== splitsBerth) await dispatch(updateProfile({ splitBerthEnabled }))
    const header = { shippingInfo, trailers: readTrailers(values), coDriver }
    // The result names a locked field that prevented saving, and is empty on success.
    const locked = await dispatch(saveTripHeader(log.date, header))
    // Leaves the form open with an explanation, because `onConfirm` isn't reached.
    if (locked) return showNotice({ text: describeLock(locked) })
    return onConfirm()
  }

  return (
    <Form<Values> name={TRIP_FORM} initialValues={initialValues} onSubmit={save}>
      <SectionTitle text="CO-DRIVER" />
      <CoDriverField log={log} recordButton="CONFIRM" onAddCoDriver={onAddCoDriver} />
      <SectionTitle text="VEHICLE INFORMATION" />
      {isELogging && (
        <>
          <ReadOnlyField
            title="CMV POWER UNIT NUMBER"
            value={log.currentVehicle?.vehiclePowerUnitNumber}
          />
          <ReadOnlyField title="CMV VIN" value={log.currentVehicle?.vehicleVin} />
        </>
      )}
      <TitledBlock
        title={`SHIPPING DOCUMENT NUMBER${isELogging ? '/SHIPPING INFORMATION' : ''}`}
        titleMarginBottom={3}
      >
        <Field
          name="shippingInfo"
          component={TextInputWithIcon}
          validate={isELogging ? validateAnyShipping : validateShipping}
          normalize={iOSfoldToAscii}
          placeholder={
            isELogging ? 'Type shipping doc # or info here' : 'Type shipping document number here'
          }
          autoCorrect={false}
          editable={editable}
          onSubmitEditing={submit}
        />
      </TitledBlock>
      <TrailerFields trailers={splitTrailers(log.trailerInfo)} />
      {asksForSplitBerth && (
        <>
          <SectionTitle text="SPLIT SLEEPER BERTH" />
          <Field name="splitBerthEnabled" component={SwitchRow} title="Use split sleeper berth?" />
        </>
      )}
      <FormErrors />
      {prompt}
    </Form>
  )
}

/**
 * Applies if `isELogging` is false. The field can't stay empty, and its text has to be a valid
 * document number.
 */
const validateShipping: readonly Validator[] = [
  required('Shipping document number is required.'),
  shippingDocNumber(),
]
/**
 * Applies if `isELogging` is true. The field may stay empty or hold any ASCII text, since it also
 * takes general shipping information.
 */
const validateAnyShipping: readonly Validator[] = [
  optional(ascii('Shipping information must contain ascii characters only.')),
]
