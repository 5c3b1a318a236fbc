/*
 * Lets the driver change the use type, location and notes of one recorded driving event. Changes
 * go through `apply`, which checks for a lock and then puts a changed copy of the event into the
 * list under review. Choosing a use type does just that, while UPDATE submits the form, applies
 * its values and then records the result in the log. Offering the driving to a co-driver is left
 * to `onApplyDriving`. The form is mounted only while a span exists, so it can read the event
 * without checks.
 */
import {
  editDutyStatusEvent,
  reclassifyDutyStatusEvent,
  updateDailyLogEvents,
} from 'app/actions/reviewLog'
import type { LogRoutes } from 'app/actions/ui/routes'
import { Form, getFormValues } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { getDutyStatusCode } from 'app/models/log/dailyLogUtils'
import { EditEldEventError, EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import { EventCode } from 'app/models/log/eldEventCodes'
import { DailyLog } from 'app/models/ModelRegistry'
import type { State } from 'app/types'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { useNotice } from 'app/ui/components/useNotice'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { formatLogDate } from 'app/ui/screens/shared/logDay'
import { PastEventFields } from 'app/ui/screens/shared/PastEventFields'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { ReadOnlyField } from 'app/ui/screens/shared/tripInformation'
import { CommonStyles } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { type ScrollView, Text } from 'react-native'
import { useStore } from 'react-redux'
import { CoDriverOffer } from './CoDriverOffer'
import { DrivingSpanView } from './DrivingSpanView'
import { type DrivingSpan, findPendingTransfers } from './drivingSpan'
import { type DrivingStatus, SpecialUseChoice } from './SpecialUseChoice'
import { useDrivingSpan } from './useDrivingSpan'

/**
 * The submit hook, the lookup of current values and the `Form` element find each other by this
 * name, so they must all use the same one.
 */
const FORM = 'eldDrivingDutyStatusForm'

const logger = getLogger('app.ui.screens.shared.EditEldDriving')

interface Values {
  startLocation: string
  notes: string
}

interface EditEldDrivingProps extends RouteParams<LogRoutes, 'EditEldDriving'> {
  onCancel: () => unknown
  onUpdate: () => unknown
  onApplyDriving: (sequenceNo: number) => unknown
}

const title = 'EDIT ELD\nDRIVING EVENT'

/** Lets the driver edit driving that the ELD recorded, as far as the law allows it. */
export function EditEldDriving(props: EditEldDrivingProps) {
  const span = useDrivingSpan(props.sequenceNo)
  return span ? (
    <DrivingForm {...props} span={span} />
  ) : (
    <FormScreen header={{ left: cancelButton(props.onCancel), title }}>{null}</FormScreen>
  )
}

function DrivingForm({
  sequenceNo,
  span,
  onCancel,
  onUpdate,
  onApplyDriving,
}: EditEldDrivingProps & { span: DrivingSpan }) {
  const { event, log } = span
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const { prompt, showNotice } = useNotice()
  // `useState` keeps the object from the first render. Choosing a use type edits the event while
  // the form is open, and that must not hand the form new initial values.
  const [initialValues] = useState({
    startLocation: event.location ?? '',
    notes: event.notes ?? '',
  })
  const scroll = useRef<ScrollView>(null)
  const submit = useSubmit(FORM)
  // Open offers fix the use type here, and they also disable the button in `CoDriverOffer`.
  const pending = findPendingTransfers(span)

  /** Changes the event in the list being edited. Returns null if the event is locked. */
  const apply = (
    dutyStatus: DrivingStatus,
    { startLocation = '', notes = '' }: Partial<Values>,
  ) => {
    // The logs are read from the store at the time of the call, not from the last render, so a
    // lock that has just arrived counts too.
    if (DailyLog.isLockedAtTime(store.getState().dailyLogs.all, event.time)) {
      const { EventTimeLocked, _toMessage } = EditEldEventErrorTypes
      logger.debug(`Event update error: ${EventTimeLocked}`)
      showNotice({ text: _toMessage(EventTimeLocked), buttonText: 'BACK' })
      return null
    }
    logger.debug(
      `Updating log event ${sequenceNo} duty status ${event.dutyStatus} source ${event.eventSource} at ${event.time}`,
    )
    // The type and the status code both derive from the chosen duty status, so that they can't
    // disagree. A yard move, for example, gets `YardMoves` and the code for the yard move status.
    const eventCodes = { type: useTypes[dutyStatus], status: getDutyStatusCode(dutyStatus)! }
    // The copy keeps the event's other fields, including its sequence number and time. An empty
    // location or note is stored as an empty string, even if the event had null before.
    const edited = { ...event, dutyStatus, eventCodes, location: startLocation, notes }
    dispatch(editDutyStatusEvent(edited))
    return edited
  }

  // Runs when the form is submitted. A rejected dispatch skips `onUpdate` and reaches the form, so
  // the screen stays open and the driver can try again.
  const record = async (values: Values) => {
    // The use type was already stored in the event when the driver chose it, so the form supplies
    // only the location and the notes.
    const status = event.dutyStatus as DrivingStatus
    const edited = apply(status, values)
    // `apply` has already shown the notice about the lock.
    if (!edited) return
    // Plain driving needs only its edited fields recorded. Any other status is a reclassification
    // from driving, which also adds use type changes to the log: a yard move is recorded with one
    // before it and one after it.
    await dispatch(
      status === DutyStatus.Driving
        ? updateDailyLogEvents()
        : reclassifyDutyStatusEvent(edited, DutyStatus.Driving, status),
    )
    onUpdate()
  }

  return (
    <FormScreen
      header={{ left: cancelButton(onCancel), title, right: doneButton('UPDATE', submit) }}
      bodyRef={scroll}
    >
      <Text style={[screenStyles.centeredText, CommonStyles.sansBold]}>
        {formatLogDate(log.date, 'dddd, MMMM D, YYYY')}
      </Text>
      <DrivingSpanView {...span} />
      <SpecialUseChoice
        status={event.dutyStatus}
        isFixed={pending.length > 0}
        onChoose={status => apply(status, getFormValues<Values>(store.getState(), FORM))}
      />
      <ReadOnlyField title="VEHICLE" value={event.vehicle?.vehiclePowerUnitNumber ?? '---'} />
      <Form name={FORM} initialValues={initialValues} onSubmit={record}>
        <PastEventFields
          scroll={scroll}
          onErrorClosed={error => hasLogChanged(error) && onCancel()}
        />
      </Form>
      <CoDriverOffer log={log} pending={pending} onApply={() => onApplyDriving(sequenceNo)} />
      {prompt}
    </FormScreen>
  )
}

/**
 * Closing this error also leaves the screen, because the edits were based on a log that is no
 * longer current. After other errors, such as a full disk, the screen stays open with the driver's
 * input.
 */
const hasLogChanged = (error: unknown) =>
  EditEldEventError.matchesCode(error, EditEldEventErrorTypes.DailyLogChanged)

const { Normal, APU, YardMoves } = EventCode.UseTypeChange

/**
 * The `Record` type makes the compiler demand an entry here for any status added to
 * `DrivingStatus`.
 */
const useTypes: Record<DrivingStatus, number> = {
  [DutyStatus.Driving]: Normal,
  [DutyStatus.PersonalConveyance]: APU,
  [DutyStatus.YardMove]: YardMoves,
}
