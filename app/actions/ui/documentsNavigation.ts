import { createStackActions } from 'app/core/navigation'

export const { NavigationActions, routeNames, push, pop, popTo, reset } = createStackActions(
  'documents',
  ['Documents', 'Document', 'SearchForVehicle'],
)
