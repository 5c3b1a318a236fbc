/*
 * Offers the duty statuses as a group of hexagonal buttons and reports a press through onChoose;
 * the caller holds the chosen status and records it. Each choice is a pair of duty status and use
 * type, which mapDutyStatus turns into one value that can be compared with the button's. Comparing
 * the choice with the recorded status decides whether the reminder to press UPDATE appears.
 */
import type { CurrentStatus } from 'app/actions/eld'
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { mapDutyStatus } from 'app/models/log/dailyLogUtils'
import { EventCode } from 'app/models/log/eldEventCodes'
import { getHexagonHeight } from 'app/ui/components/HexagonButton'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { DutyStatusButton } from 'app/ui/log/DutyStatusButton'
import { MissingStep } from 'app/ui/screens/shared/MissingStep'
import { Colors, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { shallowEqual } from 'react-redux'

interface DutyStatusChoiceProps {
  status: CurrentStatus
  /** The status in today's log. */
  recorded: CurrentStatus
  /**
   * True if the chosen status couldn't be recorded. Its button is then highlighted, but doesn't
   * look selected.
   */
  isRefused: boolean
  onChoose: (status: CurrentStatus) => void
}

const { OffDuty, SleeperBerth, Driving, OnDuty } = EventCode.DutyStatusChange
const { Normal, APU, YardMoves } = EventCode.UseTypeChange

/**
 * Personal conveyance and yard moves aren't duty statuses of their own here: they are off duty and
 * on duty with a special use type.
 */
const personalConveyance = { dutyStatus: OffDuty, useType: APU }
const yardMove = { dutyStatus: OnDuty, useType: YardMoves }

/**
 * Keyed by use type. Any further use type that can be chosen needs an entry, or its warning would
 * be empty.
 */
const warnings: Record<number, string> = {
  [APU]:
    'Warning: PC status ends after power cycling your engine off and on. You must re-enable/stay in PC to not go into Driving. PC time cannot be edited.',
  [YardMoves]:
    'Warning: YM status does not end and must be manually turned off. YM time cannot be edited.',
}

/** Shows the duty statuses that the driver may choose, as hexagonal buttons. */
export function DutyStatusChoice({ status, recorded, isRefused, onChoose }: DutyStatusChoiceProps) {
  const isELogging = useAppSelector(state => state.user?.isELogging)
  // A driver with isELogging gets neither special button, but a Driving button in the main row
  // instead.
  const allowsPC = useAppSelector(({ user }) => !user?.isELogging && user?.allowPersonalConveyance)
  const allowsYM = useAppSelector(({ user }) => !user?.isELogging && user?.allowYardMove)
  const { width } = useMainViewDimensions()

  const codes = [OffDuty, SleeperBerth, OnDuty, ...(isELogging ? [Driving] : [])]
  // Divides the width left after the margins and gaps among the buttons, up to a maximum. With a
  // width of 400 and a scaleFactor of 1, three buttons get (400 - 28 - 12) / 3 = 120 each, and
  // four get (400 - 28 - 18) / 4 = 88.5.
  const size = Math.min((width - 2 * margin - (codes.length - 1) * gap) / codes.length, maxSize)
  const shown = mapDutyStatus(status.dutyStatus, status.useType)
  // Compares field by field, because equal statuses may be different objects. This works as long
  // as the fields are plain values.
  const isChanged = !shallowEqual(status, recorded)
  // The ELD records driving. A driver who presses UPDATE while the log says driving goes on duty.
  const endsDriving = !isELogging && shown === DutyStatus.Driving

  // Normally the shown status is both selected and highlighted. A refused change keeps the
  // highlight but loses the selection. When the log says driving and there is no Driving button,
  // on duty looks selected without the highlight, and disableWhenSelected is turned off so that it
  // can still be chosen.
  const renderButton = (choice: CurrentStatus) => {
    const statusType = mapDutyStatus(choice.dutyStatus, choice.useType)
    // The button for on duty looks selected then, but the driver can still press it.
    const standsForDriving = endsDriving && statusType === DutyStatus.OnDuty
    return (
      <DutyStatusButton
        key={statusType}
        statusType={statusType}
        width={size}
        selected={(shown === statusType && !(isRefused && isChanged)) || standsForDriving}
        highlighted={shown === statusType}
        disableWhenSelected={!standsForDriving}
        onPress={() => onChoose(choice)}
      />
    )
  }

  // The second row moves up by a quarter of a hexagon's height, less the gap, so that its buttons
  // fit between those above: a height of 120 and a gap of 6 give a margin of -24. If only one
  // special status is allowed, an empty view of the same width keeps its button on its own side.
  return (
    <View role="radiogroup" aria-label="Duty status" style={styles.choice}>
      <View style={styles.row}>
        {codes.map(dutyStatus => renderButton({ dutyStatus, useType: Normal }))}
      </View>
      {(allowsPC || allowsYM) && (
        <View style={[styles.row, { marginTop: gap - getHexagonHeight(size) / 4 }]}>
          {allowsPC ? renderButton(personalConveyance) : <View style={{ width: size }} />}
          {allowsYM ? renderButton(yardMove) : <View style={{ width: size }} />}
        </View>
      )}
      {(isChanged || endsDriving) && (
        <View style={styles.unrecorded}>
          <MissingStep text="Not recorded until you press UPDATE" />
        </View>
      )}
      {status.useType !== Normal && (
        <Text aria-live="polite" style={styles.warning}>
          {warnings[status.useType]}
        </Text>
      )}
    </View>
  )
}

/**
 * Used only to work out the button size. No style here applies it, so the space has to come from
 * the parent.
 */
const margin = 14 * scaleFactor
const gap = 6 * scaleFactor
const maxSize = 120 * scaleFactor

const styles = StyleSheet.create({
  choice: { alignItems: 'center' },
  row: { flexDirection: 'row', gap },
  unrecorded: { marginTop: 10 * scaleFactor },
  warning: {
    ...semibold('normalText', Colors.yellowColor),
    alignSelf: 'stretch',
    marginTop: 10 * scaleFactor,
  },
})
