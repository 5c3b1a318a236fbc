import { gotoMessaging, showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, popTo, push, pushOrPop, type routeNames } from 'app/actions/ui/dashboardNavigation'
import { type ConnectedScreen, connectScreen } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { inspectionRoutes } from 'app/ui/screens/vehicleInspection/routes'
import { ChangeStatus } from './ChangeStatus'
import { DashboardSelector } from './DashboardSelector'

const openVehicleSearch = () => push('SearchForVehicle')

const screens: Record<(typeof routeNames)[number], ConnectedScreen> = {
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
    onRoutingParams: () => push('RoutingParameters', { startRouteCalculationOnConfirm: true }),
  }),
  ChangeStatus: connectScreen(
    () => ChangeStatus,
    { onBack: pop, onUpdate: pop, onVehicle: openVehicleSearch },
    ['vehicleSearch'],
  ),
  FindLocation: connectScreen(() => Placeholder, { onCancel: pop, onSave: pop }),
  DailyLog: connectScreen(
    () => Placeholder,
    {
      onBack: pop,
      onSign: logDate => push('SignLog', { logDate }),
      onAdd: () => push('ChangePastDutyStatus', { sequenceNo: null, forToday: true }),
      onEdit: sequenceNo => push('ChangePastDutyStatus', { sequenceNo, forToday: true }),
      onEditEldDriving: sequenceNo => push('EditEldDriving', { sequenceNo, forToday: true }),
      onReview: logIssueType => push('ReviewIssues', { logIssueType, forToday: true }),
      onTripConfig: () => push('TripConfiguration'),
      onRoutingParams: () => push('RoutingParameters'),
      onDutyCycle: () => push('DutyCycleHourRecap'),
      onDutyStatus: () => push('ChangeStatus'),
    },
    ['reviewLog'],
  ),
  DutyCycleHourRecap: connectScreen(() => Placeholder, { onClose: pop }),
  ReviewIssues: connectScreen(() => Placeholder, { onCancel: pop, onFinish: pop }),
  ChangePastDutyStatus: connectScreen(
    () => Placeholder,
    { onCancel: pop, onUpdate: pop, onVehicle: openVehicleSearch },
    ['vehicleSearch'],
  ),
  EditEldDriving: connectScreen(() => Placeholder, {
    onCancel: pop,
    onUpdate: pop,
    onApplyDriving: sequenceNo => push('ApplyDrivingTime', { sequenceNo, forToday: true }),
  }),
  ApplyDrivingTime: connectScreen(
    () => Placeholder,
    {
      onCancel: pop,
      onApply: () => popTo('DailyLog'),
      onChangeCoDriver: () => push('SelectCoDriver'),
    },
    ['coDriverInformation'],
  ),
  SelectCoDriver: connectScreen(() => Placeholder, { onCancel: pop, onUpdate: pop }),
  TripConfiguration: connectScreen(
    () => Placeholder,
    { onBack: pop, onConfirm: pop, onAddCoDriver: () => push('SearchForCoDrivers') },
    ['coDriverInformation'],
  ),
  SearchForCoDrivers: connectScreen(() => Placeholder, {
    onBack: pop,
    onConfirm: pop,
  }),
  RoutingParameters: connectScreen(() => Placeholder, {
    onBack: pop,
    onConfirm: pop,
  }),
  ConnectELD: connectScreen(
    () => Placeholder,
    { onBack: pop, onTroubleshoot: () => push('TroubleshootELD'), onVehicle: openVehicleSearch },
    ['vehicleSearch', 'connectEld'],
  ),
  TroubleshootELD: connectScreen(() => Placeholder, { onBack: pop }),
  SignLog: connectScreen(
    () => Placeholder,
    {
      onCancel: pop,
      onAgree: pop,
      onVehicle: openVehicleSearch,
      onSignature: () => push('CreateSignature'),
    },
    ['vehicleSearch', 'signature'],
  ),
  TripWorkflow: connectScreen(() => Placeholder, {
    onBack: pop,
    onGoToDashboard: () => popTo('Dashboard'),
    onDutyStatus: () => push('ChangeStatus'),
    onTripConfig: () => push('WorkflowTripConfiguration'),
    onDVIR: () => push('CreateDVIR'),
    onTaskForm: () => push('WorkflowTaskForm', { forTripWorkflow: true }),
    onDetails: (tripConfig, tripStop) => push('CustomerDetails', { tripConfig, tripStop }),
  }),
  CustomerDetails: connectScreen(() => Placeholder, { onClose: pop }),
  Itinerary: connectScreen(() => Placeholder, { onBack: pop }),
  WorkflowTaskForm: connectScreen(
    () => Placeholder,
    { onCancel: pop, onSubmit: pop, onVehicle: openVehicleSearch },
    ['vehicleSearch'],
  ),
  WorkflowTripConfiguration: connectScreen(
    () => Placeholder,
    {
      onCancel: pop,
      onSubmit: () => popTo('Dashboard'),
      onAddCoDriver: () => push('SearchForCoDrivers'),
    },
    ['coDriverInformation'],
  ),
  ...inspectionRoutes({ push, pop, popTo, pushOrPop }, () => popTo('Dashboard'), [
    'vehicleInspection',
    'signature',
    'vehicleSearch',
  ]),
}

export function DashboardNavigator() {
  return <StackNavigator navName="dashboard" screens={screens} />
}
