/*
 * Lets the driver check and complete the log's header, then writes it to the log and completes the
 * active trip task, in that order. The outer component owns the CANCEL and SUBMIT buttons and
 * mounts the form only when there is a log for today. The form fixes its starting values when it
 * mounts, from a kept draft if there is one and otherwise from the log, while the log it saves to
 * keeps following the store. On unmount, it hands its entries back to the store for the next
 * mount. If the log is locked, saving stops there and neither the task nor the screen moves on.
 */
import { saveTripHeader } from 'app/actions/dailyLog'
import { cancelActiveTask, completeTripConfigTask } from 'app/actions/tripWorkflow'
import { Field, Form, type FormValues, getFormState, type Validator } from 'app/core/forms'
import { pick } from 'app/core/pick'
import { iOSfoldToAscii, required, shippingDocNumber } from 'app/models/forms/validators'
import { describeLock } from 'app/models/log/describeLock'
import { joinTrailers, splitTrailers, type TripHeader } from 'app/models/log/tripHeader'
import type { DailyLog } from 'app/models/ModelRegistry'
import type { TripWorkflowTripConfig } from 'app/models/tripWorkflow/TripWorkflowTask'
import { buildTripConfigResponses } from 'app/models/tripWorkflow/taskResponses'
import type { State } from 'app/types'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { taskActions } from 'app/ui/screens/shared/pagedForm/formActions'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { TaskProgress } from 'app/ui/screens/shared/TaskProgress'
import {
  CoDriverField,
  getTrailerValues,
  ReadOnlyField,
  readTrailers,
  SectionTitle,
  TrailerFields,
} from 'app/ui/screens/shared/tripInformation'
import { useEffectEvent, useLayoutEffect, useState } from 'react'
import { Keyboard, Text } from 'react-native'
import { useStore } from 'react-redux'

/**
 * The SUBMIT button sits outside the Form and reaches it only by this name. The draft is read from
 * the form state under the same name.
 */
const FORM = 'TripConfigurationForm'

interface WorkflowTripConfigurationProps {
  onCancel: () => unknown
  onSubmit: () => unknown
  onAddCoDriver: () => unknown
}

/** Asks the driver to confirm the parts of the log's header that a trip needs. */
export function WorkflowTripConfiguration({ onCancel, ...exits }: WorkflowTripConfigurationProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  // This is a new log once the carrier's next day starts.
  const log = useAppSelector(state => state.dailyLogs.today)
  // Leaves only after the cancel action has finished, so the next screen doesn't find the task
  // still being canceled.
  const cancel = async () => {
    await dispatch(cancelActiveTask())
    return onCancel()
  }
  return (
    <FormScreen
      header={{
        left: cancelButton(cancel),
        title: 'TRIP\nCONFIGURATION',
        right: doneButton('SUBMIT', submit),
      }}
    >
      <TaskProgress icon="configuration" step={1} steps={1} />
      <Text style={screenStyles.text}>
        Please enter or confirm some details for your upcoming trip.
      </Text>
      {log && <HeaderForm log={log} {...exits} />}
    </FormScreen>
  )
}

/**
 * The log can't be missing here, because the parent renders the form only when it has one.
 */
type HeaderFormProps = Omit<WorkflowTripConfigurationProps, 'onCancel'> & { log: DailyLog }

