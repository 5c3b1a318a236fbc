/*
 * Builds the screen for today's log around LogDayScreen, which receives the date, the driving
 * status, the title, the hours block and the extra content as props. The date comes from today's
 * log in the store, and the status and the cycle hours come from state.violations.hos. With
 * tripWorkflowStyle, the screen also gets the hours of service and blocks that lead to the trip
 * configuration and, if showRoutingButton is set, to the routing parameters. Presses leave through
 * the callbacks, and nothing here changes the store.
 */
import type { DashboardRoutes } from 'app/actions/ui/routes'
import { Button } from 'app/ui/components/Button'
import { backButton } from 'app/ui/components/headerButtons'
import { ChevronRightIcon } from 'app/ui/components/Icons'
import { Screen } from 'app/ui/components/Screen'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { MovingContext } from 'app/ui/components/Touchables'
import { useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { formatLogDate, type LogDayExits, LogDayScreen } from 'app/ui/screens/shared/logDay'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { DrivingAlerts } from './DrivingAlerts'
import { DutyCycleInfo } from './DutyCycleInfo'
import { getOverallStatus } from './dialValues'
import { HoursOfService } from './HoursOfService'

/**
 * Props that DailyLog doesn't pull out by name, such as those of LogDayExits, end up in `exits`
 * and go to LogDayScreen. A new prop that isn't meant for LogDayScreen must therefore be
 * destructured too.
 */
interface DailyLogProps extends RouteParams<DashboardRoutes, 'DailyLog'>, LogDayExits {
  onBack: () => unknown
  onTripConfig: () => unknown
  onRoutingParams: () => unknown
  onDutyCycle: () => unknown
  onDutyStatus: () => unknown
}

/** Shows today's log. If opened from the map, it also has what the standard dashboard shows. */
export function DailyLog({
  tripWorkflowStyle = false,
  showRoutingButton = false,
  onBack,
  onTripConfig,
  onRoutingParams,
  onDutyCycle,
  onDutyStatus,
  ...exits
}: DailyLogProps) {
  // Only the date is selected, so other changes to today's log don't re-render the whole screen
  // through this line.
  const logDate = useAppSelector(state => state.dailyLogs.today?.date)
  const drivingStatus = useAppSelector(state => getOverallStatus(state.violations.hos))
  const header = {
    left: backButton(onBack),
    title: tripWorkflowStyle ? 'HOURS OF SERVICE' : 'DAILY LOG',
  }
  // This hook has to stay above the early return, because React needs the same hooks in the same
  // order on every render.
  const isMoving = useIsMoving()
  // Logging out removes the logs before it closes the screen.
  if (!logDate) return <Screen header={header} />
  return (
    <MovingContext value={isMoving}>
      <LogDayScreen
        {...exits}
        header={header}
        logDate={logDate}
        forToday
        drivingStatus={drivingStatus}
        title={<Text style={styles.date}>{formatLogDate(logDate, 'dddd, MMMM D, YYYY')}</Text>}
        hours={
          <>
            {tripWorkflowStyle && <HoursOfService onDutyStatus={onDutyStatus} />}
            <DutyCycle onPress={onDutyCycle} />
          </>
        }
      >
        <View style={[screenStyles.column, styles.flat]}>
          {tripWorkflowStyle && (
            <View style={styles.row}>
              <ChangeBlock title="TRIP CONFIGURATION" onPress={onTripConfig} />
              {showRoutingButton && (
                <ChangeBlock title="TRUCK ROUTING PARAMETERS" onPress={onRoutingParams} />
              )}
            </View>
          )}
          <DrivingAlerts />
        </View>
      </LogDayScreen>
    </MovingContext>
  )
}

/**
 * Reads the hours itself, so that their updates re-render this block without going through
 * DailyLog. The button is left out while there are no hours, because its text needs the rule set:
 * 8 cycle days give "Show 8 Day HOS Recap".
 */
function DutyCycle({ onPress }: { onPress: () => unknown }) {
  const hos = useAppSelector(state => state.violations.hos)
  return (
    <View style={[screenStyles.column, styles.flat]}>
      <DutyCycleInfo hos={hos} />
      {hos && (
        <Button
          text={`Show ${hos.ruleSet.cycleDays} Day HOS Recap `}
          {...greyButton}
          onPress={onPress}
        />
      )}
    </View>
  )
}

/**
 * The button says CHANGE in both blocks, so the label adds the title to tell them apart. Two
 * blocks share the row equally, and a single one fills it.
 */
function ChangeBlock({ title, onPress }: { title: string; onPress: () => unknown }) {
  return (
    <View style={styles.block}>
      <TitledBlock title={title} largestTitle={1.3}>
        <Button text="CHANGE" aria-label={`${title}: CHANGE`} {...greyButton} onPress={onPress} />
      </TitledBlock>
    </View>
  )
}

/**
 * Spread into the button's props before onPress. A text added here would replace the one that
 * DutyCycle sets ahead of the spread.
 */
const greyButton = {
  width: 0,
  height: 44 * scaleFactor,
  fontSize: Scaling.fontSizes.normalText,
  bgColor: Colors.listItemColors.background,
  textColor: Colors.goldColor,
  rightIcon: <ChevronRightIcon />,
}

const styles = StyleSheet.create({
  date: { ...bold('normalText'), padding: 4 * scaleFactor, textAlign: 'center' },
  flat: { paddingVertical: 0 },
  row: { flexDirection: 'row', gap: 10 * scaleFactor },
  block: { flex: 1, justifyContent: 'flex-end' },
})
