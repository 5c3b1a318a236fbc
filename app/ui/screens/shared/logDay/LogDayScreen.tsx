/*
 * Draws one day's log as a scrolling page, for today as well as for past dates, with the pending
 * issues on top and the graph and the table below. The useLogDay hook supplies the converted log,
 * its entries, its issues and the handlers, while the component lays them out and passes presses
 * back. The exits given by the caller go straight to that hook, which fills the review state
 * before it calls those that need it. A local flag opens the zoomed graph, and a deferred flag
 * keeps the lower part out of the first render.
 */
import { formatPattern } from 'app/core/time/pattern'
import type { DrivingStatus } from 'app/models/log/violationConstants'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import type { NavHeaderProps } from 'app/ui/components/NavHeader'
import { Screen } from 'app/ui/components/Screen'
import { Spacer } from 'app/ui/components/Spacer'
import { useAppSelector } from 'app/ui/hooks/store'
import { LogRuler } from 'app/ui/log/LogRuler'
import { LogTable } from 'app/ui/log/LogTable'
import { ZoomRuler } from 'app/ui/log/ZoomRuler'
import { bold, Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { type ReactNode, useDeferredValue, useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { PendingIssues } from './PendingIssues'
import { type LogDayExits, useLogDay } from './useLogDay'

/**
 * The component collects the props that it doesn't name into one object and hands that to
 * useLogDay as the exits. A new prop must therefore be destructured too, or it ends up among them.
 */
interface LogDayScreenProps extends LogDayExits {
  header: NavHeaderProps
  logDate: string
  /**
   * Also hides the issue section while it is empty. A past day keeps the section and shows a count
   * of 0.
   */
  forToday?: boolean
  /** False makes the day read-only. */
  editable?: boolean
  drivingStatus?: DrivingStatus
  /** Always visible above the day. */
  title?: ReactNode
  /** Shown first in the scrolling part. */
  hours?: ReactNode
  /** Shown above the table. */
  children?: ReactNode
}

/**
 * Shows one day's log: its pending issues, its graph and its table. They lead to the screens that
 * change the log.
 */
export function LogDayScreen({
  header,
  logDate,
  forToday = false,
  editable = true,
  drivingStatus,
  title,
  hours,
  children,
  ...exits
}: LogDayScreenProps) {
  const [isZoomed, setZoomed] = useState(false)
  // The current status lasts until now, so update the graph and the table every minute.
  useAppSelector(({ violations: { hos } }) => forToday && hos && getMinute(hos.updatedAt))
  // The exits are a new object on each render, so the hook has to keep them out of its dependency
  // lists.
  const day = useLogDay(logDate, exits, forToday)
  const { log, pendingIssues } = day
  // Shared by the graph, the table and the zoomed graph, so that they can't show different logs.
  const ruler = { log, forToday, drivingStatus }
  // Render the top first, so that the screen responds to the press. The rest follows while the
  // screen slides in.
  const isComplete = useDeferredValue(true, false)
  return (
    <Screen header={header}>
      {title}
      <ScrollView contentContainerStyle={styles.content}>
        {hours}
        {(pendingIssues.length > 0 || !forToday) && (
          <View style={styles.section}>
            <View style={styles.titleRow}>
              <Text role="heading" style={styles.title}>
                {forToday ? 'PENDING LOG ISSUE' : 'PENDING LOG ISSUES'}
              </Text>
              {!forToday && <Text style={styles.title}>{pendingIssues.length}</Text>}
            </View>
            <PendingIssues
              issues={pendingIssues}
              missingLocations={day.missingLocations}
              forToday={forToday}
              onPress={day.openIssue}
            />
          </View>
        )}
        {isComplete && (
          <>
            <LogRuler {...ruler} />
            <Button
              text="ZOOM"
              {...roundButton}
              width={110 * scaleFactor}
              leftIcon={<FontAwesomeIcon name="search-plus" size={iconSize} />}
              onPress={() => setZoomed(true)}
            />
            <Spacer height={scaleFactor} color={Colors.dividerColor} />
            {children}
            <View style={styles.section}>
              <LogTable
                {...ruler}
                logEntries={day.entries}
                editable={editable}
                onPress={editable ? day.openEntry : undefined}
              />
            </View>
          </>
        )}
      </ScrollView>
      {editable && (
        <View style={styles.insert}>
          <Button
            text="INSERT DUTY STATUS"
            {...roundButton}
            width={190 * scaleFactor}
            leftIcon={<FontAwesomeIcon name="plus-circle" size={iconSize} />}
            onPress={day.insertEntry}
          />
        </View>
      )}
      <ZoomRuler
        {...ruler}
        visible={isZoomed}
        dateString={formatLogDate(logDate, 'dddd, MMMM D, YYYY')}
        onClose={() => setZoomed(false)}
      />
    </Screen>
  )
}

/**
 * Reads the date without a time zone, so the day can't shift. An empty or malformed date throws a
 * RangeError, and the screen calls this on each render, even while the zoomed graph is closed.
 */
export const formatLogDate = (date: string, pattern: string) =>
  formatPattern(Temporal.PlainDate.from(date).toPlainDateTime(), pattern)

/**
 * Rounds down to whole minutes, so a selector that returns this only causes a render when the
 * minute changes: 119,999 ms gives 1 and 120,000 ms gives 2.
 */
const getMinute = (time: Temporal.Instant) => Math.floor(time.epochMilliseconds / 60_000)

const { normalText, largeText } = Scaling.fontSizes
const iconSize = largeText
/**
 * Before scaling, the floating button reaches 14 + 40 = 54 from the bottom. The content's bottom
 * padding is 40 + 28 = 68, which leaves a gap of 14 above the button.
 */
const buttonHeight = 40 * scaleFactor
/**
 * A radius of half the height makes the ends semicircular, so both values must change together.
 */
const roundButton = {
  height: buttonHeight,
  borderRadius: buttonHeight / 2,
  fontSize: normalText,
  textStyle: CommonStyles.sansBold,
}

const styles = StyleSheet.create({
  content: {
    alignItems: 'center',
    gap: 12 * scaleFactor,
    paddingTop: 8 * scaleFactor,
    // Leaves room to scroll the last event out from under the button.
    paddingBottom: buttonHeight + 28 * scaleFactor,
  },
  section: {
    width: '100%',
    maxWidth: 560 * scaleFactor,
    paddingHorizontal: 14 * scaleFactor,
    gap: 10 * scaleFactor,
  },
  titleRow: { flexDirection: 'row', justifyContent: 'space-between' },
  title: bold('normalText', Colors.lightGrayTextColor),
  insert: { position: 'absolute', right: 14 * scaleFactor, bottom: 14 * scaleFactor },
})
