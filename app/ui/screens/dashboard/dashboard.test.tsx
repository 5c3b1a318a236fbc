// @vitest-environment happy-dom
import { setCurrentDutyStatus } from 'app/actions/eld'
import { UPDATE_ELD_LOCATION } from 'app/actions/eld/types'
import { gotoDashboard } from 'app/actions/ui/dashboardNavigation'
import { SET_FOUND_VEHICLES } from 'app/actions/vehicleSearch'
import { UPDATE_HOS } from 'app/actions/violations'
import { changeFieldValue } from 'app/core/forms'
import { HOS, Vehicle } from 'app/models/ModelRegistry'
import { createAppStore, type Store } from 'app/store'
import type { Services } from 'app/types'
import { ModalProvider } from 'app/ui/components/Modal'
import { act } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { Provider } from 'react-redux'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DashboardNavigator } from './Navigator'

let root: Root

beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  root = createRoot(document.body)
})
afterEach(async () => {
  await act(async () => root.unmount())
  vi.useRealTimers()
})

const draw = (store: Pick<Store, 'getState'>) =>
  act(async () =>
    root.render(
      <Provider store={store as never}>
        <ModalProvider>
          <DashboardNavigator />
        </ModalProvider>
      </Provider>,
    ),
  )

const getControls = () =>
  [...document.querySelectorAll<HTMLElement>('[role=button], [role=radio]')].filter(
    control => !control.closest('[inert]'),
  )
const nameOf = (control: HTMLElement) => control.getAttribute('aria-label') ?? control.textContent

const press = (name: string) =>
  act(async () =>
    getControls()
      .find(control => nameOf(control)?.startsWith(name))!
      .click(),
  )

const waitForControl = (name: string) =>
  vi.waitFor(() => {
    const prompt = document.querySelector('[role=dialog]')?.textContent
    expect(getControls().map(nameOf), prompt).toContain(name)
  }, 15_000)

const getChecked = () =>
  getControls()
    .filter(control => control.getAttribute('aria-checked') === 'true')
    .map(nameOf)

test('the counters tick, and nothing else is drawn again', async () => {
  vi.useFakeTimers()
  const store = createAppStore({} as Services)
  const now = Temporal.Now.instant()
  const hos = new HOS({
    updatedAt: now,
    hosRulesMode: 'FMCSA',
    vehicleType: 'property',
    dutyCycleType: '70/8',
    dutyStatus: 2,
    useType: 0,
    dutyStatusChangedAt: now.subtract({ minutes: 20 }),
    consecutiveOffDutyTime: 37_200,
  })
  store.dispatch({ ...store.getState().violations, type: UPDATE_HOS, hos })
  await draw(store)
  expect(document.body.textContent).toContain('SLEEPER BERTH - 00:20:00')
  expect(document.body.textContent).toContain('CONSECUTIVE OFF DUTY - 10:20:00')

  const changed = new Set<string | null>()
  const observer = new MutationObserver(records => {
    for (const { target } of records) changed.add(target.textContent)
  })
  observer.observe(document.body, {
    subtree: true,
    childList: true,
    attributes: true,
    characterData: true,
  })
  await act(() => vi.advanceTimersByTimeAsync(2000))
  expect([...changed].sort()).toEqual([' - 00:20:02', '10:20:02'])
})

test('the driver changes the duty status', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  const getLastEvents = () =>
    getState()
      .dailyLogs.today!.eldEvents.slice(-2)
      .map(({ eventType, eventCode }) => [eventType, eventCode])
  await dispatch(gotoDashboard())
  await draw(phone)

  await press('Duty status: OFF DUTY')
  expect(getChecked()).toEqual(['OFF DUTY'])
  // What the ELD records meanwhile takes the place of the choice.
  await press('SLEEPER BERTH')
  await act(() => dispatch(setCurrentDutyStatus(3, false)))
  expect(getChecked()).toEqual(['ON DUTY\nNOT DRIVING'])

  // Without a choice the driver is on duty, at the place that the ELD reports.
  const place = { latitude: 41.2, longitude: -95.9, locationDescription: '2mi N NE Omaha' }
  await act(async () => dispatch({ type: UPDATE_ELD_LOCATION, ...place }))
  expect(document.querySelector('input')!.value).toBe('2mi N NE Omaha')
  await press('UPDATE')
  await waitForControl('Duty status: ON DUTY NOT DRIVING')
  expect(getState().dailyLogs.today!.eldEvents.at(-1)).toMatchObject({ eventCode: 4, ...place })

  // A yard move must be explained.
  await press('Duty status')
  await press('ON DUTY YARD MOVE')
  await press('UPDATE')
  await expect
    .poll(() => document.body.textContent)
    .toContain('Annotation must be between 4 and 60 characters.')
  expect(getChecked()).toEqual([])
  await act(async () => dispatch(changeFieldValue('changeDutyStatusForm', 'notes', 'To dock 4')))
  await press('UPDATE')
  await waitForControl('Duty status: ON DUTY YARD MOVE')
  expect(getLastEvents()).toEqual([
    [3, 2],
    [1, 4],
  ])
})

test('a picked vehicle stays picked only while it is listed', async () => {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  const [first, second] = ['1', '2'].map(
    id => new Vehicle({ remoteId: id, vin: id, cmvPowerUnitNumber: `T${id}` }),
  )
  const list = (...vehicleList: Vehicle[]) =>
    act(async () => dispatch({ type: SET_FOUND_VEHICLES, vehicleList }))
  await dispatch(gotoDashboard())
  await draw(phone)
  await press('Duty status')
  await press('Vehicle')
  await expect.poll(() => getState().wizard.vehicleSearch!.isRequestingVehicleSearch).toBe(false)

  await list(first)
  await press('Power Unit Number: T1')
  await list(second, first)
  expect(getChecked()).toEqual([expect.stringContaining('T1')])
  await list(second)
  await list(first)
  expect(getChecked()).toEqual([])

  await press('Power Unit Number: T1')
  await press('CONFIRM')
  expect(getControls().map(nameOf)).toContain('Vehicle: T1')
})
