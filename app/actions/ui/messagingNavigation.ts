/*
 * Provides the `messaging` stack's actions; `gotoMessaging` passes `fromMenu` through `reset`.
 */
import { createStackActions } from './createStackActions'

export const { NavigationActions, push, pop, reset } = createStackActions('messaging')
