/*
 * Connects the vehicle inspection screens with navigation. The history is set up here; the other
 * routes come from inspectionRoutes, which gets the navigation functions and a callback that
 * returns to the history.
 */
import { showMainMenu } from 'app/actions/ui/appNavigation'
import type { VehicleInspectionRoutes } from 'app/actions/ui/routes'
import * as nav from 'app/actions/ui/vehicleInspectionNavigation'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { DVIRHistory } from './DVIRHistory'
import { inspectionRoutes } from './inspectionRoutes'

const { popTo, push } = nav

const screens: Screens<VehicleInspectionRoutes> = {
  DVIRHistory: connectScreen(
    () => DVIRHistory,
    {
      onShowMenu: showMainMenu,
      onAdd: () => push('CreateDVIR'),
      // Passes both ids, since either of them may be null.
      onReview: (DVIRRemoteId, DVIRId) =>
        push('ReviewPreviousDVIR', { DVIRRemoteId, DVIRId, fromHistoryScreen: true }),
    },
    ['vehicleInspection', 'vehicleSearch', 'signature'],
  ),
  ...inspectionRoutes(nav, () => popTo('DVIRHistory')),
}

export function VehicleInspectionNavigator() {
  return <StackNavigator navName="vehicleInspection" screens={screens} />
}
