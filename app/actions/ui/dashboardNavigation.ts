import { createStackActions } from 'app/core/navigation'
import type { AsyncAction } from 'app/types'
import { goto } from './rootNavigation'

export const { NavigationActions, routeNames, push, pop, popTo, pushOrPop, reset } =
  createStackActions('dashboard', [
    'Dashboard',
    'ChangeStatus',
    'FindLocation',
    'DailyLog',
    'DutyCycleHourRecap',
    'ReviewIssues',
    'ChangePastDutyStatus',
    'SearchForVehicle',
    'EditEldDriving',
    'ApplyDrivingTime',
    'SelectCoDriver',
    'TripConfiguration',
    'SearchForCoDrivers',
    'RoutingParameters',
    'ConnectELD',
    'TroubleshootELD',
    'SignLog',
    'CreateSignature',
    'TripWorkflow',
    'CustomerDetails',
    'Itinerary',
    'WorkflowTaskForm',
    'WorkflowTripConfiguration',
    'CreateDVIR',
    'EditDVIR',
    'ReviewVehicleDVIRs',
    'ReviewPreviousDVIR',
    'CheckDefects',
    'AddTractorDefects',
    'AddTrailerDefects',
    'AddDefect',
    'SignDVIR',
    'MechanicInspectionStart',
    'MechanicSignDVIR',
  ])

export const gotoDashboard =
  (): AsyncAction =>
  async ({ dispatch }) => {
    dispatch(reset())
    dispatch(goto('Dashboard'))
  }
