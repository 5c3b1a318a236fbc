import { saveTripHeader } from 'app/actions/dailyLog'
import { cancelActiveTask, completeTripConfigTask } from 'app/actions/tripWorkflow'
import { Field, Form, type FormValues, type Validator } from 'app/core/forms'
import { iOSfoldToAscii, required, shippingDocNumber } from 'app/models/forms/validators'
import { describeLock } from 'app/models/log/describeLock'
import { joinTrailers } from 'app/models/log/tripHeader'
import type { DailyLog } from 'app/models/ModelRegistry'
import type { TripWorkflowTripConfig } from 'app/models/trips/TripWorkflowTask'
import { buildTripConfigResponses } from 'app/models/trips/taskResponses'
import type { State } from 'app/types'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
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
import { useState } from 'react'
import { Keyboard, Text } from 'react-native'
import { useStore } from 'react-redux'

const FORM = 'TripConfigurationForm'

interface WorkflowTripConfigurationProps {
  onCancel: () => unknown
  onSubmit: () => unknown
  onAddCoDriver: () => unknown
}

/** Before a trip the driver confirms what of the log's header it needs. */
export function WorkflowTripConfiguration({ onCancel, ...exits }: WorkflowTripConfigurationProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  // Another one once the carrier's day begins anew.
  const log = useAppSelector(state => state.dailyLogs.today)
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

type HeaderFormProps = Omit<WorkflowTripConfigurationProps, 'onCancel'> & { log: DailyLog }

interface Values extends FormValues {
  shippingInfo: string | null
}

function HeaderForm({ log, onSubmit, onAddCoDriver }: HeaderFormProps) {
  const dispatch = useAppDispatch()
  const { getState } = useStore<State>()
  const { prompt, showNotice } = useNotice()
  // As it was when the driver came: what is changed here is compared with it.
  const [firstLog] = useState(log)
  const [initial] = useState(() =>
    emptyFields(log, getState().tripWorkflow.activeForm?.tripConfig ?? null),
  )
  // The log names a truck only once something was recorded in it.
  const connected = useAppSelector(state => state.vehicle)
  const truck = connected
    ? { powerUnit: connected.cmvPowerUnitNumber, vin: connected.vin }
    : log.currentVehicle && {
        powerUnit: log.currentVehicle.vehiclePowerUnitNumber,
        vin: log.currentVehicle.vehicleVin,
      }

  const save = async ({ shippingInfo, ...values }: Values) => {
    const timestamp = Temporal.Now.instant()
    const { wizard, tripWorkflow } = getState()
    const coDriver = wizard.coDriverInformation?.coDriver ?? null
    const header = { shippingInfo: shippingInfo ?? '', trailers: readTrailers(values), coDriver }
    const locked = await dispatch(saveTripHeader(log.date, header))
    if (locked) return showNotice({ text: describeLock(locked) })
    const { activeTaskId, activeForm } = tripWorkflow
    if (activeTaskId !== null) {
      const confirmed = { ...header, trailerInfo: joinTrailers(header.trailers) }
      const responses = buildTripConfigResponses(firstLog, confirmed, timestamp)
      const name = activeForm?.formName ?? null
      await dispatch(completeTripConfigTask(activeTaskId, { name, responses }))
    }
    return onSubmit()
  }
  return (
    <Form<Values> name={FORM} initialValues={initial.values} onSubmit={save}>
      <SectionTitle text="CO-DRIVER" />
      <CoDriverField log={log} initialCoDriver={initial.coDriver} onAddCoDriver={onAddCoDriver} />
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
      <TrailerFields
        trailerInfo={initial.trailerInfo}
        placeholder="Please enter your trailer number"
      />
      <FormErrors />
      {prompt}
    </Form>
  )
}

const validateShipping: readonly Validator[] = [
  required('Shipping document information is required.'),
  shippingDocNumber(),
]

/** What the trip wants anew isn't taken from the log. */
function emptyFields(log: DailyLog, task: TripWorkflowTripConfig | null) {
  const isReset = (name: string) => task?.resetFields.includes(name) ?? false
  // Empty but there: one trailer without a number.
  const trailerInfo = isReset('trailer_info') ? '' : log.trailerInfo
  return {
    coDriver: isReset('codriver') ? null : log.coDriver,
    trailerInfo,
    values: {
      shippingInfo: isReset('shipping_info') ? '' : log.shippingInfo,
      ...getTrailerValues(trailerInfo),
    },
  }
}
