import { gotoOnboarding, showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, push, type routeNames } from 'app/actions/ui/driverProfileNavigation'
import { type ConnectedScreen, connectScreen } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'

const screens: Record<(typeof routeNames)[number], ConnectedScreen> = {
  DriverProfile: connectScreen(() => Placeholder, {
    onShowMenu: showMainMenu,
    onDriver: () => push('EditDriverInformation'),
    onCarrier: () => push('ShowCarrierInformation'),
    onHOSRules: () => push('ChangeHOSRules'),
    onTtsSettings: () => push('MessagingTtsSettings'),
    onChangePassword: () => push('ChangePassword'),
    onLogout: gotoOnboarding,
  }),
  EditDriverInformation: connectScreen(() => Placeholder, {
    onBack: pop,
    onUpdate: pop,
  }),
  ShowCarrierInformation: connectScreen(() => Placeholder, {
    onBack: pop,
    onUpdate: pop,
  }),
  ChangeHOSRules: connectScreen(() => Placeholder, { onCancel: pop, onUpdate: pop }),
  MessagingTtsSettings: connectScreen(() => Placeholder, {
    onCancel: pop,
    onUpdate: pop,
  }),
  ChangePassword: connectScreen(() => Placeholder, { onCancel: pop, onUpdate: pop }),
}

export function DriverProfileNavigator() {
  return <StackNavigator navName="driverProfile" screens={screens} />
}
