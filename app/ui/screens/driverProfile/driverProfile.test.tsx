// @vitest-environment happy-dom
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { recordStatus, setCurrentDutyStatus } from 'app/actions/eld'
import { getAbsoluteAvatarPath, type UserValues, updateProfile } from 'app/actions/profile'
import { gotoDashboard } from 'app/actions/ui/appNavigation'
import { BackendError } from 'app/models/BackendError'
import { files } from 'app/platform/files'
import { getActiveItem } from 'app/reducers/nav'
import { BusyController } from 'app/ui/components/BusyController'
import { act } from 'react'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import {
  drawScreen,
  findControls,
  getName,
  press,
  see,
  type,
  waitFor,
} from 'simulation/testing/screen'
import { beforeEach, expect, test, vi } from 'vitest'
import { DriverProfileNavigator } from './Navigator'

/**
 * Each test gets a new phone, so changes to the backend, the disk or the driver don't leak into
 * the next one.
 */
let phone: Awaited<ReturnType<typeof startPhoneWithDriver>>

beforeEach(async () => {
  phone = await startPhoneWithDriver()
  await drawScreen(
    phone,
    <BusyController>
      <DriverProfileNavigator />
    </BusyController>,
  )
})

/**
 * Reads the state anew on each call, so it is suited for polling with waitFor.
 */
const getDriver = () => phone.getState().user!
/**
 * Lists what the driver can use right now. Controls behind an open dialog are missing, which is
 * why tests wait for a row to know that a dialog or screen has closed.
 */
const getNames = () => findControls().map(getName)
/** Waits until the driver can reach the control, and returns its full name. */
const read = (start: string) =>
  waitFor(() => getNames().find(name => name.startsWith(start)), start)

// CANCEL must keep the driver and the access token and return to the dashboard; CONTINUE must
// remove the token and lead to onboarding.
test.each([
  ['CANCEL', { isLoggedIn: true, accessToken: expect.any(String) }, 'Dashboard'],
  ['CONTINUE', { isLoggedIn: false, accessToken: null }, 'Onboarding'],
])('logging out offline shows a warning and obeys %s', async (answer, driver, item) => {
  // Starts from a known place, so that the final check can tell staying from leaving.
  await act(async () => phone.dispatch(gotoDashboard()))
  phone.backend.simulateConnectionFailed = true
  // Recorded while the connection is down, so the status stays unsent and has to appear in the
  // warning.
  await act(() => phone.dispatch(recordStatus({ dutyStatus: 1, useType: 0 }, 'late', 'Depot')))
  await press('Log out')
  await see('You have uncertified logs to review.')
  await press('LOG OUT')
  await see("it's possible recent changes may be lost")
  await see('• OFF DUTY at')
  await press(answer)
  await waitFor(() => !document.querySelector('[role=dialog]'))
  await waitFor(() => getActiveItem(phone.getState().nav) === item)
  expect(getDriver()).toMatchObject(driver)
})

// Completing the logout fails for as long as the database refuses to delete. The warning therefore
// has to return after each CONTINUE, and the driver stays logged in until there is room.
test('logging out with full storage shows a warning on each try', async () => {
  const { db } = phone.services
  await fillDisk(db, 'appState', 'DELETE')
  await press('Log out')
  await press('LOG OUT')
  await press('CONTINUE')
  await press('CONTINUE')
  await see('There was an error while syncing your profile.')
  expect(getDriver().isLoggedIn).toBe(true)
  await makeRoom(db)
  await press('CONTINUE')
  await waitFor(() => !getDriver().isLoggedIn)
})

test('logging out lists the changes that stay on the phone', async () => {
  await act(async () => phone.dispatch(gotoDashboard()))
  // Keeps the original function, since the replacement below calls it for all updates that it
  // doesn't refuse.
  const { updateDriverInfo } = phone.backend
  phone.backend.updateDriverInfo = async (token, version, fields) => {
    // Refuses only the duty cycle. The last name from the same change still gets through, so just
    // one of the two may be listed at the end.
    if ('duty_cycle_type' in fields) throw new BackendError('ValidationError')
    return updateDriverInfo(token, version, fields)
  }
  await act(() => phone.dispatch(updateProfile({ dutyCycleType: 'US_60/7', lastName: 'Lee' })))
  await press('Log out')
  await press('LOG OUT')
  await see(
    'You are logged out.\n\nThese are only on this phone. They will be sent when you log in',
  )
  await see('• Duty cycle')
  expect(document.body.textContent).not.toContain('• Last name')
  // The logout is complete before the dialog is answered; OK only leads on to onboarding.
  expect(getDriver().isLoggedIn).toBe(false)
  await press('OK')
  await waitFor(() => getActiveItem(phone.getState().nav) === 'Onboarding')
})

