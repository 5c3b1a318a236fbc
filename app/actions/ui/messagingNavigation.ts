import { createStackActions } from 'app/core/navigation'

export const { NavigationActions, routeNames, push, pop, reset } = createStackActions('messaging', [
  'ChatHistory',
  'ChatRoom',
])
