/*
 * Connects the log history screens to navigation actions, so that the screens themselves only call
 * callbacks. The usual path leads from the list to a day and on to the screens from logRoutes that
 * change it.
 */
import { showMainMenu } from 'app/actions/ui/appNavigation'
import * as nav from 'app/actions/ui/logHistoryNavigation'
import type { LogHistoryRoutes } from 'app/actions/ui/routes'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { LogHistory } from './LogHistory'
import { logExits, logRoutes } from './logRoutes'
import { ReviewLog } from './ReviewLog'
import { ReviewTripConfiguration } from './ReviewTripConfiguration'

const { pop, push } = nav

/**
 * The options for logRoutes set where its flows end: applying driving time returns to the reviewed
 * day, whereas signing goes back to the list.
 */
const screens: Screens<LogHistoryRoutes> = {
  LogHistory: connectScreen(() => LogHistory, {
    onShowMenu: showMainMenu,
    onLog: (logDate, editable) => push('ReviewLog', { logDate, editable }),
  }),
  ReviewLog: connectScreen(
    () => ReviewLog,
    {
      ...logExits(nav),
      onTripConfig: editable => push('ReviewTripConfiguration', { editable }),
    },
    ['reviewLog'],
  ),
  ReviewTripConfiguration: connectScreen(
    () => ReviewTripConfiguration,
    { onBack: pop, onConfirm: pop, onAddCoDriver: () => push('SearchForCoDrivers') },
    ['coDriverInformation'],
  ),
  ...logRoutes(nav, { home: 'ReviewLog', afterSigning: 'LogHistory' }),
}

export function LogHistoryNavigator() {
  return <StackNavigator navName="logHistory" screens={screens} />
}
