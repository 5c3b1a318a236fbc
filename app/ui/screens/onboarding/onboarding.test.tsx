// @vitest-environment happy-dom
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { recordStatus } from 'app/actions/eld'
import { createAccount, login, requestResetPassword } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { forceSync } from 'app/actions/sync'
import { gotoCarrierSelection, push } from 'app/actions/ui/onboardingNavigation'
import { configureCategories, formatRecord, type LogRecord } from 'app/core/logging'
import { redact } from 'app/core/redact'
import { BackendError } from 'app/models/BackendError'
import { Carrier } from 'app/models/ModelRegistry'
import { crashReporter } from 'app/platform/crashReporter'
import { getActiveItem } from 'app/reducers/nav'
import { act } from 'react'
import { demoDriver } from 'simulation/backend/seed'
import { startPhone } from 'simulation/testing/phone'
import { drawScreen, press, see, type, waitFor } from 'simulation/testing/screen'
import { beforeEach, expect, test, vi } from 'vitest'
import { OnboardingNavigator } from './Navigator'

/**
 * Replaced before each test. The helpers below read it when they are called, so they work with the
 * phone of the running test.
 */
let phone: Awaited<ReturnType<typeof startPhone>>

// The phone comes first, because the screen is drawn for it.
beforeEach(async () => {
  phone = await startPhone()
  await drawScreen(phone, <OnboardingNavigator />)
})

/**
 * Has no account until a test creates one, unlike `demoDriver`, who comes from the backend's seed.
 */
const newDriver = { email: 'new@korvanta.example', password: 'driver-2' }

/**
 * Names the screen on top of the onboarding stack, which is the last route. An empty stack would
 * throw here.
 */
const getRoute = () => phone.getState().nav.onboarding.routes.at(-1)!.routeName

// Goes through the screens as a driver would, while the test plays the carriers by calling the
// backend directly.
test('a driver can sign up, and join another carrier after the first one rejects the request', async () => {
  const { backend, dispatch, getState } = phone
  await press('SIGN UP')
  // The space after the address must not end up in the account, because the backend calls below
  // use the address without it.
  await type('Email', `${newDriver.email} `)
  await type('Password', newDriver.password)
  await type('Confirm Password', newDriver.password)
  await press("I'm creating a DRIVER account.")
  await press('SIGN UP')
  await waitFor(() => getRoute() === 'AddDriverInformation')
  // Skips the forms for the driver's information and goes straight to choosing a carrier.
  await act(() => dispatch(gotoCarrierSelection()))

  await press('FIND YOUR CARRIER')
  // With its spaces the pattern has four characters, which the limits would allow. The message
  // appears only if the spaces are not counted, leaving two.
  await type('SEARCH CARRIERS', ' ab ')
  await press('Search')
  await see('The search pattern must be between 3 and 60 characters.')
  await type('SEARCH CARRIERS', '9001')
  await press('Search')
  await press('Bluegrass')
  await press('REQUEST')
  await see('APPROVAL\nPENDING')
  // The rejection happens in the backend alone. The phone still shows the pending request until
  // REFRESH fetches the new status.
  await backend.DEBUGCarrierReplyToDriver('102', newDriver.email, 'REJECTED')
  await press('REFRESH')
  await see('REQUEST\nREJECTED')

  // An invitation from the other carrier changes the path: the driver confirms it instead of
  // sending a request, so no further reply is needed.
  await backend.DEBUGCarrierInviteDriver('101', newDriver.email)
  await press('BACK')
  await press('Hoosier')
  await press('CONFIRM')
  await press('DONE')
  await waitFor(() => getActiveItem(getState().nav) === 'Dashboard')
  // Checks the carrier too, since the dashboard alone would not tell which of the two the driver
  // has joined.
  expect(getState()).toMatchObject({ user: { isLoggedIn: true }, carrier: { remoteId: '101' } })
})

/**
 * Starts at the welcome screen and stops after pressing the button. It doesn't wait for a route,
 * because its callers expect different outcomes, such as a confirmation or an error.
 */
async function logIn({ email, password }: { email: string; password: string }) {
  await press('LOG IN')
  await type('Email', email)
  await type('Password', password)
  await press('LOGIN')
}

