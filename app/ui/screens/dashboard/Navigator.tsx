/*
 * Maps each dashboard route to its screen and to what the screen's callbacks do. The screens don't
 * navigate themselves: they call handlers such as `onBack`, which push a route, pop the current
 * one or return to an earlier one. Routes shared with the log history and the inspections come
 * from `logRoutes` and `inspectionRoutes`, which get the same navigation functions.
 */
import { gotoMessaging, showMainMenu } from 'app/actions/ui/appNavigation'
import * as nav from 'app/actions/ui/dashboardNavigation'
import type { DashboardRoutes } from 'app/actions/ui/routes'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { logExits, logRoutes } from 'app/ui/screens/logHistory/logRoutes'
import { PagedForm } from 'app/ui/screens/shared/pagedForm'
import { inspectionRoutes } from 'app/ui/screens/vehicleInspection/inspectionRoutes'
import { CustomerDetails } from 'app/ui/screens/workflow/CustomerDetails'
import { TripWorkflow } from 'app/ui/screens/workflow/TripWorkflow'
import { WorkflowTripConfiguration } from 'app/ui/screens/workflow/WorkflowTripConfiguration'
import { ChangeStatus } from './ChangeStatus'
import { ConnectELD } from './connectEld/ConnectELD'
import { TroubleshootELD } from './connectEld/TroubleshootELD'
import { DailyLog } from './DailyLog'
import { DashboardSelector } from './DashboardSelector'
import { DutyCycleHourRecap } from './DutyCycleHourRecap'
import { HosRefresh } from './HosRefresh'
import { Itinerary } from './navigation/Itinerary'
import { RoutingParameters } from './navigation/RoutingParameters'
import { TripConfiguration } from './TripConfiguration'

/**
 * The handlers below use these directly, while the route helpers get the whole `nav` module and so
 * act on the same stack.
 */
const { pop, popTo, push } = nav

/**
 * Shared by the screens with an `onVehicle` handler. The wrapper takes no arguments, so whatever a
 * caller passes never reaches the route.
 */
const openVehicleSearch = () => push('SearchForVehicle')

/**
 * The route helpers are spread last, so a route of theirs would replace one of the same name
 * above.
 */
const screens: Screens<DashboardRoutes> = {
  Dashboard: connectScreen(() => DashboardSelector, {
    onShowMenu: showMainMenu,
    onLog: (tripWorkflowStyle, showRoutingButton, showOffDutyDial) =>
      push('DailyLog', { tripWorkflowStyle, showRoutingButton, showOffDutyDial }),
    onStandardTripConfig: () => push('TripConfiguration'),
    onDevice: () => push('ConnectELD'),
    onDutyStatus: () => push('ChangeStatus'),
    onMessaging: () => gotoMessaging({ fromMenu: false }),
    onTrip: () => push('TripWorkflow'),
    onItinerary: destinationName => push('Itinerary', { destinationName }),
    onTaskForm: () => push('WorkflowTaskForm', { forTripWorkflow: true }),
    onWorkflowTripConfig: () => push('WorkflowTripConfiguration'),
    onDVIR: () => push('CreateDVIR'),
    // Only this way into the routing parameters asks for a route calculation on confirmation. The
    // daily log opens the same screen without that parameter.
    onRoutingParams: () => push('RoutingParameters', { startRouteCalculationOnConfirm: true }),
  }),
  ChangeStatus: connectScreen(
    () => ChangeStatus,
    { onBack: pop, onUpdate: pop, onVehicle: openVehicleSearch },
    ['vehicleSearch'],
  ),
  DailyLog: connectScreen(
    () => DailyLog,
    {
      ...logExits(nav, { forToday: true }),
      // These handlers follow the spread, so they win over any of the same name from `logExits`.
      onTripConfig: () => push('TripConfiguration'),
      onRoutingParams: () => push('RoutingParameters'),
      onDutyCycle: () => push('DutyCycleHourRecap'),
      onDutyStatus: () => push('ChangeStatus'),
    },
    ['reviewLog'],
  ),
  DutyCycleHourRecap: connectScreen(() => DutyCycleHourRecap, { onClose: pop }),
  TripConfiguration: connectScreen(
    () => TripConfiguration,
    { onBack: pop, onConfirm: pop, onAddCoDriver: () => push('SearchForCoDrivers') },
    ['coDriverInformation'],
  ),
  RoutingParameters: connectScreen(() => RoutingParameters, {
    onBack: pop,
    onConfirm: pop,
  }),
  ConnectELD: connectScreen(
    () => ConnectELD,
    { onBack: pop, onTroubleshoot: () => push('TroubleshootELD'), onVehicle: openVehicleSearch },
    ['vehicleSearch', 'connectEld'],
  ),
  TroubleshootELD: connectScreen(() => TroubleshootELD, { onBack: pop }),
  TripWorkflow: connectScreen(() => TripWorkflow, {
    onBack: pop,
    // Drops all screens above the dashboard, whereas `pop` would only close this one.
    onGoToDashboard: () => popTo('Dashboard'),
    onTripConfig: () => push('WorkflowTripConfiguration'),
    onDVIR: () => push('CreateDVIR'),
    onTaskForm: () => push('WorkflowTaskForm', { forTripWorkflow: true }),
    onDetails: (tripConfig, tripStop) => push('CustomerDetails', { tripConfig, tripStop }),
  }),
  CustomerDetails: connectScreen(() => CustomerDetails, { onClose: pop }),
  Itinerary: connectScreen(() => Itinerary, { onBack: pop }),
  WorkflowTaskForm: connectScreen(
    () => PagedForm,
    { onCancel: pop, onSubmit: pop, onVehicle: openVehicleSearch },
    ['vehicleSearch'],
  ),
  WorkflowTripConfiguration: connectScreen(
    () => WorkflowTripConfiguration,
    {
      onCancel: pop,
      // This screen opens from the dashboard or from the trip workflow. With Dashboard,
      // TripWorkflow and WorkflowTripConfiguration on the stack, submitting goes straight to
      // Dashboard, while canceling pops one screen and shows TripWorkflow again.
      onSubmit: () => popTo('Dashboard'),
      onAddCoDriver: () => push('SearchForCoDrivers'),
    },
    ['coDriverInformation'],
  ),
  ...logRoutes(nav, { home: 'DailyLog', forToday: true }),
  ...inspectionRoutes(nav, () => popTo('Dashboard'), [
    'vehicleInspection',
    'signature',
    'vehicleSearch',
  ]),
}

/**
 * `HosRefresh` sits next to the navigator instead of in a screen, so pushing and popping screens
 * neither unmounts it nor restarts its timer.
 */
export function DashboardNavigator() {
  return (
    <>
      <HosRefresh />
      <StackNavigator navName="dashboard" screens={screens} />
    </>
  )
}
