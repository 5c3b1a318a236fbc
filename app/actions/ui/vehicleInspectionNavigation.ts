/*
 * Binds the shared stack actions to the `vehicleInspection` stack.
 */
import { createStackActions } from './createStackActions'

export const { NavigationActions, push, pop, popTo, pushOrPop, reset } =
  createStackActions('vehicleInspection')
