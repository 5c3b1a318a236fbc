// @vitest-environment happy-dom
import { setFoundDrivers } from 'app/actions/coDriverInformation'
import { addWizard } from 'app/actions/wizard'
import { createAppStore } from 'app/store'
import type { Services } from 'app/types'
import { act } from 'react'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { drawScreen, findControls, getName, press, see, type } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { SearchForCoDrivers } from './SearchForCoDrivers'
import { SelectCoDriver } from './SelectCoDriver'

/**
 * Never returned by a search in these tests, only put into the store by hand.
 */
const priya = { remoteId: '9', firstName: 'Priya', lastName: 'Sandoval', email: null }

const hasControl = (name: string) => findControls().some(control => getName(control) === name)

// Runs the whole flow against the simulated backend, from a rejected pattern to a lost connection.
test('the driver can find a co-driver by name and select one', async () => {
  const phone = await startPhoneWithDriver()
  const { backend, dispatch, getState } = phone
  dispatch(addWizard('coDriverInformation'))
  const getFlow = () => getState().wizard.coDriverInformation!
  const onConfirm = vi.fn()
  await drawScreen(phone, <SearchForCoDrivers onBack={vi.fn()} onConfirm={onConfirm} />)
  const search = async (name: string) => {
    await type('SEARCH CO-DRIVERS', name)
    await press('Search')
  }

  // With its spaces this pattern has 4 characters and would be long enough. The error shows that
  // only the 2 letters count.
  await search(' ma ')
  await see('The search pattern must be between 3 and 60 characters.')
  await search('whitlock')
  await see('No search results found...')

  // Matches the start of the last name, in spite of the spaces and the lower case.
  await search(' oye ')
  await press('Marcus Oyelaran')
  expect(hasControl('CONFIRM')).toBe(true)
  // A search that finishes late puts another driver first.
  const [marcus] = getFlow().foundDrivers
  // Moves Marcus from the first place to the second. Confirming must still store him, so the
  // selection can't depend on the position in the list. `act` lets the screen render the new list
  // before the next press.
  await act(async () => dispatch(setFoundDrivers([priya, marcus])))
  await press('CONFIRM')
  // `toBe` demands the very object from the list, not a copy.
  expect(getFlow().coDriver).toBe(marcus)
  expect(onConfirm).toHaveBeenCalledOnce()

  backend.simulateConnectionFailed = true
  await search('marcus')
  await see('App cannot connect to server.')
  // A failed search must leave neither old results nor a spinner behind.
  expect(getFlow()).toMatchObject({ foundDrivers: [], isRequestingDriverSearch: false })
  await press('CLOSE')
  // The earlier selection is gone as well, so there is nothing to confirm.
  expect(hasControl('CONFIRM')).toBe(false)
})

test('a co-driver found before can only be selected while the list contains them', async () => {
  // No service is needed, because this screen only reads and writes the store.
  const store = createAppStore({} as Services)
  store.dispatch(addWizard('coDriverInformation'))
  await drawScreen(store, <SelectCoDriver onCancel={vi.fn()} onUpdate={vi.fn()} />)
  await see('No co-drivers found...')
  const list = (drivers: (typeof priya)[]) =>
    act(async () => store.dispatch(setFoundDrivers(drivers)))
  await list([priya])
  await press('Priya Sandoval')
  // Removing the selected driver from the list has to disable UPDATE.
  await list([])
  expect(hasControl('UPDATE')).toBe(false)
  // The driver has to be tapped again. If the old selection had come back with the list, this tap
  // would undo it and UPDATE would stay disabled.
  await list([priya])
  await press('Priya Sandoval')
  await press('UPDATE')
  expect(store.getState().wizard.coDriverInformation!.coDriver).toBe(priya)
})
