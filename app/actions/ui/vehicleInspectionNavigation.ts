import { createStackActions } from 'app/core/navigation'

export const { NavigationActions, routeNames, push, pop, popTo, pushOrPop, reset } =
  createStackActions('vehicleInspection', [
    'DVIRHistory',
    'ReviewPreviousDVIR',
    'CreateDVIR',
    'EditDVIR',
    'SearchForVehicle',
    'ReviewVehicleDVIRs',
    'CheckDefects',
    'AddTractorDefects',
    'AddTrailerDefects',
    'AddDefect',
    'SignDVIR',
    'MechanicInspectionStart',
    'MechanicSignDVIR',
    'CreateSignature',
  ])
