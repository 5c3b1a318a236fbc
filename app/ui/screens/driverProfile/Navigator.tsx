/*
 * Connects the screens of the driver profile with the navigation. Each route names its component
 * and the actions for its callbacks: the profile pushes the other screens, and these pop back to
 * it both when canceled and after an update. The screens therefore need no knowledge of routes.
 */
import { gotoOnboarding, showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, push } from 'app/actions/ui/driverProfileNavigation'
import type { DriverProfileRoutes } from 'app/actions/ui/routes'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { ChangeHOSRules } from './ChangeHOSRules'
import { ChangePassword } from './ChangePassword'
import { DriverProfile } from './DriverProfile'
import { EditDriverInformation } from './EditDriverInformation'
import { MessagingTtsSettings } from './MessagingTtsSettings'
import { ShowCarrierInformation } from './ShowCarrierInformation'

/**
 * The keys must match the route names used in push below. The type ties them to the declared
 * routes, so a missing or misspelled screen doesn't compile.
 */
const screens: Screens<DriverProfileRoutes> = {
  DriverProfile: connectScreen(() => DriverProfile, {
    onShowMenu: showMainMenu,
    // Wrapped in a function, because the route name has to be supplied here; pop and showMainMenu
    // are passed as they are.
    onDriver: () => push('EditDriverInformation'),
    onCarrier: () => push('ShowCarrierInformation'),
    onHOSRules: () => push('ChangeHOSRules'),
    onTtsSettings: () => push('MessagingTtsSettings'),
    onChangePassword: () => push('ChangePassword'),
    onLogout: gotoOnboarding,
  }),
  EditDriverInformation: connectScreen(() => EditDriverInformation, {
    onBack: pop,
    onUpdate: pop,
  }),
  ShowCarrierInformation: connectScreen(() => ShowCarrierInformation, {
    onBack: pop,
    onUpdate: pop,
  }),
  ChangeHOSRules: connectScreen(() => ChangeHOSRules, { onCancel: pop, onUpdate: pop }),
  MessagingTtsSettings: connectScreen(() => MessagingTtsSettings, {
    onCancel: pop,
    onUpdate: pop,
  }),
  ChangePassword: connectScreen(() => ChangePassword, { onCancel: pop, onUpdate: pop }),
}

/**
 * The name selects the navigation stack whose top screen is shown.
 */
export function DriverProfileNavigator() {
  return <StackNavigator navName="driverProfile" screens={screens} />
}
