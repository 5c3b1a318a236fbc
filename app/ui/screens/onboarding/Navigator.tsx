/*
 * Wires the onboarding screens together: each screen only reports what happened through callbacks,
 * and the table here turns these into navigation actions. Route params carry what the next screen
 * must know, such as the old password or the chosen carrier. Two thunks pick the next step from
 * the user in the store, because the route differs for drivers with isELogging set. The paths meet
 * again at PermissionPriming, whose callback finishes onboarding.
 */
import {
  finishOnboarding,
  gotoCarrierSelection,
  pop,
  popTo,
  push,
  pushOrPop,
  userDidLogin,
} from 'app/actions/ui/onboardingNavigation'
import type { OnboardingRoutes } from 'app/actions/ui/routes'
import type { AsyncAction } from 'app/types'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { AddCarrierInformation } from './AddCarrierInformation'
import { AddDriverInformation } from './AddDriverInformation'
import { AuthorizedEmail } from './AuthorizedEmail'
import { CarrierRequestSent } from './CarrierRequestSent'
import { CarrierSummary } from './CarrierSummary'
import { CreateAccount } from './CreateAccount'
import { EmailSent } from './EmailSent'
import { ForgotPassword } from './ForgotPassword'
import { Login } from './Login'
import { PermissionPriming } from './PermissionPriming'
import { SearchForCarrier } from './SearchForCarrier'
import { SetupHOSRules } from './SetupHOSRules'
import { UnauthorizedEmail } from './UnauthorizedEmail'
import { Welcome } from './Welcome'

/** Lets a driver who signed up with the wrong address start again. */
const openWelcome = () => popTo('Welcome')

/**
 * Handlers return actions instead of dispatching them. The table is built while the module loads,
 * so helpers it names directly must exist by then: openWelcome stands above it, and the two thunks
 * below are hoisted function declarations. As const arrows down there, they would throw on load.
 */
const screens: Screens<OnboardingRoutes> = {
  Welcome: connectScreen(() => Welcome, {
    onLogin: () => push('Login'),
    onSignup: () => push('CreateAccount'),
  }),
  CreateAccount: connectScreen(() => CreateAccount, {
    onBack: pop,
    onSignup: userDidLogin,
    // CreateAccount and Login link to each other. A plain push in both directions would add a
    // screen to the stack with each switch.
    onLogin: () => pushOrPop('Login'),
  }),
  Login: connectScreen(() => Login, {
    onBack: pop,
    onForgotPassword: () => push('ForgotPassword'),
    // The param puts EmailSent in its EXPIRED mode, which asks for neither email nor pin.
    onForcePasswordChange: oldPassword => push('EmailSent', { oldPassword }),
    onSignup: () => pushOrPop('CreateAccount'),
    onLogin: userDidLogin,
  }),
  ForgotPassword: connectScreen(() => ForgotPassword, {
    onBack: pop,
    // Without params EmailSent assumes that a pin code was just sent; with previousPincode it asks
    // for the email address as well.
    onSubmit: () => push('EmailSent'),
    onPincode: () => push('EmailSent', { previousPincode: true }),
    onRememberPassword: () => pushOrPop('Login'),
  }),
  EmailSent: connectScreen(() => EmailSent, {
    onCancel: () => pushOrPop('Login'),
    // Setting a password doesn't log the driver in here. They return to Login, which emptied its
    // password field before leading to the reset.
    onSubmit: () => pushOrPop('Login'),
  }),
  AddDriverInformation: connectScreen(() => AddDriverInformation, {
    onCancel: openWelcome,
    onContinue: openCarrierOrRules,
  }),
  AddCarrierInformation: connectScreen(() => AddCarrierInformation, {
    onBack: pop,
    onContinue: () => push('SetupHOSRules'),
  }),
  SetupHOSRules: connectScreen(() => SetupHOSRules, {
    onBack: pop,
    onFinish: openPermissionsOrCarriers,
  }),
  CarrierSummary: connectScreen(() => CarrierSummary, {
    onConfirm: () => push('PermissionPriming'),
    onNoCarrier: gotoCarrierSelection,
  }),
  AuthorizedEmail: connectScreen(() => AuthorizedEmail, {
    onCancel: openWelcome,
    onConfirm: () => push('PermissionPriming'),
    onSearchCarrier: () => push('SearchForCarrier'),
    onAcceptedRequest: () => push('CarrierSummary'),
  }),
  UnauthorizedEmail: connectScreen(() => UnauthorizedEmail, {
    onCancel: openWelcome,
    onSearchCarrier: () => push('SearchForCarrier'),
  }),
  SearchForCarrier: connectScreen(() => SearchForCarrier, {
    onBack: pop,
    // The whole carrier is passed on, because the next screen displays it and uses it to refresh
    // or cancel the request.
    onRequest: carrierInfo => push('CarrierRequestSent', { carrierInfo }),
    onAcceptedRequest: () => push('CarrierSummary'),
    onPendingRequest: gotoCarrierSelection,
  }),
  CarrierRequestSent: connectScreen(() => CarrierRequestSent, {
    onNoRequest: gotoCarrierSelection,
    onConfirm: () => push('PermissionPriming'),
    onOtherCarrierAcceptedRequest: () => push('CarrierSummary'),
  }),
  PermissionPriming: connectScreen(() => PermissionPriming, { onDone: finishOnboarding }),
}

/**
 * The same names as the `state.wizard` entries that the screens read, such as the current email
 * and the found carriers.
 */
const wizards = ['onboarding', 'carrierSelection'] as const

export function OnboardingNavigator() {
  return <StackNavigator navName="onboarding" screens={screens} wizards={wizards} />
}

/** Opens the next step of the setup. Drivers without a backend account also enter their carrier. */
function openCarrierOrRules(): AsyncAction {
  return async ({ dispatch, getState }) => {
    // Read when the action runs, not when the table is built, so it reflects the user at that
    // moment. Without a user, the next screen is SetupHOSRules.
    dispatch(push(getState().user?.isELogging ? 'AddCarrierInformation' : 'SetupHOSRules'))
  }
}

/**
 * Follows SetupHOSRules. With isELogging set, the driver has already entered a carrier and goes on
 * to the permissions; the others must still find one. Awaiting the carrier selection lets its
 * failure reach the caller.
 */
function openPermissionsOrCarriers(): AsyncAction {
  return async ({ dispatch, getState }) => {
    if (getState().user?.isELogging) dispatch(push('PermissionPriming'))
    else await dispatch(gotoCarrierSelection())
  }
}