// The other phone logs in first and takes the driver, so the login on this phone runs into the
// conflict.
test('each login that logs the driver out of another phone needs confirmation', async () => {
  const { backend } = phone
  const otherPhone = await backend.createAppInstall('other', 'other')
  const { accessToken } = await backend.login(otherPhone, demoDriver.email, demoDriver.password)
  await backend.lockDriverToAppInstall(accessToken)

  await logIn(demoDriver)
  // Canceling must not count as consent. The second LOGIN has to ask again, or there would be no
  // PROCEED to press.
  await press('CANCEL')
  await press('LOGIN')
  await press('PROCEED')
  await waitFor(() => getRoute() === 'PermissionPriming')
})

// Only the second status may be listed as unsent, because the first one is synchronized before the
// other phone takes over.
test('a driver who continues on another phone sees what this phone has not sent', async () => {
  const { backend, dispatch } = phone
  await act(async () => {
    await dispatch(login(demoDriver))
    await dispatch(markUserAsLoggedIn())
    await dispatch(recordStatus({ dutyStatus: 4, useType: 0 }, 'sent', 'Depot'))
    await dispatch(forceSync())
    const otherPhone = await backend.createAppInstall('other', 'other')
    const { accessToken } = await backend.login(otherPhone, demoDriver.email, demoDriver.password)
    await backend.lockDriverToAppInstall(accessToken, true)
    // Recorded after the other phone has taken the driver, so this phone can no longer deliver it.
    await dispatch(recordStatus({ dutyStatus: 4, useType: 2 }, 'not sent', 'Depot'))
  })
  await see('You have been automatically logged out')
  // The whole text of the dialog is needed to check what stands between the introduction and the
  // closing sentence. The pattern leaves room for exactly one entry there, so listing the
  // synchronized status as well would fail. Time and date are matched loosely, as they depend on
  // the clock.
  const { textContent } = document.querySelector('[role=dialog]')!
  expect(textContent).toMatch(
    /on it again:\n\n• ON DUTY YARD MOVE at \d+:\d\d [AP]M on \w+ \d+\n\nIf you switch to another phone first, enter them there\.DISMISS$/,
  )
})

// Each row holds the error code, the reason within it and a part of the expected text. The two
// rows with the same code show that a known reason takes precedence and that the general message
// is used without one.
test.each([
  ['InvalidRequest', 'IncompatibleVersion', 'Please open Play Store and update Korvanta.'],
  ['InvalidUserCredentials', 'AccountLocked', 'your account has been set inactive'],
  ['InvalidUserCredentials', undefined, 'Invalid username or password.'],
  ['InternalError', undefined, 'contact support.\n\nXRID: 42'],
])('a login refused with %s, %s shows the reason', async (code, reason, text) => {
  // Every refusal carries the id 42, but only the row for the internal error expects to see it.
  const refusal = new BackendError(code, { errors: [{ reason }], xrid: '42' })
  vi.spyOn(phone.backend, 'login').mockRejectedValue(refusal)
  await logIn(demoDriver)
  await see(text)
})

/**
 * Fills in the form for a new password, which must already be open. The outcome is left to the
 * caller, since the pin may be refused.
 */
async function setPassword(pincode: string, password: string) {
  await type('Pin', pincode)
  await type('Password', password)
  await type('Confirm Password', password)
  await press('SUBMIT')
}

/** Logs in with the given password. The email address is still there from the previous screens. */
async function logInAgain(password: string) {
  // The form for the new password has a field with the same label. Without waiting for the login
  // screen, the text could be typed into the wrong one.
  await waitFor(() => getRoute() === 'Login')
  await type('Password', password)
  await press('LOGIN')
  await waitFor(() => getRoute() === 'PermissionPriming')
}

// Covers a refusal at both stages, first of the request for a pin and then of the pin itself, each
// followed by a successful second attempt.
test('a driver who forgot the password gets a pin code and sets a new password', async () => {
  await press('LOG IN')
  await type('Email', demoDriver.email)
  await press('Forgot your password?')
  // Refuses a single request. The second SUBMIT reaches the simulated backend again, with the same
  // address still in the form.
  vi.spyOn(phone.backend, 'requestResetPassword').mockRejectedValueOnce(
    new BackendError('InvalidRequest'),
  )
  await press('SUBMIT')
  await see('Invalid email address.')
  await press('DISMISS')
  await press('SUBMIT')
  await see(`We just sent an email to ${demoDriver.email}`)

  // The simulated backend refuses this pin and accepts the one typed further down.
  await setPassword('000000', 'sesame-2')
  await see('go back and try again with a new pincode.')
  // The password is still in the form.
  await press('BACK')
  await type('Pin', '246810')
  await press('SUBMIT')
  // Succeeds only if the password typed along with the refused pin was kept and saved.
  await logInAgain('sesame-2')
})

