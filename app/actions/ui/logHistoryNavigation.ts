/*
 * Builds the `logHistory` stack's actions from the route names listed here. `popTo` can return to
 * an earlier screen, such as from `CreateSignature` to `SignLog`.
 */
import { createStackActions } from 'app/core/navigation'

export const { NavigationActions, routeNames, push, pop, popTo, reset } = createStackActions(
  'logHistory',
  [
    'LogHistory',
    'ReviewLog',
    'ReviewIssues',
    'ReviewTripConfiguration',
    'SearchForCoDrivers',
    'ChangePastDutyStatus',
    'SearchForVehicle',
    'EditEldDriving',
    'ApplyDrivingTime',
    'SelectCoDriver',
    'FindLocation',
    'SignLog',
    'CreateSignature',
  ],
)