test('a driver who logs out while the log says driving is warned', async () => {
  // Status 3 is shown as DRIVING in the warning.
  await act(() => phone.dispatch(setCurrentDutyStatus(3, false)))
  await press('Log out')
  await press('LOG OUT')
  await see('Your current duty status is DRIVING.')
  await press('CANCEL')
  await read('Log out')
  // The warning comes before the logout begins, so CANCEL has nothing to undo.
  expect(getDriver().isLoggedIn).toBe(true)
})

test('canceling a slow logout keeps the driver logged in', async () => {
  const { backend, lines } = phone
  // A promise that never settles keeps the logout waiting until the driver cancels it.
  vi.spyOn(backend, 'unlockDriverFromAppInstall').mockReturnValue(new Promise(() => {}))
  await press('Log out')
  await press('LOG OUT')
  await see('SYNCING DRIVER PROFILE')
  await press('CANCEL')
  const countStarts = () => lines.filter(line => line.includes('detected user login')).length
  // One login is logged when the phone starts, the other when the app resumes after the canceled
  // logout. Waiting for the second proves that the app is running normally again.
  await waitFor(() => countStarts() === 2)
  await read('Log out')
  expect(getDriver().isLoggedIn).toBe(true)
})

// With these codes the driver can't stay logged in, so the warning offers no way back.
test.each(['DriverLockError', 'InvalidClientCredentials'])(
  'the error %s forces a logout and lists the unsent changes',
  async code => {
    // This status can't be sent once the backend refuses logs, which gives the warning something
    // to list.
    await act(() => phone.dispatch(recordStatus({ dutyStatus: 1, useType: 0 }, 'late', 'Depot')))
    vi.spyOn(phone.backend, 'updateDailyLogs').mockRejectedValue(new BackendError(code))
    await press('Log out')
    await press('LOG OUT')
    await see('you will be logged out immediately')
    await see('• OFF DUTY at')
    // OK must be the only control in reach. A CANCEL button would make the joined names differ.
    await waitFor(() => getNames().join() === 'OK')
    await press('OK')
    await waitFor(() => !getDriver().isLoggedIn)
  },
)

test('the list of states matches the country, and license and phone numbers are saved in their usual form', async () => {
  await press('Dana Whitlock')
  await press('COUNTRY')
  await press('USA')
  // Choosing the USA keeps the state that the driver already has.
  expect(await read('CDL')).toContain('MO - MISSOURI')
  await press('COUNTRY')
  await press('CANADA')
  await press('UPDATE')
  // The former state isn't in the Canadian list, so the form refuses to save until a province is
  // chosen.
  await see('Must select a CDL state.')
  await press('CDL STATE/PROVINCE')
  await press('ON - ONTARIO')
  await type('DRIVER LICENSE NUMBER', 'ab12')
  await type('DRIVER PHONE NUMBER', '+1 (816) 555-0142')
  await press('UPDATE')
  await read('Log out')
  // The license number is saved in capitals, and the phone number loses its punctuation and the
  // leading +1: "+1 (816) 555-0142" becomes "8165550142".
  const saved = { state: 'ON', licenseNumber: 'AB12', phoneNumber: '8165550142' }
  expect(getDriver()).toMatchObject(saved)
})

// Values that the driver didn't touch must not block the form, even if they contain characters
// such as "é" or "-".
test('the phone number can be changed if the office has entered an accent and a hyphen', async () => {
  const names = { firstName: 'José', licenseNumber: 'N655-440' }
  // Not marked as dirty, so the names count as data from the office and not as the driver's own
  // edits.
  await act(() => phone.dispatch(updateProfile(names, { isDirty: false })))
  await press('José Whitlock')
  await type('DRIVER PHONE NUMBER', '8165550142')
  await press('UPDATE')
  await waitFor(() => getDriver().phoneNumber === '8165550142')
  expect(getDriver()).toMatchObject(names)
})

