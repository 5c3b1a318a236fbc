/*
 * Draws a row of radio buttons for the status of a past event and decides which can be pressed. A
 * yard move or personal conveyance can only become the other of the two, while other events and
 * new ones get the four regular statuses. No state is kept here: a press goes to onChoose, and the
 * result comes back through the props.
 */
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { type DutyStatusEvent, isEldDriving } from 'app/models/log/dailyLogUtils'
import { isYMPC } from 'app/models/log/eventEdits'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { DutyStatusButton } from 'app/ui/log/DutyStatusButton'
import { columnPadding, maxColumnWidth } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { StyleSheet, View } from 'react-native'

interface PastStatusChoiceProps {
  /** The event as it was when the screen opened. It decides what can be chosen. */
  openedEvent?: DutyStatusEvent
  /** The event's current status. */
  current?: DutyStatus
  /** False if the driver has picked another time, but not yet the status that starts then. */
  isApplied: boolean
  disabled: boolean
  onChoose: (status: DutyStatus) => unknown
}

const { OffDuty, SleeperBerth, OnDuty, Driving, PersonalConveyance, YardMove } = DutyStatus

/** Shows the duty statuses that a past event can have. */
export function PastStatusChoice({
  openedEvent,
  current,
  isApplied,
  disabled,
  onChoose,
}: PastStatusChoiceProps) {
  const user = useAppSelector(state => state.user)
  const { width } = useMainViewDimensions()
  const opened = openedEvent?.dutyStatus
  const isSpecial = openedEvent !== undefined && isYMPC(openedEvent)
  // The opened event's own status stays on offer even if the driver isn't allowed to use it, so
  // that the row can show it.
  const allowsPC = user?.allowPersonalConveyance || opened === PersonalConveyance
  const allowsYM = user?.allowYardMove || opened === YardMove
  const statuses = isSpecial
    ? [...(allowsPC ? [PersonalConveyance] : []), ...(allowsYM ? [YardMove] : [])]
    : [OffDuty, SleeperBerth, OnDuty, Driving]
  // For such an event only Driving can be pressed. Without a user, the driver counts as not
  // e-logging.
  const keepsStatus = openedEvent && isEldDriving(openedEvent, user?.isELogging ?? false)
  // Four regular buttons share this with three gaps. At a scale factor of 1, a room of 344 gives
  // (344 - 24) / 4 = 80 for each.
  const room = Math.min(width, maxColumnWidth) - 2 * columnPadding
  return (
    <View role="radiogroup" aria-label="Duty status" style={styles.row}>
      {statuses.map(status => (
        <DutyStatusButton
          key={status}
          statusType={status}
          width={isSpecial ? 100 * scaleFactor : (room - 3 * gap) / 4}
          selected={isApplied && current === status}
          highlighted={current === status}
          disabled={disabled || (keepsStatus && status !== Driving)}
          disableWhenSelected={false}
          onPress={() => onChoose(status)}
        />
      ))}
    </View>
  )
}

const gap = 8 * scaleFactor

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', gap },
})