function HeaderForm({ log, onSubmit, onAddCoDriver }: HeaderFormProps) {
  const dispatch = useAppDispatch()
  const { getState } = useStore<State>()
  const { prompt, showNotice } = useNotice()
  // The log from when the driver opened the screen. Changes are compared with it.
  const [firstLog] = useState(log)
  // Read once, without a subscription. The draft is later kept for this same task, even if another
  // one has become active by then.
  const [task] = useState(() => getState().tripWorkflow.activeForm)
  // A draft replaces the log's values as a whole. The reset fields aren't emptied a second time,
  // so what the driver already typed into them stays.
  const [initial] = useState(
    () => (task?.answers?.values as TripHeader | undefined) ?? emptyFields(log, task?.tripConfig),
  )
  // The form needs one value per trailer field, so the list is spread out here and readTrailers
  // collects it again. The co-driver isn't a form value at all.
  const [initialValues] = useState(() => ({
    shippingInfo: initial.shippingInfo,
    ...getTrailerValues(initial.trailers),
  }))
  // The co-driver's choice lives in the wizard state. If nothing is set there, null is saved,
  // which clears the co-driver in the log.
  const coDriver = useAppSelector(state => state.wizard.coDriverInformation?.coDriver ?? null)
  // The log only names a truck after something has been recorded in that truck.
  const connected = useAppSelector(state => state.vehicle)
  // The connected truck wins over the log's. If the log names PL-101 and truck 12 is connected, 12
  // is shown. With neither, both read-only fields are left out.
  const truck = connected
    ? { powerUnit: connected.cmvPowerUnitNumber, vin: connected.vin }
    : log.currentVehicle && {
        powerUnit: log.currentVehicle.vehiclePowerUnitNumber,
        vin: log.currentVehicle.vehicleVin,
      }

  // Used for the draft and for saving, so a draft has the same shape as a header and can serve as
  // `initial` later.
  const readHeader = (values: FormValues) => ({
    shippingInfo: String(values.shippingInfo ?? ''),
    trailers: readTrailers(values),
    coDriver,
  })
  // The cleanup below is created once, on the first render. The effect event lets it still see the
  // latest co-driver instead of the first one.
  const keep = useEffectEvent(() => {
    const { fieldOrder, values } = getFormState(getState(), FORM)!
    const answers = { values: readHeader(pick(values, fieldOrder)), initialValues: {}, leftAt: [] }
    // Without an active task there is nothing to attach a draft to, so the entries are dropped.
    if (task) dispatch(taskActions.keep(task, answers))
  })
  // The phone can close the window at any time.
  useLayoutEffect(() => () => keep(), [])

  const save = async (values: FormValues) => {
    // Taken before anything is awaited, so the responses carry the time of the press and not the
    // time when saving ended.
    const timestamp = Temporal.Now.instant()
    const { tripWorkflow } = getState()
    const header = readHeader(values)
    // `log` is the current prop, not firstLog. If a new day began while the form was open, the
    // header goes to the new day's log.
    const locked = await dispatch(saveTripHeader(log.date, header))
    // A result means that the log refused the change. Returning here keeps the task open, so the
    // driver can try again.
    if (locked) return showNotice({ text: describeLock(locked) })
    const { activeTaskId, activeForm } = tripWorkflow
    // Without an active task, only the log's header is saved.
    if (activeTaskId !== null) {
      // The responses need the trailers as one text as well: ['53-7', '53-8'] becomes '53-7 53-8'.
      const confirmed = { ...header, trailerInfo: joinTrailers(header.trailers) }
      const responses = buildTripConfigResponses(firstLog, confirmed, timestamp)
      const name = activeForm?.formName ?? null
      await dispatch(completeTripConfigTask(activeTaskId, { name, responses }))
    }
    return onSubmit()
  }
  return (
    <Form name={FORM} initialValues={initialValues} onSubmit={save}>
      <SectionTitle text="CO-DRIVER" />
      <CoDriverField
        log={log}
        initialCoDriver={initial.coDriver}
        recordButton="SUBMIT"
        onAddCoDriver={onAddCoDriver}
      />
      {truck && (
        <>
          <ReadOnlyField title="CMV POWER UNIT NUMBER" value={truck.powerUnit} />
          <ReadOnlyField title="CMV VIN" value={truck.vin} />
        </>
      )}
      <TitledBlock title="SHIPPING DOCUMENT/BILL OF LADING" titleMarginBottom={3}>
        <Field
          name="shippingInfo"
          component={TextInputWithIcon}
          validate={validateShipping}
          normalize={iOSfoldToAscii}
          placeholder="Enter shipping document information here"
          autoCorrect={false}
          onSubmitEditing={Keyboard.dismiss}
        />
      </TitledBlock>
      <TrailerFields trailers={initial.trailers} placeholder="Please enter your trailer number" />
      <FormErrors />
      {prompt}
    </Form>
  )
}

/**
 * Kept outside the component, so that each render passes the same array to the field.
 */
const validateShipping: readonly Validator[] = [
  required('Shipping document information is required.'),
  shippingDocNumber(),
]

/** Returns the initial values. Fields that the trip asks for again don't come from the log. */
function emptyFields(log: DailyLog, task?: TripWorkflowTripConfig): TripHeader {
  // The trip's names differ from the header's keys. With resetFields ['trailer_info', 'codriver'],
  // the result has no co-driver and one empty trailer, but still the log's shipping document.
  // Without a task configuration, nothing is reset.
  const isReset = (name: string) => task?.resetFields.includes(name) ?? false
  return {
    coDriver: isReset('codriver') ? null : log.coDriver,
    // One trailer without a number keeps the empty field visible.
    trailers: isReset('trailer_info') ? [''] : splitTrailers(log.trailerInfo),
    shippingInfo: isReset('shipping_info') ? '' : log.shippingInfo,
  }
}