test("saving a form keeps the office's changes to fields that the driver didn't edit", async () => {
  // Plays the part of the office: the values change in the store without becoming dirty.
  const change = (values: UserValues) =>
    act(() => phone.dispatch(updateProfile(values, { isDirty: false })))
  await press('Dana Whitlock')
  await type('LAST NAME', 'Lee')
  // Arrives while the form is open with the old number. Saving all of the form's values would
  // overwrite it.
  await change({ phoneNumber: '8165550000' })
  await press('UPDATE')
  await read('Log out')
  // Only the last name is dirty, because it is the only field that the driver edited.
  const profile = { lastName: 'Lee', phoneNumber: '8165550000', dirtyFields: ['lastName'] }
  expect(getDriver()).toMatchObject(profile)

  await press('Duty Cycle')
  await press('24-hour cycle reset')
  // The same conflict on the rules form, this time with the vehicle type.
  await change({ vehicleType: 'passenger' })
  await press('UPDATE')
  await read('Log out')
  // The dirty fields add up across both forms, and the vehicle type isn't among them.
  const rules = { vehicleType: 'passenger', dirtyFields: ['lastName', 'exUs24HourCycleReset'] }
  expect(getDriver()).toMatchObject(rules)
})

test('a new picture is only saved with the form, even if the profile changes in the meantime', async () => {
  // The text stands for the image data, so the saved file can be compared with it later.
  writeFileSync(join(phone.folder, 'photo.jpg'), 'smile')
  await press('Dana Whitlock')
  await press('Profile picture')
  await read('Cancel')
  expect(getNames()).toEqual(['Take Photo', 'Photo Library', 'Cancel'])
  await press('Photo Library')
  // An unrelated change to the profile while the form is open must neither save the new picture
  // nor discard it. The next line checks the former, the lines after UPDATE the latter.
  await act(() => phone.dispatch(updateProfile({ version: 9 })))
  expect(getDriver().avatarPath).toBeNull()
  await press('UPDATE')
  const path = await waitFor(() => getDriver().avatarPath)
  expect(await files.readText(getAbsoluteAvatarPath(path))).toBe('smile')

  await press('Dana Whitlock')
  await press('Profile picture')
  await press('Remove Photo')
  await press('UPDATE')
  await waitFor(() => getDriver().avatarPath === null)
  // Removing the picture must also delete its file. This is awaited separately, because the file
  // may still exist when the path is already null.
  await waitFor(async () => !(await files.exists(getAbsoluteAvatarPath(path))))
})

test('a failed save shows the reason and leaves the form open', async () => {
  // Lets updates of the user table fail, so the form can be opened but not saved.
  await fillDisk(phone.services.db, 'user', 'UPDATE')
  await press('Duty Cycle')
  await press('UPDATE')
  await see('disk is full')
  await press('BACK')
  // BACK has closed the error message. CANCEL can only be pressed if the form is still there.
  await press('CANCEL')
})

test('choosing other rules selects their first duty cycle, and going back restores the saved one', async () => {
  // The rules and the duty cycle must fit together, so the test saves both at once.
  const alaska = { hosRulesMode: 'INTRA_US_AK', dutyCycleType: 'AK_80/8' }
  await act(() => phone.dispatch(updateProfile(alaska)))
  // Picks a rule set and returns the full name of the duty cycle control, which includes the
  // selected cycle.
  const choose = async (rules: string) => {
    await press('RULE SELECTION')
    await press(rules)
    return read('PICK DUTY CYCLE')
  }
  await press('Duty Cycle')
  expect(await choose('U.S. Interstate')).toContain('U.S. 60hr/7 day')
  // Returning to the saved rules brings back the saved 80hr/8 day cycle.
  expect(await choose('Alaska')).toContain('Alaska 80hr/8 day')
  await press('24-hour cycle reset')
  await press('UPDATE')
  await read('Log out')
  // Trying out other rules must leave no trace: apart from the reset option, the saved rules are
  // the same as at the start.
  expect(getDriver()).toMatchObject({ ...alaska, exUs24HourCycleReset: true })
})
