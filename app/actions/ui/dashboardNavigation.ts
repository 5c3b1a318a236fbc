/*
 * Provides the dashboard stack's actions, and one that opens the dashboard on its first screen.
 */
import type { AsyncAction } from 'app/types'
import { createStackActions } from './createStackActions'
import { goto } from './rootNavigation'

export const { NavigationActions, push, pop, popTo, pushOrPop, reset } =
  createStackActions('dashboard')

export const gotoDashboard =
  (): AsyncAction =>
  async ({ dispatch }) => {
    // `goto` alone would show the screen that was left open.
    dispatch(reset())
    dispatch(goto('Dashboard'))
  }
