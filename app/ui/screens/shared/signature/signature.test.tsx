// @vitest-environment happy-dom
import { updateDailyLogs } from 'app/actions/dailyLog'
import { SET_LOGS } from 'app/actions/dailyLog/types'
import { setUser } from 'app/actions/profile'
import { setSignature } from 'app/actions/signature'
import { push } from 'app/actions/ui/logHistoryNavigation'
import { setSelectedVehicle } from 'app/actions/vehicleSearch'
import { EventType } from 'app/models/log/eldEventCodes'
import { LogDate } from 'app/models/log/LogDate'
import { Vehicle } from 'app/models/ModelRegistry'
import { files } from 'app/platform/files'
import { LogHistoryNavigator } from 'app/ui/screens/logHistory/Navigator'
import { act } from 'react'
import { signature as oldSignature } from 'simulation/backend/seed/signature'
import { fillDisk, makeRoom } from 'simulation/testing/database'
import { drawSignature, picture } from 'simulation/testing/drawSignature'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { drawScreen, findControls, getName, press, see, type } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { beginStroke, extendStroke, getPaths, noInk } from './ink'

/**
 * Starts a phone, opens yesterday's log as an editable review and goes on to the signing screen,
 * where the tests below begin. The phone's own functions are returned along with
 * `getCertifications`.
 */
async function openYesterday() {
  const phone = await startPhoneWithDriver()
  const logDate = LogDate.offset(phone.getState().dailyLogs.today!.date, -1)
  await drawScreen(phone, <LogHistoryNavigator />)
  await act(async () => phone.dispatch(push('ReviewLog', { logDate, editable: true })))
  await press('You must sign this log')
  // A function rather than a list, because it has to read the current state each time. Tests call
  // it after failed and after successful attempts.
  const getCertifications = () =>
    phone
      .getState()
      .dailyLogs.byDate[logDate].eldEvents.filter(
        ({ eventType }) => eventType === EventType.DriverCertification,
      )
  return { ...phone, getCertifications }
}

/**
 * False means just that no control found has this name, so a misspelt name gives false as well.
 */
const isEnabled = (name: string) => findControls().some(control => getName(control) === name)

test('the driver can draw a signature and sign with it, even after a failed attempt', async () => {
  const { db, getState, getCertifications } = await openYesterday()
  expect(isEnabled('AGREE')).toBe(false)
  await press('ADD A SIGNATURE')
  expect(isEnabled('CONFIRM')).toBe(false)
  // This first drawing is there to be cleared. CONFIRM has to be unavailable again afterwards, as
  // it was before anything was drawn.
  await drawSignature()
  await press('CLEAR ALL')
  expect(isEnabled('CONFIRM')).toBe(false)
  await drawSignature()

  // Only the first write fails. After that, the spy passes calls on to the real `write`, so the
  // second CONFIRM saves the same drawing without drawing it again.
  const write = vi.spyOn(files, 'write').mockRejectedValueOnce(new Error('disk is full'))
  await press('CONFIRM')
  await see('disk is full')
  await press('DISMISS')
  await press('CONFIRM')
  await see('Saved Signature')
  // The file and the user's state hold the bare base64 text. The `data:` prefix is added when the
  // signature is used, as the certification at the end of this test shows.
  expect(write).toHaveBeenLastCalledWith(expect.stringMatching(/\.signature$/), picture)
  expect(getState().user!.signatureData).toBe(picture)

  // The second failure hits the database instead of the file, when the certification itself is
  // stored.
  await fillDisk(db, 'dailyLogEvent')
  await press('AGREE')
  await see('disk is full')
  // A certification that couldn't be stored must not show up in the state either, or the log would
  // look signed.
  expect(getCertifications()).toEqual([])
  await makeRoom(db)
  await press('DISMISS')
  await press('AGREE')
  await see('LOG HISTORY')
  // Matching against a list also checks its length, so the failed attempt must not have left a
  // second certification.
  expect(getCertifications()).toMatchObject([
    { eventCode: 1, signatureData: `data:image/png;base64,${picture}` },
  ])
})

test('an unsaved signature is used once, and deletes the saved one', async () => {
  const { getState } = await openYesterday()
  const user = getState().user!
  const path = `${files.library}/${user.remoteId}.signature`
  // `oldSignature` is a data URI. The part after the comma is the base64 text, which is the form
  // in which signatures are saved.
  await files.write(path, oldSignature.split(',')[1])
  await press('ADD A SIGNATURE')
  // Saving is on at first, as the previous test relies on, so this press turns it off.
  await press('SAVE SIGNATURE')
  await drawSignature()
  await press('CONFIRM')
  await press('EDIT SIGNATURE')
  // Confirming without saving has to remove the old file too. The new drawing is then found only
  // in the wizard's state.
  expect(await files.exists(path)).toBe(false)
  expect(getState().user!.signatureData).toBeNull()
  expect(getState().wizard.signature!.signature).toBe(`data:image/png;base64,${picture}`)
})

