/*
 * Builds the `driverProfile` stack's actions from the route names listed here, which are exported
 * as `routeNames` too.
 */
import { createStackActions } from 'app/core/navigation'

export const { NavigationActions, routeNames, push, pop, reset } = createStackActions(
  'driverProfile',
  [
    'DriverProfile',
    'EditDriverInformation',
    'ShowCarrierInformation',
    'ChangeHOSRules',
    'MessagingTtsSettings',
    'ChangePassword',
  ],
)
