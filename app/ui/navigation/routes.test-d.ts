import * as nav from 'app/actions/ui/dashboardNavigation'
import { push, pushOrPop, reset } from 'app/actions/ui/dashboardNavigation'
import { reset as resetChats } from 'app/actions/ui/messagingNavigation'
import * as onboarding from 'app/actions/ui/onboardingNavigation'
import type { OnboardingRoutes } from 'app/actions/ui/routes'
import { logRoutes } from 'app/ui/screens/logHistory/logRoutes'
import { CarrierRequestSent } from 'app/ui/screens/onboarding/CarrierRequestSent'
import { EmailSent } from 'app/ui/screens/onboarding/EmailSent'
import { connectScreen, type Screens } from './connectScreen'

// Mistakes that must not compile. Nothing here runs: the type check reports each mistake that
// compiles.

// @ts-expect-error: the route is misspelled
push('DailyLogs')
// @ts-expect-error: the route belongs to another stack
push('EmailSent')
// @ts-expect-error: the parameter is misspelled
onboarding.push('EmailSent', { oldPasword: 'sesame' })
// @ts-expect-error: the parameter has another type
onboarding.push('EmailSent', { oldPassword: 1 })
// @ts-expect-error: the parameter is missing
push('SignLog')
// @ts-expect-error: one of the two needs a parameter
push(Math.random() > 0.5 ? 'DailyLog' : 'SignLog')
// @ts-expect-error: the route takes no parameters
push('ChangeStatus', { logDate: '2024-03-05' })
// @ts-expect-error: the parameter is missing
pushOrPop('SignLog')
// @ts-expect-error: the route to return to is misspelled
nav.popTo('DailyLogs')
// @ts-expect-error: the first route takes no parameters
reset({ fromMenu: true })
// @ts-expect-error: the parameter is misspelled
resetChats({ fromMenus: true })
// @ts-expect-error: the stack has no such screen
logRoutes(nav, { home: 'ReviewLog' })

const { pop } = onboarding
const emailSent = connectScreen(() => EmailSent, { onCancel: pop, onSubmit: pop })
const carrierRequestSent = connectScreen(() => CarrierRequestSent, {
  onNoRequest: pop,
  onConfirm: pop,
  onOtherCarrierAcceptedRequest: pop,
})
// @ts-expect-error: the screen has one more exit
connectScreen(() => EmailSent, { onCancel: pop })

type Routes = Pick<OnboardingRoutes, 'EmailSent' | 'CarrierRequestSent'>

export const tables: Screens<Routes>[] = [
  { EmailSent: emailSent, CarrierRequestSent: carrierRequestSent },
  // @ts-expect-error: a route has no screen
  { EmailSent: emailSent },
  // @ts-expect-error: the screen needs a parameter that the route doesn't have
  { EmailSent: carrierRequestSent, CarrierRequestSent: carrierRequestSent },
  // @ts-expect-error: there is no such route
  { EmailSent: emailSent, CarrierRequestSent: carrierRequestSent, Emails: emailSent },
]