test("a driver without an account can sign, but can't save the signature", async () => {
  const { dispatch, getState } = await openYesterday()
  // Replaces the user by a copy without a `remoteId`, the ID that the name of the signature file
  // is made from.
  await act(async () => dispatch(setUser(getState().user!.clone({ remoteId: null }))))
  await press('ADD A SIGNATURE')
  expect(isEnabled('SAVE SIGNATURE')).toBe(false)
  await drawSignature()
  await press('CONFIRM')
  await see('EDIT SIGNATURE')
  // The drawing in the wizard's state is enough for signing, even though nothing was saved.
  expect(isEnabled('AGREE')).toBe(true)
})

test("another signer enters a name, and doesn't change the driver's signature", async () => {
  const { dispatch, getState } = await openYesterday()
  // These parameters make the signature screen ask for a name and keep the drawing out of the
  // driver's profile.
  const params = { requireName: true, allowSavingSignature: false }
  await act(async () => dispatch(push('CreateSignature', params)))
  await drawSignature()
  // One letter is too short on purpose, so that the first CONFIRM fails.
  await type('FIRST NAME', 'J')
  await type('LAST NAME', 'Ortiz')
  await press('CONFIRM')
  await see('First name must be between 2 and 30 characters.')
  // A rejected name must keep the drawing from being recorded as well.
  expect(getState().wizard.signature!.signature).toBeNull()
  await type('FIRST NAME', 'Jo')
  await press('CONFIRM')
  await see('EDIT SIGNATURE')
  const signature = `data:image/png;base64,${picture}`
  expect(getState().wizard.signature).toEqual({ signature, firstName: 'Jo', lastName: 'Ortiz' })
  expect(getState().user!.signatureData).toBeNull()
})

test('the driver picks the vehicle for signing if no log has one', async () => {
  const { dispatch, getState, getCertifications } = await openYesterday()
  // Without vehicles in the logs, `findSigningVehicle` falls through to the vehicle picked in the
  // search, and reports that one must be picked.
  const logs = getState().dailyLogs.all.map(log => log.clone({ vehicles: [] }))
  await act(async () => {
    dispatch({ type: SET_LOGS, logs })
    dispatch(setSignature(oldSignature))
  })
  await press('AGREE')
  await see('A vehicle is required to sign the daily log.')
  await press('DISMISS')
  await see('Click to search for vehicle')
  const vehicle = new Vehicle({ remoteId: '7', cmvPowerUnitNumber: 'PL-7' })
  // Stands for choosing a search result, without going through the search screen.
  await act(async () => dispatch(setSelectedVehicle(vehicle)))
  await see('PL-7')
  await press('AGREE')
  await see('LOG HISTORY')
  expect(getCertifications()).toHaveLength(1)
  const { date } = getState().dailyLogs.today!
  // Read again after signing, because the logs collected at the start don't contain the new
  // certification.
  const log = getState().dailyLogs.byDate[LogDate.offset(date, -1)]
  // The certification refers to its vehicle by an instance ID. Looking it up in the log proves
  // that the picked vehicle was added there too.
  expect(log.getVehicleByInstanceId(getCertifications()[0].vehicleInstanceId)).toMatchObject({
    vehiclePowerUnitNumber: 'PL-7',
  })
})

test("a log that has changed since the driver reviewed it can't be signed", async () => {
  const { dispatch, getState, getCertifications } = await openYesterday()
  await act(async () => dispatch(setSignature(oldSignature)))
  // The last log is today's, so the one before it is yesterday's, which is open on the screen.
  const log = getState().dailyLogs.all.at(-2)!
  const { sequenceNo } = log.activeEldEvents.at(-1)!
  // Deletes the last active event behind the open screen, so the log differs from what the driver
  // was shown.
  await act(() => dispatch(updateDailyLogs(days => days.deleteEldEvent(log.date, sequenceNo!))))
  await press('AGREE')
  await see('The daily log has changed since you looked it over.')
  expect(getCertifications()).toEqual([])
  await press('BACK')
  await see('PAST LOG')
})

test('a long stroke has no gaps', () => {
  let ink = beginStroke(noInk, { x: 0, y: 0 })
  // A path is closed by its 31st added point, so 100 points make three full paths and a growing
  // one. The first ends halfway between (30, 2) and (31, 3), at "30.5 2.5", and the second has to
  // start there.
  for (let x = 1; x <= 100; x++) ink = extendStroke(ink, { x, y: x % 7 })
  // Splits each path into its "x y" pairs. The first pair is where the path starts and the last is
  // where it ends.
  const ends = getPaths(ink).map(path => path.match(/[\d.]+ [\d.]+/g)!)
  expect(ends.length).toBeGreaterThan(2)
  expect(ends.slice(1).map(points => points[0])).toEqual(
    ends.slice(0, -1).map(points => points.at(-1)),
  )
  // Curves stop halfway to the newest point, so `getPaths` adds a line to the tip. Here that is x
  // = 100 and y = 100 % 7 = 2.
  expect(ends.at(-1)!.at(-1)).toBe('100.0 2.0')
})
