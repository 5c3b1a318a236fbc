import { showMainMenu } from 'app/actions/ui/appNavigation'
import {
  pop,
  popTo,
  push,
  pushOrPop,
  type routeNames,
} from 'app/actions/ui/vehicleInspectionNavigation'
import { type ConnectedScreen, connectScreen } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { inspectionRoutes } from './routes'

const screens: Record<(typeof routeNames)[number], ConnectedScreen> = {
  DVIRHistory: connectScreen(
    () => Placeholder,
    {
      onShowMenu: showMainMenu,
      onAdd: () => push('CreateDVIR'),
      onReview: (DVIRRemoteId, DVIRId) =>
        push('ReviewPreviousDVIR', { DVIRRemoteId, DVIRId, fromHistoryScreen: true }),
    },
    ['vehicleInspection', 'vehicleSearch', 'signature'],
  ),
  ...inspectionRoutes({ push, pop, popTo, pushOrPop }, () => popTo('DVIRHistory')),
}

export function VehicleInspectionNavigator() {
  return <StackNavigator navName="vehicleInspection" screens={screens} />
}
