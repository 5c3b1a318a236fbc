import {
  finishOnboarding,
  gotoCarrierSelection,
  pop,
  popTo,
  push,
  pushOrPop,
  type routeNames,
  userDidLogin,
} from 'app/actions/ui/onboardingNavigation'
import type { AsyncAction } from 'app/types'
import { type ConnectedScreen, connectScreen } from 'app/ui/navigation/connectScreen'
import { Placeholder } from 'app/ui/navigation/Placeholder'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'

const screens: Record<(typeof routeNames)[number], ConnectedScreen> = {
  Welcome: connectScreen(() => Placeholder, {
    onLogin: () => push('Login'),
    onSignup: () => push('CreateAccount'),
  }),
  CreateAccount: connectScreen(() => Placeholder, {
    onBack: pop,
    onSignup: userDidLogin,
    onLogin: () => pushOrPop('Login'),
  }),
  Login: connectScreen(() => Placeholder, {
    onBack: pop,
    onForgotPassword: () => push('ForgotPassword'),
    onForcePasswordChange: oldPassword => push('EmailSent', { oldPassword }),
    onSignup: () => pushOrPop('CreateAccount'),
    onLogin: userDidLogin,
  }),
  ForgotPassword: connectScreen(() => Placeholder, {
    onBack: pop,
    onSubmit: () => push('EmailSent'),
    onPincode: () => push('EmailSent', { previousPincode: true }),
    onRememberPassword: () => pushOrPop('Login'),
  }),
  EmailSent: connectScreen(() => Placeholder, {
    onCancel: () => pushOrPop('Login'),
    onSubmit: () => pushOrPop('Login'),
  }),
  AddDriverInformation: connectScreen(() => Placeholder, {
    onCancel: () => popTo('Welcome'),
    onContinue: openCarrierOrRules,
  }),
  AddCarrierInformation: connectScreen(() => Placeholder, {
    onBack: pop,
    onContinue: () => push('SetupHOSRules'),
  }),
  SetupHOSRules: connectScreen(() => Placeholder, {
    onBack: pop,
    onFinish: openPermissionsOrCarriers,
  }),
  CarrierSummary: connectScreen(() => Placeholder, {
    onConfirm: () => push('PermissionPriming'),
  }),
  AuthorizedEmail: connectScreen(() => Placeholder, {
    onConfirm: () => push('PermissionPriming'),
    onSearchCarrier: () => push('SearchForCarrier'),
    onAcceptedRequest: () => push('CarrierSummary'),
  }),
  UnauthorizedEmail: connectScreen(() => Placeholder, {
    onSearchCarrier: () => push('SearchForCarrier'),
  }),
  SearchForCarrier: connectScreen(() => Placeholder, {
    onBack: pop,
    onRequest: carrierInfo => push('CarrierRequestSent', { carrierInfo }),
    onAcceptedRequest: () => push('CarrierSummary'),
  }),
  CarrierRequestSent: connectScreen(() => Placeholder, {
    onNoRequest: gotoCarrierSelection,
    onConfirm: () => push('PermissionPriming'),
    onOtherCarrierAcceptedRequest: () => push('CarrierSummary'),
  }),
  PermissionPriming: connectScreen(() => Placeholder, { onDone: finishOnboarding }),
}

const wizards = ['onboarding', 'carrierSelection'] as const

export function OnboardingNavigator() {
  return <StackNavigator navName="onboarding" screens={screens} wizards={wizards} />
}

/** A driver without a back-end account types in the carrier as well. */
function openCarrierOrRules(): AsyncAction {
  return async ({ dispatch, getState }) => {
    dispatch(push(getState().user?.isELogging ? 'AddCarrierInformation' : 'SetupHOSRules'))
  }
}

function openPermissionsOrCarriers(): AsyncAction {
  return async ({ dispatch, getState }) => {
    if (getState().user?.isELogging) dispatch(push('PermissionPriming'))
    else await dispatch(gotoCarrierSelection())
  }
}