test("a driver who already has a pin code doesn't request another one, and can correct the email address", async () => {
  const { backend, dispatch } = phone
  // Requests the pin before the spy is installed, so the spy sees only what the screens do
  // afterwards.
  await act(() => dispatch(requestResetPassword({ email: demoDriver.email })))
  const request = vi.spyOn(backend, 'requestResetPassword')
  await press('LOG IN')
  await press('Forgot your password?')
  await press('Already have a pincode?')
  // Skipping the request still needs an address, because the next form uses it together with the
  // pin.
  await see('Email is required.')
  // Differs from the driver's address, but is enough to open the next form, where it gets
  // corrected.
  await type('Email', 'driver@korvanta')
  await press('Already have a pincode?')
  await see('RESET\nPASSWORD')
  await type('Email', demoDriver.email)
  await setPassword('246810', 'sesame-2')
  await logInAgain('sesame-2')
  // Checked at the very end, so that it covers the complete path including the login.
  expect(request).not.toHaveBeenCalled()
})

// Collects everything the app reports while passwords are typed, refused, changed and used, then
// searches both the collected lines and the files on the phone for each password.
test('a typed password never appears in log lines, breadcrumbs or files', async () => {
  const { backend, folder, getState } = phone
  const lines: string[] = []
  // Breadcrumbs go into the same list as the log lines. The prefix makes it possible to check
  // below that some were recorded at all.
  vi.spyOn(crashReporter, 'addBreadcrumb').mockImplementation(breadcrumb =>
    lines.push(`breadcrumb ${JSON.stringify(breadcrumb)}`),
  )
  // Receives log records next to the phone's own file handler. At level TRACE even the most
  // detailed messages reach both, so the files are tested with the same content.
  const handler = { handle: (record: LogRecord) => lines.push(formatRecord(record)) }
  configureCategories({
    root: { level: 'TRACE', handlers: [handler, phone.logging.handlers.file] },
  })
  // In order: a password that is refused, the current one, and the one that replaces it.
  const secrets = ['wrong-Hx7!', demoDriver.password, 'fresh-Qz9?']

  await logIn({ email: ` ${demoDriver.email} `, password: secrets[0] })
  await see('Invalid username or password.')
  await press('BACK')
  // Makes the backend refuse a correct password once, which leads to the form for a new one. Later
  // logins go through to the simulated backend.
  const expired = new BackendError('InvalidRequest', {
    errors: [{ reason: 'PasswordChangeRequired' }],
  })
  vi.spyOn(backend, 'login').mockRejectedValueOnce(expired)
  await type('Password', demoDriver.password)
  await press('LOGIN')
  await see('SET NEW\nPASSWORD')
  await type('Password', secrets[2])
  await type('Confirm Password', secrets[2])
  // The log of actions would contain this.
  lines.push(redact(JSON.stringify(getState())))
  await press('SUBMIT')
  await waitFor(() => getRoute() === 'Login')
  await type('Password', secrets[2])
  await press('LOGIN')
  await waitFor(() => getRoute() === 'PermissionPriming')

  // Ends the phone before its folder is read, so that the search covers what it leaves behind.
  await phone.end()
  // Reads every file at any depth. Latin-1 turns each byte into one character, so binary files can
  // be searched for the plain ASCII passwords as well.
  const files = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => readFileSync(join(entry.parentPath, entry.name), 'latin1'))
  // Guards against passing for the wrong reason: if nothing had been recorded, no password would
  // be found either.
  expect(lines.length).toBeGreaterThan(50)
  expect(lines.some(line => line.startsWith('breadcrumb'))).toBe(true)
  for (const secret of secrets) {
    // Comparing the matches with an empty list makes a failure print the lines concerned, not just
    // a count.
    expect(lines.filter(line => line.includes(secret))).toEqual([])
    expect(files.filter(file => file.includes(secret))).toEqual([])
  }
})

