/*
 * Edits one duty status as a draft and saves it on UPDATE. The events and the picked time come
 * from usePastEvent, the vehicle from usePastVehicle, and the location and notes live in a form. A
 * time is needed before a status can be pressed; pressing one applies it to the draft, and UPDATE
 * submits the form, which applies the final texts and then saves. Without an event, as after a
 * deletion, the form is bypassed. If the log changes in the meantime, the driver can only go back.
 */
import { reclassifyDutyStatusEvent, updateDailyLogEvents } from 'app/actions/reviewLog'
import type { LogRoutes } from 'app/actions/ui/routes'
import { changeFieldValue, Form, getFormValues } from 'app/core/forms'
import type { DutyStatus } from 'app/models/log/dailyLogConstants'
import { EditEldEventError, EditEldEventErrorTypes } from 'app/models/log/EditEldEventError'
import { findNearestEvent, isYMPC, type ListedEvent } from 'app/models/log/eventEdits'
import type { State } from 'app/types'
import { Button } from 'app/ui/components/Button'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { WarningModal } from 'app/ui/components/WarningModal'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppDispatch } from 'app/ui/hooks/store'
import { LogRuler } from 'app/ui/log/LogRuler'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { formatLogDate } from 'app/ui/screens/shared/logDay'
import { MissingStep } from 'app/ui/screens/shared/MissingStep'
import { PastEventFields } from 'app/ui/screens/shared/PastEventFields'
import { columnPadding, maxColumnWidth } from 'app/ui/screens/shared/styles'
import { VehicleField } from 'app/ui/screens/shared/VehicleField'
import { bold, Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { type ScrollView, StyleSheet, Text, View } from 'react-native'
import { useStore } from 'react-redux'
import { PastStatusChoice } from './PastStatusChoice'
import { TimeField } from './TimeField'
import { usePastEvent } from './usePastEvent'
import { usePastVehicle } from './usePastVehicle'

interface Values {
  startLocation: string
  notes: string
}

interface ChangePastDutyStatusProps extends RouteParams<LogRoutes, 'ChangePastDutyStatus'> {
  /**
   * Also runs when the driver closes the message about a changed log.
   */
  onCancel: () => unknown
  onUpdate: () => unknown
  onVehicle: () => unknown
}

/**
 * The header button, the time field and the status buttons lie outside the form and reach it by
 * this name.
 */
const FORM = 'pastDutyStatusForm'

const VEHICLE_MISSING =
  'A vehicle is required for the duty status event. Click the VEHICLE field to select an existing vehicle. If there is no existing vehicle yet, go back to the dashboard screen and connect a vehicle to the app via the ELD device to add one.'

const REMOVES_OTHERS =
  'Changing the time of this event will clear out other duty status events between the old event time and the new event time. Would you like to proceed? If you do not intend to clear out other events in between, you may first delete this event and then create an event at the new time.'

/** Lets the driver insert, change or delete a duty status on the day under review. */
export function ChangePastDutyStatus({
  sequenceNo,
  forToday,
  onCancel,
  onUpdate,
  onVehicle,
}: ChangePastDutyStatusProps) {
  // The store is read directly when a status is pressed. A selector on the form's values would
  // render the whole screen at each keystroke.
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const { width } = useMainViewDimensions()
  const { prompt, showNotice, attempt } = useNotice()
  const past = usePastEvent(sequenceNo, code =>
    showNotice({ text: EditEldEventErrorTypes._toMessage(code), buttonText: 'BACK' }),
  )
  const { log, events, openedEvent, event, time, isPicked } = past
  const vehicle = usePastVehicle(log.date, openedEvent, time)
  // State without a setter keeps the texts of the first render, so later renders don't hand the
  // form new initial values over what the driver has typed.
  const [initialValues] = useState({
    startLocation: openedEvent?.location ?? '',
    notes: openedEvent?.notes ?? '',
  })
  const [isAsking, setAsking] = useState(false)
  // Hides the message about a changed log during a save, which can change the log itself. It stays
  // true after a successful save, and only a failure resets it.
  const [isSaving, setSaving] = useState(false)
  // True once a save was refused because the log had changed. It is separate from
  // past.hasLogChanged, which is known without saving.
  const [isOutdated, setOutdated] = useState(false)
  const scroll = useRef<ScrollView>(null)
  const submit = useSubmit(FORM)

  // Copies the location of the event nearest to the picked time into the form, over anything typed
  // there. If the pick is null or that event has no location, the text stays. Null is still passed
  // on, since it means that the driver has no usable time.
  const pickTime = (picked: Temporal.Instant | null) => {
    const location = picked && findNearestEvent(events, picked)?.location
    if (location) dispatch(changeFieldValue(FORM, 'startLocation', location))
    vehicle.forgetSearch(picked)
    past.pickTime(picked)
  }

  // Both a pressed status and a submitted form come through here. Texts that the form doesn't have
  // yet become empty strings.
  const apply = (dutyStatus: DutyStatus, { startLocation, notes }: Partial<Values>) =>
    past.update({ dutyStatus, location: startLocation ?? '', notes: notes ?? '' })

  // Without `edited` the save is a deletion, which needs no vehicle and passes undefined on to
  // updateDailyLogEvents.
  const save = async (edited?: ListedEvent) => {
    if (edited && vehicle.powerUnitNumber === null) return showNotice({ text: VEHICLE_MISSING })
    setSaving(true)
    try {
      // Turning personal conveyance into a yard move, or the reverse, takes its own action, which
      // is given both the old and the new status. If the status is unchanged, the event is saved
      // like others, even if its texts differ.
      const isReclassified =
        edited && openedEvent && isYMPC(openedEvent) && edited.dutyStatus !== openedEvent.dutyStatus
      await dispatch(
        isReclassified
          ? reclassifyDutyStatusEvent(edited, openedEvent.dutyStatus, edited.dutyStatus, vehicle)
          : updateDailyLogEvents(edited && vehicle),
      )
    } catch (error) {
      // Has to be reset, or the modal below would stay hidden after isOutdated is set. Errors with
      // another code go on to the caller.
      setSaving(false)
      const { DailyLogChanged } = EditEldEventErrorTypes
      if (!EditEldEventError.matchesCode(error, DailyLogChanged)) throw error
      return setOutdated(true)
    }
    // Reached only after a successful save, so a refused one leaves the screen open.
    onUpdate()
  }

  // With an event, the form has to check the texts before anything is saved. After a deletion
  // there is no event for them to describe, so invalid texts must not block the update.
  const record = () => (event ? submit() : attempt(save))

  return (
    <FormScreen
      header={{
        left: cancelButton(onCancel),
        title: sequenceNo === null ? 'INSERT NEW\nDUTY EVENT' : 'CHANGE PAST\nDUTY EVENT',
        right: doneButton('UPDATE', past.removesOthers ? () => setAsking(true) : record, {
          disabled: !past.canUpdate,
        }),
      }}
      bodyRef={scroll}
    >
      <View style={styles.day}>
        <Text style={styles.date}>{formatLogDate(log.date, 'dddd, MMMM D, YYYY')}</Text>
        <LogRuler
          log={log}
          logEntries={events}
          forToday={forToday}
          selectorTime={time}
          initialSelectorTime={isPicked ? event?.time : null}
          width={Math.min(width, maxColumnWidth)}
        />
      </View>
      <TimeField log={log} time={time} onPick={pickTime} />
      <TitledBlock title="SELECT DUTY STATUS" titleMarginBottom={6 * scaleFactor}>
        <PastStatusChoice
          openedEvent={openedEvent}
          current={event?.dutyStatus}
          isApplied={!isPicked}
          disabled={time === null || (!event && openedEvent !== undefined && isYMPC(openedEvent))}
          onChoose={status => apply(status, getFormValues<Values>(store.getState(), FORM))}
        />
      </TitledBlock>
      {!past.canUpdate && <MissingStep text={describeMissingStep(time, openedEvent)} />}
      <TitledBlock title="VEHICLE">
        <VehicleField
          powerUnitNumber={vehicle.powerUnitNumber}
          isConnected={Boolean(openedEvent?.vehicle?.connectionStartTime)}
          disabled={time === null}
          onPress={onVehicle}
        />
      </TitledBlock>
      <Form
        name={FORM}
        initialValues={initialValues}
        onSubmit={(values: Values) => {
          // record submits the form only if there is an event. The status is applied again because
          // the texts may have changed since it was pressed. If this gives no event, nothing is
          // saved.
          const edited = apply(event!.dutyStatus, values)
          return edited && save(edited)
        }}
      >
        <PastEventFields editable={time !== null} scroll={scroll} />
      </Form>
      <View style={!event && styles.disabled}>
        <Button
          text="DELETE THIS EVENT"
          width={0}
          height={44 * scaleFactor}
          fontSize={Scaling.fontSizes.normalText}
          bgColor={Colors.listItemColors.background}
          textColor={event ? Colors.errorTextColor : Colors.lightGrayTextColor}
          leftIcon={<FontAwesomeIcon name="trash" size={Scaling.fontSizes.largeText} />}
          disabled={!event}
          onPress={past.remove}
        />
      </View>
      {prompt}
      <WarningModal
        visible={isAsking}
        titleText={REMOVES_OTHERS}
        continueButtonText="PROCEED"
        onContinue={() => {
          setAsking(false)
          return record()
        }}
        onCancel={() => {
          // Declining keeps the screen open with the move undone, so the driver can pick a time
          // again.
          setAsking(false)
          past.takeBackMove()
        }}
      />
      <ErrorModal
        visible={(past.hasLogChanged || isOutdated) && !isSaving}
        errorText={EditEldEventErrorTypes._toMessage(EditEldEventErrorTypes.DailyLogChanged)}
        buttonText="BACK"
        onButtonPress={onCancel}
      />
    </FormScreen>
  )
}

/** Says why UPDATE is disabled. */
function describeMissingStep(time: Temporal.Instant | null, openedEvent?: ListedEvent) {
  // The order matters: without a time, the status buttons are disabled too, so asking for a status
  // would lead nowhere.
  if (!time) return 'First choose the time'
  // These events can't change their time. If one has no current event, its status buttons are
  // disabled, and the driver needs to hear why instead of being told to press one.
  return openedEvent && isYMPC(openedEvent)
    ? EditEldEventErrorTypes._toMessage(EditEldEventErrorTypes.ChangeYMPCEventTime)
    : 'Press the duty status that starts at this time'
}

/**
 * The negative margin cancels the column's padding, so that the ruler can take the full column
 * width.
 */
const styles = StyleSheet.create({
  day: { marginHorizontal: -columnPadding, gap: 4 * scaleFactor },
  date: { ...bold('normalText'), textAlign: 'center' },
  disabled: { opacity: 0.25 },
})
