// @vitest-environment happy-dom
import { crash } from 'app/actions/app'
import { refreshApprovedCarriers } from 'app/actions/carrierSelection'
import { login } from 'app/actions/onboarding'
import { markUserAsLoggedIn } from 'app/actions/profile'
import { goto } from 'app/actions/ui/appNavigation'
import { push as pushOnDashboard } from 'app/actions/ui/dashboardNavigation'
import { push } from 'app/actions/ui/logHistoryNavigation'
import { SqliteDatabase } from 'app/core/database'
import { configureCategories } from 'app/core/logging'
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { demoDriver } from 'simulation/backend/seed'
import { loadDummyForm, testTripForms } from 'simulation/testForms'
import { findControls, press, see, type, waitFor } from 'simulation/testing/screen'
import { beforeAll, expect, test, vi } from 'vitest'
import { mainTask, Root } from './Root'

/**
 * Set by openWindow to unmount the window that it opened, so at most one window is open as long as
 * each is closed before the next.
 */
let closeWindow: () => Promise<void>

async function openWindow() {
  // Tells React that updates are wrapped in act, which otherwise logs warnings.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  const window = createRoot(document.body)
  await act(async () => window.render(<Root />))
  closeWindow = () => act(async () => window.unmount())
}

/** Replaces the window, as Android does while the app keeps running. */
async function recreateWindow() {
  await closeWindow()
  await openWindow()
}

/** Returns the text on screen without its numbers, because the hours of a log keep changing. */
const getShown = () =>
  [...document.querySelectorAll('[role=main]')].at(-1)!.textContent.replace(/\d+/g, '0')

beforeAll(async () => {
  // Rendering Root is what starts the main task, so its services can't be read before this.
  await openWindow()
  configureCategories({ root: { level: 'ERROR', handlers: [] } })
  await see('LOG IN')
  const { backend, store } = mainTask.services!
  // Without the simulated delays, the login and the requests of the tests don't have to wait.
  Object.assign(backend, { delays: { long: 0, medium: 0, short: 0 } })
  await act(async () => {
    await store.dispatch(login(demoDriver))
    await store.dispatch(refreshApprovedCarriers())
    await store.dispatch(markUserAsLoggedIn())
  })
  // Vitest runs a function returned from beforeAll after the last test. The window goes first, so
  // that nothing on screen still uses the services when the task ends.
  return async () => {
    await closeWindow()
    mainTask.cancel()
    await mainTask.wait()
  }
})

test('a new window shows the same driver, and the log that an officer is reading', async () => {
  const { services } = mainTask
  await act(async () => services!.store.dispatch(goto('DOTInspection')))
  await press('VIEW LOGS ON PHONE')
  await press('CONFIRM')
  await press('BEGIN INSPECTION')
  await see('U.S. 70hr/8 day Property-Carrying')
  const shown = getShown()

  await recreateWindow()
  expect(getShown()).toBe(shown)
  expect(document.body.textContent).toContain('Dana Whitlock')
  // The identical object shows that the new window took over the running services instead of
  // starting the app again.
  expect(mainTask.services).toBe(services)
  await press('DONE')
  await see('How does the officer want to see your logs?')
})

test('an edit of the log that was started in the previous window has to be restarted', async () => {
  const { dispatch, getState } = mainTask.services!.store
  const { date: logDate } = getState().dailyLogs.all.at(-2)!
  await act(async () => {
    dispatch(goto('LogHistory'))
    dispatch(push('ReviewLog', { logDate, editable: true }))
  })
  // Starts an edit, which the next window still lets the driver continue with OFF DUTY. After one
  // more window, the screen asks for a restart, and the last two presses show that a new edit can
  // begin from the log.
  await press('ON DUTY NOT DRIVING')
  await recreateWindow()
  await press('OFF DUTY')
  await recreateWindow()
  await see('restart the editing process')
  await press('BACK')
  await press('INSERT DUTY STATUS')
})

test("a trip's half-filled form keeps its values in a new window", async () => {
  const { dispatch, getState } = mainTask.services!.store
  await act(async () => {
    await dispatch(loadDummyForm('task', testTripForms.reportWeight))
    dispatch(goto('Dashboard'))
    dispatch(pushOnDashboard('WorkflowTaskForm', { forTripWorkflow: true }))
  })
  await type('Gross Weight', '38400')
  await recreateWindow()
  const getTexts = () => (findControls('input') as HTMLInputElement[]).map(({ value }) => value)
  // Waits for the value, because the form may not be filled in yet when the new window first
  // renders.
  await waitFor(() => getTexts().includes('38400'))
  expect(getState().tripWorkflow.activeTaskId).toBe('task')
})

// Has to stay the last test, because all of them share one main task and this one ends it with a
// fatal error.
test('a new window after a fatal error restarts the app', async () => {
  // Stands in for the page reload, which would otherwise end the test itself.
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  const { dispatch } = mainTask.services!.store
  // The crash action always rejects, so the rejection is swallowed here to let the test go on.
  await act(async () => dispatch(crash(new Error('out of order'))).catch(() => {}))
  await see('You will need to restart the app.')
  // The crash alone only shows the message. The reload comes from the next window, which finds the
  // fatal error in the store.
  expect(reload).not.toHaveBeenCalled()
  await recreateWindow()
  await vi.waitFor(() => expect(reload).toHaveBeenCalledOnce())
  // An open database can't be opened again, so opening it here shows that the restart has closed
  // it.
  const database = await SqliteDatabase.open('appdata.db')
  await database.close()
})
