// @vitest-environment happy-dom
import { checkTtsStatus, loadNotificationSound, setMessagingTtsOption } from 'app/actions/messaging'
import { loadUser, updateCarrier } from 'app/actions/profile'
import { sound } from 'app/platform/sound'
import { speech } from 'app/platform/speech'
import { act } from 'react'
import { fillDisk } from 'simulation/testing/database'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { drawScreen, findControls, press, see, waitFor } from 'simulation/testing/screen'
import { afterEach, expect, test, vi } from 'vitest'
import { DriverProfileNavigator } from './Navigator'

/**
 * Replaced by each call of open; the helpers below read it when they run.
 */
let phone: Awaited<ReturnType<typeof startPhoneWithDriver>>

// The spies change objects that all tests here share, so a missing voice or chime would otherwise
// carry over into the next test.
afterEach(() => void vi.restoreAllMocks())

/**
 * Opens the settings with the given option and hardware. The spies must exist before the two
 * checks run, and the option must be stored before the screen is drawn, since the form takes its
 * initial value when it first appears.
 */
async function open(option: string, hasSpeech = true, hasChime = true) {
  if (!hasSpeech) vi.spyOn(speech, 'getVoices').mockRejectedValue(new Error('no voices'))
  if (!hasChime) vi.spyOn(sound, 'load').mockRejectedValue(new Error('no loudspeaker'))
  phone = await startPhoneWithDriver()
  await phone.dispatch(checkTtsStatus())
  await phone.dispatch(loadNotificationSound())
  await phone.dispatch(setMessagingTtsOption(option))
  await drawScreen(phone, <DriverProfileNavigator />)
  await press('Messaging Text-to-Speech Settings')
  await see('Please select a method')
}

/**
 * Only the beginnings of the row texts, which is enough for the search below.
 */
const rows = { SPEECH: 'Convert message text', CHIME: 'Play a notification', OFF: 'Do not notify' }
/**
 * Returns undefined for a disabled option, because only controls that the driver can use are
 * found.
 */
const findRow = (option: keyof typeof rows) =>
  findControls('[role=checkbox]').find(row => row.textContent?.startsWith(rows[option]))
const toggle = (option: keyof typeof rows) => act(async () => findRow(option)!.click())
const getOption = () => phone.getState().messages.ttsOption
/**
 * The OFF row is never disabled, so its absence means that the screen is gone.
 */
const hasClosed = () => waitFor(() => !findRow('OFF'))

// Each case lists the saved option, whether speech and chime work, and the option shown and saved.
// In the third case, speech falls back to the chime, which is missing too, so OFF remains.
test.each([
  ['SPEECH', true, true, 'SPEECH'],
  ['SPEECH', false, true, 'CHIME'],
  ['SPEECH', false, false, 'OFF'],
  ['CHIME', true, false, 'OFF'],
] as const)('option %s (speech %s, chime %s) becomes %s', async (option, speech, chime, shown) => {
  await open(option, speech, chime)
  expect(findRow(shown)!.getAttribute('aria-checked')).toBe('true')
  expect([Boolean(findRow('SPEECH')), Boolean(findRow('CHIME'))]).toEqual([speech, chime])
  await press('UPDATE')
  await hasClosed()
  expect(getOption()).toBe(shown)
})

// Regained speech must not change the selection: the form opened with the chime as fallback, and
// that is what UPDATE saves.
test('speech is available again after a successful check, and the saved option is remembered', async () => {
  await open('SPEECH', false)
  // Lets the next check reach the real functions again.
  vi.restoreAllMocks()
  await press('CHECK AGAIN')
  await waitFor(() => findRow('SPEECH'))
  expect(findRow('CHIME')!.getAttribute('aria-checked')).toBe('true')
  await press('UPDATE')
  await hasClosed()
  // Loads the user again to prove that the option comes from storage and not just from memory.
  await act(() => phone.dispatch(loadUser(phone.getState().user!)))
  expect(getOption()).toBe('CHIME')
})

test('the screen stays open and shows an error if no option is chosen or saving fails', async () => {
  await open('SPEECH')
  // Pressing the selected option clears it, which leaves the form without a choice.
  await toggle('SPEECH')
  await press('UPDATE')
  await see('Please select a notification method for incoming messages.')
  await press('DISMISS')
  await waitFor(() => findRow('OFF'))
  await toggle('OFF')
  // Makes writing the app state fail, so that the save is rejected.
  await fillDisk(phone.services.db, 'appState')
  await press('UPDATE')
  await see('disk is full')
  await press('BACK')
  await waitFor(() => findRow('OFF'))
  // The failed save must not have changed the option in the store.
  expect(getOption()).toBe('SPEECH')
})

// Without its feature flags the carrier has no messaging, so the screen has to close without a
// press.
test('the screen closes if the carrier turns off messaging', async () => {
  await open('SPEECH')
  await act(() => phone.dispatch(updateCarrier({ featureFlags: [] })))
  await hasClosed()
})
