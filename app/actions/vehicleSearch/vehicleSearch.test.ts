/*
 * Tests the search for vehicles on a started phone with a simulated backend, and the sorting on
 * its own. The search tests go through `startSearch`, which saves vehicles on the phone and opens
 * the wizard. They then dispatch `searchForVehicles` and read the result from the wizard's state,
 * where the search leaves it even if its promise rejects.
 */
import { Vehicle } from 'app/models/ModelRegistry'
import { saveVehicle } from 'app/services/localStorage/vehicles'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test } from 'vitest'
import { setVehicle } from '../vehicle'
import { addWizard } from '../wizard'
import { searchForVehicles, sortVehicles } from '.'

/** Starts a phone that knows vehicles with these power unit numbers. */
async function startSearch(numbers: readonly string[]) {
  const phone = await startPhoneWithDriver()
  const { db, dispatch, getState } = phone
  const { carrierId } = getState().user!
  const saved: Vehicle[] = []
  for (const [index, cmvPowerUnitNumber] of numbers.entries()) {
    // The index makes the remote ID and VIN unique, so vehicles stay distinct even if a test
    // passes the same number twice.
    const remoteId = `local-${index}`
    const vehicle = { carrierId, remoteId, version: 1, vin: `VIN${index}`, cmvPowerUnitNumber }
    saved.push(await db.dispatch(saveVehicle(new Vehicle({ ...vehicle, quirks: {} }))))
  }
  // The search state belongs to the wizard, so this has to come before `getSearch`, which takes
  // that state for granted.
  dispatch(addWizard('vehicleSearch'))
  const getSearch = () => getState().wizard.vehicleSearch!
  const getFound = () => getSearch().foundVehicles.map(vehicle => vehicle.cmvPowerUnitNumber)
  return { ...phone, saved, getSearch, getFound }
}

const count = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => String(from + index))

test.each([
  ['the current vehicle is not among the first', 22, [...count(11, 29), '33']],
  ['the current vehicle is among the first', 3, count(11, 30)],
  ['there is no current vehicle', null, count(11, 30)],
])('a search without a term lists 20 vehicles if %s', async (_, current, expected) => {
  // Saving from 35 down to 11 makes the storage order differ from the expected one. `toReversed`
  // undoes this for the index: 22 selects 11 + 22 = 33, which takes the last of the 20 places from
  // 30, and 3 selects 14, which is listed anyway.
  const { dispatch, saved, getFound } = await startSearch(count(11, 35).reverse())
  if (current !== null) dispatch(setVehicle(saved.toReversed()[current]))
  await dispatch(searchForVehicles())
  expect(getFound()).toEqual(expected)
})

test('a search returns the newer version of each vehicle, sorted with the others', async () => {
  const { backend, db, dispatch, getState, getSearch, getFound } = await startSearch(['Z-9', 'P1'])
  const rows = await backend.vehicleSearch(getState().user!.accessToken!, '', getState().carrier!)
  const [older, newer] = rows.map(row => Vehicle.fromBackend(row, getState().carrier!))
  // The phone gets an outdated copy of one backend vehicle and a newer copy of the other, so each
  // side wins once. P-OLD must not show up, although it matches the term too.
  const outdated = older.clone({ version: 0, cmvPowerUnitNumber: 'P-OLD', quirks: {} })
  const { id } = await db.dispatch(saveVehicle(outdated))
  await db.dispatch(saveVehicle(newer.clone({ version: 9, cmvPowerUnitNumber: 'P-NEW' })))

  await dispatch(searchForVehicles('p'))
  expect(getFound()).toEqual(['P-NEW', 'P1', older.cmvPowerUnitNumber, 'PL-103'])
  // The backend's version 1 replaces version 0, but under the ID that the vehicle already has on
  // the phone.
  expect(getSearch().foundVehicles[2]).toMatchObject({ id, version: 1 })
})

test('a search returns matching vehicles from the phone if it is offline', async () => {
  const { backend, dispatch, getSearch, getFound } = await startSearch(['A12', '21', '1-2', '12'])
  backend.simulateConnectionFailed = true
  await expect(dispatch(searchForVehicles('12'))).rejects.toMatchObject({
    code: 'ConnectionFailed',
  })
  // The hyphen is ignored when matching, so 1-2 is found, while 21 is not. It still counts when
  // sorting, where it comes before the digit 2.
  expect(getFound()).toEqual(['1-2', '12', 'A12'])
  expect(getSearch().isRequestingVehicleSearch).toBe(false)
})

test('vehicles are sorted by their numbers as text, with missing numbers last', () => {
  const vehicles = [null, 'a7', '9', 'B7', '10'].map(
    cmvPowerUnitNumber => new Vehicle({ cmvPowerUnitNumber }),
  )
  const sorted = sortVehicles(vehicles).map(vehicle => vehicle.cmvPowerUnitNumber)
  // Compared as text, 10 comes before 9 because 1 is less than 9, and capitals come before small
  // letters.
  expect(sorted).toEqual(['10', '9', 'B7', 'a7', null])
})
