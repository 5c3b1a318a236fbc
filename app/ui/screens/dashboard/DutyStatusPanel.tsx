/*
 * Shows the current duty status on a button and, if it applies, a line that counts consecutive
 * rest. The panel selects only small derived values, while the two counter components read the
 * full hours and build a function that returns the current text. Counter calls that function on a
 * timer, so the passing seconds don't re-render the panel.
 */
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { mapDutyStatus } from 'app/models/log/dailyLogUtils'
import type { State } from 'app/types'
import { Button } from 'app/ui/components/Button'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { useLogClock } from 'app/ui/hooks/useLogClock'
import { colorsByDutyStatus } from 'app/ui/log/DutyStatusButton'
import { bold, Colors, extrabold, Scaling, scaleFactor } from 'app/ui/theme'
import { useCallback } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Counter } from './Counter'
import { countsAnyRestAsBreak, DialType } from './dialValues'
import { getConsecutiveText, getCurrentOffDutyText, getStatusStart } from './dutyCounters'

interface DutyStatusPanelProps {
  /** The limit that the large dial shows. */
  dialType: DialType
  onPress: () => unknown
}

/**
 * Decides which statuses show the off-duty counters. Personal conveyance is included, while yard
 * moves are not and can count as a break instead.
 */
export const offDutyStatuses: readonly DutyStatus[] = [
  DutyStatus.OffDuty,
  DutyStatus.SleeperBerth,
  DutyStatus.PersonalConveyance,
]

/** Shows the duty status, which a press changes, and how long the driver has rested. */
export function DutyStatusPanel({ dialType, onPress }: DutyStatusPanelProps) {
  // Selects a boolean instead of the hours, which change often, so the panel re-renders only if
  // they appear or disappear.
  const hasHours = useAppSelector(state => state.violations.hos !== null)
  // All three must hold: hours are known, the large dial shows the time to the break, and the
  // rules accept any rest as a break.
  const mayCountBreak = useAppSelector(
    ({ violations: { hos } }) =>
      hos !== null && dialType === DialType.TimeToBreak && countsAnyRestAsBreak(hos),
  )
  const dutyStatus = useAppSelector(getDutyStatus)
  const { isLandscape } = useMainViewDimensions()
  // Labels may contain a line break meant for hexagonal buttons. Here the text goes on one line,
  // and replace with a string affects the first break only.
  const label = DutyStatus._toString(dutyStatus).replace('\n', ' ')
  const isOffDuty = offDutyStatuses.includes(dutyStatus)
  // Excludes off-duty statuses, so at most one kind of rest is counted. With the break dial shown
  // and the rules allowing it, on duty counts time not driving, off duty counts off-duty time, and
  // driving shows no line at all.
  const isCountingBreak = mayCountBreak && !isOffDuty && dutyStatus !== DutyStatus.Driving
  return (
    <View style={styles.panel}>
      <TitledBlock title="DUTY STATUS">
        <Button
          aria-label={`Duty status: ${label}`}
          width={0}
          height={buttonHeight}
          bgColor={colorsByDutyStatus[dutyStatus]}
          viewStyle={styles.button}
          mainElement={
            <Text
              maxFontSizeMultiplier={largestText}
              style={[styles.status, isLandscape && label.length > 20 && styles.long]}
            >
              {label}
              {isOffDuty && <CurrentCounter />}
            </Text>
          }
          onPress={onPress}
        />
      </TitledBlock>
      {hasHours && (isOffDuty || isCountingBreak) && (
        <ConsecutiveCounter isCountingBreak={isCountingBreak} />
      )}
    </View>
  )
}

/** Returns the duty status. If the hours of service are unknown, it comes from today's log. */
export function getDutyStatus({ violations: { hos }, dailyLogs: { today } }: State) {
  // The hours take precedence even if the log says something else. With neither hours nor a log,
  // mapDutyStatus gets null.
  return hos
    ? mapDutyStatus(hos.dutyStatus, hos.useType)
    : mapDutyStatus(today?.currentDutyStatus ?? null, today?.currentUseType)
}

function CurrentCounter() {
  const hos = useAppSelector(state => state.violations.hos)
  const startedAt = useAppSelector(getStatusStart)
  const getNow = useLogClock()
  // useCallback matters here: Counter restarts its timer whenever it gets a new function, so
  // getText must stay the same until the hours, the start or the clock change. The dash is part of
  // the text, so an empty counter leaves no loose dash after the status.
  const getText = useCallback(() => {
    const text = hos && getCurrentOffDutyText(hos, startedAt, getNow().epochMilliseconds)
    return text ? ` - ${text}` : ''
  }, [hos, startedAt, getNow])
  return <Counter getText={getText} />
}

function ConsecutiveCounter({ isCountingBreak }: { isCountingBreak: boolean }) {
  const hos = useAppSelector(state => state.violations.hos)
  const { isLandscape } = useMainViewDimensions()
  // Names the field of the hours to count from. It follows the same flag as the caption, so the
  // two always match.
  const counted = isCountingBreak ? 'consecutiveNonDrivingTime' : 'consecutiveOffDutyTime'
  const getNow = useLogClock()
  // Memoized for Counter's timer, as in CurrentCounter. Without hours, the text is empty.
  const getText = useCallback(
    () => (hos ? getConsecutiveText(hos, counted, getNow().epochMilliseconds) : ''),
    [hos, counted, getNow],
  )
  return (
    <Text
      maxFontSizeMultiplier={largestText}
      style={[styles.consecutive, isCountingBreak && styles.break]}
    >
      {isCountingBreak ? 'CONSECUTIVE NOT DRIVING' : 'CONSECUTIVE OFF DUTY'}
      {isLandscape ? '\n' : ' - '}
      <Counter getText={getText} />
    </Text>
  )
}

/** The largest text scale. A taller panel would leave less room for everything above it. */
const largestText = 1.2

/**
 * The height is fixed and doesn't follow the system's text size, which is another reason to cap
 * the text scale.
 */
const buttonHeight = 60 * scaleFactor

/**
 * The tabular digits all have the same width, so the centered texts don't shift sideways as they
 * count. `break` comes after `consecutive` in the style array and replaces only its color.
 */
const styles = StyleSheet.create({
  panel: {
    alignSelf: 'stretch',
    gap: 6 * scaleFactor,
    paddingTop: 8 * scaleFactor,
    paddingHorizontal: 14 * scaleFactor,
    paddingBottom: 10 * scaleFactor,
    borderTopWidth: scaleFactor,
    borderTopColor: Colors.dividerColor,
  },
  button: { justifyContent: 'center', borderRadius: 5 * scaleFactor },
  status: {
    ...extrabold('largerText', Colors.backgroundColor),
    textAlign: 'center',
    fontVariant: ['tabular-nums'],
  },
  // Next to the dials, long texts only fit in a smaller font.
  long: { fontSize: Scaling.fontSizes.normalText },
  consecutive: {
    ...bold('normalText', Colors.dutyStatusColors.offDuty),
    textAlign: 'center',
    fontVariant: ['tabular-nums'],
  },
  break: { color: Colors.dutyStatusColors.onDuty },
})
