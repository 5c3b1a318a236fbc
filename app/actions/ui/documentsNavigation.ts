/*
 * Provides the actions of the `documents` stack, typed by its routes.
 */
import { createStackActions } from './createStackActions'

export const { NavigationActions, push, pop, popTo, reset } = createStackActions('documents')
