/*
 * Draws one ruler for each day in the span, with the driving highlighted, followed by a block
 * describing the driving event. A single day fills the available width, while several days go side
 * by side into a horizontal scroller, with a date above each ruler.
 */
import { LogIssueStatus, LogIssueTypes } from 'app/models/log/dailyLogConstants'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { LogRuler } from 'app/ui/log/LogRuler'
import { LogEventBlock } from 'app/ui/log/LogTable'
import { formatLogDate } from 'app/ui/screens/shared/logDay'
import { columnPadding, maxColumnWidth, screenStyles } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import type { DrivingSpan } from './drivingSpan'

/** Marks the driving on the graph of each day that it touches, and shows its first event. */
export function DrivingSpanView({ event, log, startTime, endTime, days }: DrivingSpan) {
  const mainView = useMainViewDimensions()
  // Without a log for today this is undefined, so no ruler is drawn as today's.
  const today = useAppSelector(state => state.dailyLogs.today?.date)
  // The cap keeps the rulers within the column on wide windows.
  const room = Math.min(mainView.width, maxColumnWidth)
  const hasSeveral = days.length > 1
  // Each ruler gets the start and end of the whole span, not times cut to its own day. With
  // several days, a ruler takes 95% of the room: at 400 wide it measures 380, and the remaining 20
  // show the edge of the next day, hinting that the row scrolls.
  const rulers = days.map(day => (
    <LogRuler
      key={day.date}
      log={day}
      forToday={day.date === today}
      logIssueType={LogIssueTypes.CoDriverDrivingTime}
      logIssues={[{ status: LogIssueStatus.Unprocessed, startTime, endTime }]}
      headerText={hasSeveral ? formatLogDate(day.date, 'dddd, MMMM D') : undefined}
      width={hasSeveral ? room * 0.95 : room}
    />
  ))
  return (
    <>
      <View style={styles.rulers}>
        {hasSeveral ? (
          // `tabIndex` lets the driver scroll with the arrow keys.
          <ScrollView horizontal tabIndex={0}>
            {rulers}
          </ScrollView>
        ) : (
          rulers
        )}
      </View>
      {hasSeveral && (
        <Text style={screenStyles.hint}>Scroll ruler to see full span of driving event</Text>
      )}
      <LogEventBlock
        startTime={startTime}
        endTime={endTime}
        timezone={log.timezone}
        dutyStatus={event.dutyStatus}
        startLocation={event.location}
        eventSource={event.eventSource}
      />
    </>
  )
}

const styles = StyleSheet.create({
  rulers: { marginHorizontal: -columnPadding, marginBottom: 4 * scaleFactor },
})
