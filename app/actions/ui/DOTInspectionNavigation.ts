/*
 * Builds the inspection stack's actions from its name and route names.
 */
import { createStackActions } from 'app/core/navigation'

export const { NavigationActions, routeNames, push, pop, popTo, reset } = createStackActions(
  'DOTInspection',
  ['DOTInspectionSetup', 'SendLogs', 'LogInspectionStart', 'InspectLogs'],
)
