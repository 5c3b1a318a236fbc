/*
 * Frames a past day's log with a header and a button for its trip configuration, and leaves the
 * log itself to LogDayScreen. The route supplies the date and whether the day is editable, and the
 * store tells whether a log exists for that date.
 */
import type { LogHistoryRoutes } from 'app/actions/ui/routes'
import { Button } from 'app/ui/components/Button'
import { backButton } from 'app/ui/components/headerButtons'
import { ChevronRightIcon } from 'app/ui/components/Icons'
import { Screen } from 'app/ui/components/Screen'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { formatLogDate, type LogDayExits, LogDayScreen } from 'app/ui/screens/shared/logDay'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { View } from 'react-native'

interface ReviewLogProps extends RouteParams<LogHistoryRoutes, 'ReviewLog'>, LogDayExits {
  onBack: () => unknown
  onTripConfig: (editable: boolean) => unknown
}

/** Shows the log of a past day. */
export function ReviewLog({ logDate, editable, onBack, onTripConfig, ...exits }: ReviewLogProps) {
  // Tests for the key only. Without a log there is no trip configuration to show, so the button is
  // dimmed and disabled.
  const hasLog = useAppSelector(state => logDate in state.dailyLogs.byDate)
  // Like the selector above, this must run before the early return below, because React needs the
  // same hooks in the same order on each render.
  const isEmpty = useAppSelector(state => state.dailyLogs.today === null)
  const header = {
    left: backButton(onBack),
    title: { text: 'PAST LOG', subText: formatLogDate(logDate, 'dddd MMM D, YYYY') },
  }
  // Logging out removes the logs before it closes the screen.
  if (isEmpty) return <Screen header={header} />
  // By now exits no longer contains onBack and onTripConfig, which were taken out of the props
  // above. The rest, such as signing and editing, passes through unchanged.
  return (
    <LogDayScreen {...exits} header={header} logDate={logDate} editable={editable}>
      <View style={screenStyles.column}>
        <TitledBlock title="TRIP CONFIGURATION">
          <Button
            text="REVIEW"
            aria-label="Trip configuration: REVIEW"
            width={0}
            height={44 * scaleFactor}
            fontSize={Scaling.fontSizes.normalText}
            bgColor={Colors.listItemColors.background}
            textColor={hasLog ? Colors.goldColor : Colors.offWhiteColor}
            viewStyle={!hasLog && { opacity: 0.25 }}
            rightIcon={<ChevronRightIcon />}
            disabled={!hasLog}
            onPress={() => onTripConfig(editable)}
          />
        </TitledBlock>
      </View>
    </LogDayScreen>
  )
}
