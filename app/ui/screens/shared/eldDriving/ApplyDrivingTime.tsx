/*
 * Draws the screen from which the driver sends a co-driver a request to take over one driving
 * event. `useDrivingSpan` turns the event's sequence number into a span, and the times shown are
 * the same ones that the request carries. APPLY waits for the dispatched request: success leads to
 * `onApply`, while a failure becomes a notice worded by `describeRefusal` and leaves the screen
 * open. The span can be missing, so the code that reads it has to cope without one.
 */
import { createAssignDrivingTimeRequest } from 'app/actions/coDriverDrivingTimeRequest'
import type { LogRoutes } from 'app/actions/ui/routes'
import { getLogger } from 'app/core/logging'
import { formatPattern } from 'app/core/time/pattern'
import { getFullName } from 'app/models/profile/User'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { ReadOnlyField } from 'app/ui/screens/shared/tripInformation'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { DrivingSpanView } from './DrivingSpanView'
import { describeRefusal } from './describeRefusal'
import { useDrivingSpan } from './useDrivingSpan'

interface ApplyDrivingTimeProps extends RouteParams<LogRoutes, 'ApplyDrivingTime'> {
  onCancel: () => unknown
  onApply: () => unknown
  /** Not used yet, because the driving is offered to the log's co-driver. */
  onChangeCoDriver: () => unknown
}

const logger = getLogger('app.ui.screens.shared.ApplyDrivingTime')

/** Lets the driver offer recorded driving to the co-driver who was at the wheel. */
export function ApplyDrivingTime({ sequenceNo, onCancel, onApply }: ApplyDrivingTimeProps) {
  const dispatch = useAppDispatch()
  const { prompt, showNotice } = useNotice()
  const span = useDrivingSpan(sequenceNo)
  const chosen = useAppSelector(state => state.wizard.coDriverInformation?.coDriver)
  // A co-driver chosen in the wizard state takes precedence over the one in the span's log. If
  // neither exists, the result is null, which disables APPLY and leaves the CO-DRIVER block empty.
  const coDriver = chosen ?? span?.log.coDriver ?? null

  const apply = async () => {
    // The APPLY button is disabled under the same condition. Repeating it here also narrows both
    // values to non-null for the code below.
    if (!span || !coDriver) return
    const { startTime, endTime, log } = span
    logger.debug(`Selected start time ${startTime} end time ${endTime}`)
    try {
      // `startTime` can be later than the event's own time, because `findDrivingSpan` moves it up
      // to the start of the log if the event began earlier.
      await dispatch(
        createAssignDrivingTimeRequest({
          eldEventDate: log.date,
          eldEventSeqNo: sequenceNo,
          startTime,
          endTime,
          coDriver,
          requestComment: '',
        }),
      )
    } catch (error) {
      // Returning here skips `onApply`, so the driver can close the notice and press APPLY again.
      return showNotice({ text: describeRefusal(error, coDriver), buttonText: 'BACK' })
    }
    // This stays outside the `try` block, so that an error thrown by the callback isn't presented
    // as a refused request.
    onApply()
  }

  // The `!` holds because the times passed in come from `span?.startTime` and `span?.endTime`,
  // which are undefined without a span. An undefined time is returned as it is, before the
  // timezone is read.
  const formatTime = (time: Temporal.Instant | undefined) =>
    time && formatPattern(time.toZonedDateTimeISO(span!.log.timezone), 'h:mm a')
  return (
    <FormScreen
      header={{
        left: cancelButton(onCancel),
        title: 'APPLY DRIVING\nTO CO-DRIVER',
        right: doneButton('APPLY', apply, { disabled: !span || !coDriver }),
      }}
    >
      {span && <DrivingSpanView {...span} />}
      <TitledBlock title="CO-DRIVER" titleMarginBottom={4 * scaleFactor}>
        {coDriver && (
          <View style={styles.coDriver}>
            <Text style={styles.name}>{getFullName(coDriver)}</Text>
            <Text style={screenStyles.text}>{coDriver.email}</Text>
          </View>
        )}
      </TitledBlock>
      <Text style={screenStyles.text}>
        Shown here is the time span of the driving event that you want to apply to your co-driver.
        We will send them a request to accept that driving time. If they reject the driving time, it
        will remain on your log.
      </Text>
      <View style={styles.times}>
        <View style={styles.time}>
          <ReadOnlyField title="START TIME" value={formatTime(span?.startTime)} />
        </View>
        <View style={styles.time}>
          <ReadOnlyField title="END TIME" value={formatTime(span?.endTime)} />
        </View>
      </View>
      {prompt}
    </FormScreen>
  )
}

const styles = StyleSheet.create({
  coDriver: {
    padding: 8 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  name: { ...screenStyles.text, ...CommonStyles.sansBold },
  times: { flexDirection: 'row', gap: 14 * scaleFactor },
  time: { flex: 1 },
})
