/*
 * Lists the on-duty time of each day in the cycle, newest first, below the same summary that the
 * daily log shows. The date from which hours count decides how a row looks: earlier days are
 * dimmed, and the day of a restart gets a mark. Without hours in the store, the list is empty and
 * the header has no number of days.
 */
import { getLogger } from 'app/core/logging'
import { RoundingType } from 'app/core/time/hours'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { backButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppSelector } from 'app/ui/hooks/store'
import { DateTile } from 'app/ui/log/DateTile'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, plain, scaleFactor } from 'app/ui/theme'
import { useEffect } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { DutyCycleInfo, formatHours } from './DutyCycleInfo'

const logger = getLogger('app.ui.screens.dashboard.DutyCycleHourRecap')

/** Shows the hours used on each day of the duty cycle. */
export function DutyCycleHourRecap({ onClose }: { onClose: () => unknown }) {
  const hos = useAppSelector(state => state.violations.hos)
  const restart = hos?.cycleRestartDate ?? null
  const fullCycleStart = hos?.minCycleStartDate ?? ''
  // The restart date takes precedence over the start of the full cycle. If both are missing, this
  // is an empty string, which no date sorts before, so nothing would be dimmed.
  const firstDate = restart ?? fullCycleStart
  // The dependencies are plain strings, so the message is logged again only if a date changes, not
  // whenever the hours are updated.
  useEffect(
    () =>
      logger.debug(
        `Current duty cycle start on ${firstDate}, last reset ${restart ?? 'none'}, full cycle will have started on ${fullCycleStart}`,
      ),
    [firstDate, restart, fullCycleStart],
  )
  // The spread makes a new array first, because sort and reverse work in place and would otherwise
  // alter the store. Without a comparer, sort compares each [date, seconds] pair as text, so the
  // date decides. This, like the comparisons with firstDate below, needs dates written with the
  // year first and padded numbers.
  const days = [...(hos?.cycleOnDutyTimeByDate ?? [])].sort().reverse()
  // TODAY goes on the first row by position, so the newest entry has to be today's. If the restart
  // was on the 10th, the row for the 10th gets the mark and that for the 9th is dimmed. Seconds
  // become hours and are rounded up: 19800 seconds show as 5:30.
  return (
    <Screen
      header={{
        left: backButton(onClose),
        title: hos ? `${hos.ruleSet.cycleDays} DAY\nHOS RECAP` : 'HOS RECAP',
      }}
    >
      <ScrollView contentContainerStyle={screenStyles.column}>
        <DutyCycleInfo hos={hos} />
        {days.map(([date, seconds], index) => (
          <View key={date} style={styles.row}>
            <View>
              {index === 0 && <Text style={styles.today}>TODAY</Text>}
              <DateTile date={date} />
            </View>
            <View style={styles.restart}>
              {date === restart && (
                <>
                  <FontAwesomeIcon name="refresh" color={Colors.greenColor} />
                  <Text style={[styles.text, styles.green]}>Cycle Restart</Text>
                </>
              )}
            </View>
            <Text style={[styles.text, date < firstDate && styles.dimmed]}>
              <Text style={[styles.time, date < firstDate && styles.dimmed]}>
                {formatHours(seconds / 3600, RoundingType.Ceiling)}
              </Text>
              {' used'}
            </Text>
          </View>
        ))}
      </ScrollView>
    </Screen>
  )
}

/**
 * `dimmed` comes last in the style arrays, so its color replaces that of `text` and `time`.
 * overflow: 'hidden' clips the date tile to the rounded corners of the row.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    paddingRight: 14 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
    overflow: 'hidden',
  },
  today: {
    ...bold('smallerText9', Colors.darkGrayColor),
    textAlign: 'center',
    backgroundColor: Colors.goldColor,
  },
  restart: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 5 * scaleFactor },
  text: plain('smallText'),
  green: { color: Colors.greenColor },
  time: bold('largerText', Colors.dutyStatusColors.onDuty),
  dimmed: { color: Colors.offWhiteColor },
})
