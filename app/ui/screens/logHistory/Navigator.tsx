import { showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, popTo, push, type routeNames } from 'app/actions/ui/logHistoryNavigation'
import { type ConnectedScreen, connectScreen } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { SearchForVehicle } from 'app/ui/screens/shared/SearchForVehicle'

const openVehicleSearch = () => push('SearchForVehicle')

const screens: Record<(typeof routeNames)[number], ConnectedScreen> = {
  LogHistory: connectScreen(() => Placeholder, {
    onShowMenu: showMainMenu,
    onLog: (logDate, editable) => push('ReviewLog', { logDate, editable }),
  }),
  ReviewLog: connectScreen(
    () => Placeholder,
    {
      onBack: pop,
      onSign: logDate => push('SignLog', { logDate }),
      onReview: logIssueType => push('ReviewIssues', { logIssueType }),
      onTripConfig: editable => push('ReviewTripConfiguration', { editable }),
      onAdd: () => push('ChangePastDutyStatus', { sequenceNo: null }),
      onEdit: sequenceNo => push('ChangePastDutyStatus', { sequenceNo }),
      onEditEldDriving: sequenceNo => push('EditEldDriving', { sequenceNo }),
    },
    ['reviewLog'],
  ),
  ReviewIssues: connectScreen(() => Placeholder, { onCancel: pop, onFinish: pop }),
  ReviewTripConfiguration: connectScreen(
    () => Placeholder,
    { onBack: pop, onConfirm: pop, onAddCoDriver: () => push('SearchForCoDrivers') },
    ['coDriverInformation'],
  ),
  SearchForCoDrivers: connectScreen(() => Placeholder, {
    onBack: pop,
    onConfirm: pop,
  }),
  ChangePastDutyStatus: connectScreen(
    () => Placeholder,
    { onCancel: pop, onUpdate: pop, onVehicle: openVehicleSearch },
    ['vehicleSearch'],
  ),
  SearchForVehicle: connectScreen(() => SearchForVehicle, {
    onBack: pop,
    onConfirm: pop,
  }),
  EditEldDriving: connectScreen(() => Placeholder, {
    onCancel: pop,
    onUpdate: pop,
    onApplyDriving: sequenceNo => push('ApplyDrivingTime', { sequenceNo }),
  }),
  ApplyDrivingTime: connectScreen(
    () => Placeholder,
    {
      onCancel: pop,
      onApply: () => popTo('ReviewLog'),
      onChangeCoDriver: () => push('SelectCoDriver'),
    },
    ['coDriverInformation'],
  ),
  SelectCoDriver: connectScreen(() => Placeholder, { onCancel: pop, onUpdate: pop }),
  FindLocation: connectScreen(() => Placeholder, { onCancel: pop, onSave: pop }),
  SignLog: connectScreen(
    () => Placeholder,
    {
      onCancel: pop,
      onAgree: () => popTo('LogHistory'),
      onVehicle: openVehicleSearch,
      onSignature: () => push('CreateSignature'),
    },
    ['vehicleSearch', 'signature'],
  ),
  CreateSignature: connectScreen(() => Placeholder, {
    onCancel: pop,
    onConfirm: pop,
  }),
}

export function LogHistoryNavigator() {
  return <StackNavigator navName="logHistory" screens={screens} />
}
