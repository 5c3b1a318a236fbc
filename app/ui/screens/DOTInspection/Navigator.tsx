import { showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, popTo, push } from 'app/actions/ui/DOTInspectionNavigation'
import type { DOTInspectionRoutes } from 'app/actions/ui/routes'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'

const screens: Screens<DOTInspectionRoutes> = {
  DOTInspectionSetup: connectScreen(
    () => Placeholder,
    {
      onShowMenu: showMainMenu,
      onSendLogs: () => push('SendLogs'),
      onViewLogs: () => push('LogInspectionStart'),
    },
    ['dotInspection'],
  ),
  SendLogs: connectScreen(() => Placeholder, { onCancel: pop, onSend: pop }),
  LogInspectionStart: connectScreen(() => Placeholder, {
    onCancel: pop,
    onBegin: () => push('InspectLogs'),
  }),
  InspectLogs: connectScreen(() => Placeholder, {
    onFinish: () => popTo('DOTInspectionSetup'),
  }),
}

export function DOTInspectionNavigator() {
  return <StackNavigator navName="DOTInspection" screens={screens} />
}
