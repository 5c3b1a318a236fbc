/*
 * Shows up to two counters of rest time, chosen by the duty status and the hours-of-service rules
 * in the state. Each counter reads the hours itself and hands a text function to Counter, so this
 * code holds no timer. Pressing either counter calls the same callback.
 */
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useAppSelector } from 'app/ui/hooks/store'
import { useLogClock } from 'app/ui/hooks/useLogClock'
import { bold, Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { useCallback } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Counter } from '../Counter'
import { getDutyStatus, offDutyStatuses } from '../DutyStatusPanel'
import { countsAnyRestAsBreak } from '../dialValues'
import { getConsecutiveText } from '../dutyCounters'

/** Shows how long the driver has rested. Pressing a counter changes the duty status. */
export function RestCounters({ onDutyStatus }: { onDutyStatus: () => unknown }) {
  // The two conditions below are independent, so both counters can be visible at once. An off-duty
  // driver whose rules count any rest as a break sees both, and without such rules just the time
  // off duty.
  const status = useAppSelector(getDutyStatus)
  // Without hours data the rules are unknown, so the break counter stays hidden.
  const countsBreak = useAppSelector(
    ({ violations: { hos } }) => hos !== null && countsAnyRestAsBreak(hos),
  )
  return (
    <View pointerEvents="box-none" style={styles.column}>
      {countsBreak && status !== DutyStatus.Driving && (
        <RestCounter
          title="TIME NOT DRIVING"
          counted="consecutiveNonDrivingTime"
          color="#F39C12E0"
          onPress={onDutyStatus}
        />
      )}
      {offDutyStatuses.includes(status) && (
        <RestCounter
          title="TIME OFF DUTY"
          counted="consecutiveOffDutyTime"
          color="#007AFFE0"
          onPress={onDutyStatus}
        />
      )}
    </View>
  )
}

interface RestCounterProps {
  title: string
  /**
   * Taken from the second parameter of getConsecutiveText, so a counter can name just what that
   * function accepts.
   */
  counted: Parameters<typeof getConsecutiveText>[1]
  color: string
  onPress: () => unknown
}

/**
 * Renders one counter as a button. The label for screen readers names the duty status and the
 * title, with the status's first line break turned into a space, but leaves out the running time.
 */
function RestCounter({ title, counted, color, onPress }: RestCounterProps) {
  const hos = useAppSelector(state => state.violations.hos)
  const status = useAppSelector(getDutyStatus)
  const getNow = useLogClock()
  // The function reads the clock when it is called, not when it is created, so each call gives a
  // current text. useCallback keeps its identity until the hours, the counted value or the clock
  // change. Without hours data it returns a placeholder.
  const getText = useCallback(
    () =>
      hos ? getConsecutiveText(hos, counted, getNow().epochMilliseconds).toLowerCase() : '--:--:--',
    [hos, counted, getNow],
  )
  return (
    <TouchableOpacity
      aria-label={`Duty status: ${DutyStatus._toString(status).replace('\n', ' ')}, ${title}`}
      onPress={onPress}
      style={styles.panel}
    >
      <View style={[styles.ground, { backgroundColor: color }]}>
        <View>
          <Text maxFontSizeMultiplier={1.15} style={styles.title}>
            {title}
          </Text>
          <Text maxFontSizeMultiplier={1.2} style={styles.time}>
            <Counter getText={getText} />
          </Text>
        </View>
        <FontAwesomeIcon name="angle-up" size={24 * scaleFactor} color={Colors.blackColor} />
      </View>
    </TouchableOpacity>
  )
}

/**
 * Shared by the white panel and the colored ground on it. With different radii, the white would
 * show at the corners or the color would stick out.
 */
const borderRadius = 10 * scaleFactor

const styles = StyleSheet.create({
  column: { alignItems: 'center', gap: 6 * scaleFactor },
  // The counter's color is translucent. The white keeps the map from showing through.
  panel: { borderRadius, backgroundColor: Colors.pureWhiteColor },
  ground: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    width: 170 * scaleFactor,
    minHeight: 54 * scaleFactor,
    paddingHorizontal: 12 * scaleFactor,
    borderRadius,
  },
  title: bold('smallText', Colors.blackColor),
  time: {
    ...bold('hugeText', Colors.blackColor),
    lineHeight: Scaling.fontSizes.hugeText * 1.2,
    fontVariant: ['tabular-nums'],
  },
})
