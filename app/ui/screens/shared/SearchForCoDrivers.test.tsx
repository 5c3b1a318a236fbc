// @vitest-environment happy-dom
import { setFoundDrivers } from 'app/actions/coDriverInformation'
import { addWizard } from 'app/actions/wizard'
import { act } from 'react'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { drawScreen, findControls, getName, press, see, type } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { SearchForCoDrivers } from './SearchForCoDrivers'

test('another driver of the carrier is found by name and picked', async () => {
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
  const isConfirmable = () => findControls().some(control => getName(control) === 'CONFIRM')

  await search(' ma ')
  await see('The search pattern must be between 3 and 60 characters.')
  await search('whitlock')
  await see('No search results found...')

  await search(' oye ')
  await press('Marcus Oyelaran')
  expect(isConfirmable()).toBe(true)
  // A search that ends late puts somebody else in the first place.
  const [marcus] = getFlow().foundDrivers
  const priya = { remoteId: '9', firstName: 'Priya', lastName: 'Sandoval', email: null }
  await act(async () => dispatch(setFoundDrivers([priya, marcus])))
  await press('CONFIRM')
  expect(getFlow().coDriver).toBe(marcus)
  expect(onConfirm).toHaveBeenCalledOnce()

  backend.simulateConnectionFailed = true
  await search('marcus')
  await see('App cannot connect to server.')
  expect(getFlow()).toMatchObject({ foundDrivers: [], isRequestingDriverSearch: false })
  await press('CLOSE')
  expect(isConfirmable()).toBe(false)
})
