/*
 * Connects the inspection screens to one stack and decides where each of their callbacks leads.
 * The setup screen opens either SendLogs or LogInspectionStart, and the latter leads on to
 * InspectLogs. The screens get plain callbacks, so a change of route belongs here and not in them.
 */
import { showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, popTo, push } from 'app/actions/ui/DOTInspectionNavigation'
import type { DOTInspectionRoutes } from 'app/actions/ui/routes'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { DOTInspectionSetup } from './DOTInspectionSetup'
import { InspectLogs } from './InspectLogs'
import { LogInspectionStart } from './LogInspectionStart'
import { SendLogs } from './SendLogs'

const screens: Screens<DOTInspectionRoutes> = {
  DOTInspectionSetup: connectScreen(
    () => DOTInspectionSetup,
    {
      onShowMenu: showMainMenu,
      onSendLogs: () => push('SendLogs'),
      onViewLogs: () => push('LogInspectionStart'),
    },
    ['dotInspection'],
  ),
  SendLogs: connectScreen(() => SendLogs, { onCancel: pop, onSend: pop }),
  LogInspectionStart: connectScreen(() => LogInspectionStart, {
    onCancel: pop,
    onBegin: () => push('InspectLogs'),
  }),
  InspectLogs: connectScreen(() => InspectLogs, {
    // Skips LogInspectionStart on the way back, so DONE doesn't return to the request to hand over
    // the phone.
    onFinish: () => popTo('DOTInspectionSetup'),
  }),
}

export function DOTInspectionNavigator() {
  return <StackNavigator navName="DOTInspection" screens={screens} />
}
