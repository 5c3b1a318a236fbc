import { createStackActions } from 'app/core/navigation'

export const { NavigationActions, routeNames, push, pop, popTo, pushOrPop, reset } =
  createStackActions('onboarding', [
    'Welcome',
    'CreateAccount',
    'Login',
    'ForgotPassword',
    'EmailSent',
    'AddDriverInformation',
    'AddCarrierInformation',
    'SetupHOSRules',
    'CarrierSummary',
    'AuthorizedEmail',
    'UnauthorizedEmail',
    'SearchForCarrier',
    'CarrierRequestSent',
    'PermissionPriming',
  ])