// Follows one request through a lost connection, a retry and a cancellation that crosses with the
// carrier's approval.
test('a failed request to join a carrier can be retried, and canceling it too late shows that it was accepted', async () => {
  const { backend, dispatch } = phone
  await act(() => dispatch(createAccount(newDriver)))
  // The async callback gives `act` a promise to wait for, whatever `dispatch` returns for this
  // action.
  await act(async () => dispatch(push('SearchForCarrier')))
  await type('SEARCH CARRIERS', 'bluegrass')
  await press('Search')
  await press('Bluegrass')
  // Stays in force until it is switched off below, so the retry happens only after the connection
  // is back.
  backend.simulateConnectionFailed = true
  await press('REQUEST')
  await see('Server connection failed. Please try again.')
  await press('DISMISS')
  backend.simulateConnectionFailed = false
  await press('REQUEST')
  await see('APPROVAL\nPENDING')

  // The carrier accepts the request while the driver is canceling it.
  await backend.DEBUGCarrierReplyToDriver('102', newDriver.email, 'ACCEPTED')
  // The phone has not refreshed since the approval, so it still offers to cancel. The attempt is
  // what reveals the new status, and OK leads on to the carrier that approved.
  await press('CANCEL')
  await press('YES')
  await press('OK')
  await see('The carrier listed below has approved your request to join.')
})

test("requests to join a carrier follow the backend's state, even if its responses are lost", async () => {
  const { backend, dispatch, getState } = phone
  // Lets the next call of the method do its work in the backend and then fails as if the response
  // had been lost. The backend has changed by then, while the phone sees only an error.
  const loseAnswer = (name: 'requestJoinCarrier' | 'cancelRequestJoinCarrier') => {
    // Taken before the spy replaces the method. Looking it up inside the mock would make the mock
    // call itself.
    const send = backend[name]
    vi.spyOn(backend, name).mockImplementationOnce(async (...values) => {
      await send(...values)
      throw new BackendError('ConnectionFailed')
    })
  }
  await act(() => dispatch(createAccount(newDriver)))
  await act(() => dispatch(gotoCarrierSelection()))
  await press('FIND YOUR CARRIER')
  await type('SEARCH CARRIERS', 'bluegrass')
  await press('Search')
  await press('Bluegrass')
  loseAnswer('requestJoinCarrier')
  // Although the call fails, the pending request must show, because the backend has stored it.
  await press('REQUEST')
  await see('APPROVAL\nPENDING')
  loseAnswer('cancelRequestJoinCarrier')
  await press('CANCEL')
  await press('YES')
  // The same holds for canceling: the request is gone in the backend, so the driver returns to the
  // selection despite the error.
  await waitFor(() => getRoute() === 'UnauthorizedEmail')

  // A request that the phone doesn't know about blocks the new one, but the driver can cancel it.
  await backend.requestJoinCarrier(getState().user!.accessToken!, '101')
  await press('FIND YOUR CARRIER')
  await press('Bluegrass')
  // Refuses the request for the second carrier once, as a conflict with the one that exists
  // already.
  vi.spyOn(backend, 'requestJoinCarrier').mockRejectedValueOnce(
    new BackendError('NodeAlreadyExists'),
  )
  await press('REQUEST')
  // Closing the notice opens the request that is in the way. It therefore names Hoosier, not
  // Bluegrass, which the driver has just chosen.
  await press('DISMISS')
  await see('APPROVAL\nPENDING')
  await see('Hoosier')
})

// Opens two screens that need a carrier or a request for a driver who has neither.
test('a driver without a carrier or a request returns to the carrier selection', async () => {
  const { dispatch } = phone
  await act(() => dispatch(createAccount(newDriver)))
  await act(async () => dispatch(push('CarrierSummary')))
  await waitFor(() => getRoute() === 'UnauthorizedEmail')

  // Built by hand, because the backend has no request from which the phone could get a carrier to
  // show.
  const carrierInfo = new Carrier({ remoteId: '101', name: 'Hoosier Timber Haul' })
  await act(async () => dispatch(push('CarrierRequestSent', { carrierInfo })))
  // Refreshing finds no request in the backend, and going back must still lead to the selection.
  await press('REFRESH')
  await press('BACK')
  await waitFor(() => getRoute() === 'UnauthorizedEmail')
})
